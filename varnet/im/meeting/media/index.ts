/*
 * Builds the page's one media client and puts it on globalThis. Its parts share one MediaSession
 * and one VideoControl, and reach each other through the functions passed in here. A remote stream
 * goes from link through _onStreamAdded to received, a message from link to messages, and a mute
 * command from there to publication. The spreads then merge the parts into a single object.
 */
import { store } from '../../store';
import { log } from '../control/log';
import { commands } from './commands';
import { connection } from './connection';
import { type ElementOptions, type MediaPlace, VideoControl } from './elements';
import { joining } from './joining';
import { microphoneAndCamera } from './microphone-and-camera';
import { people } from './people';
import { publishing } from './publishing';
import { reporting } from './reports';
import { ring } from './ring';
import { screenSharing } from './screen';
import { MediaSession } from './session';
import { subscribing } from './subscribing';

/** The media side of the page's meeting. It takes up no room in the page before the first one. */
function createMediaClient() {
  let control: VideoControl | undefined;
  const elements = (): VideoControl => {
    control ??= new VideoControl();
    return control;
  };
  const session = new MediaSession();
  const report = reporting(session);
  const who = people(session);
  // publication is declared on the next line. The arrow reads it only when called, so
  // microphoneAndCamera must not call it while it is being set up: the constant would still be
  // uninitialised and throw.
  const local = microphoneAndCamera(session, (kind) => publication.setQuietly(kind, false));
  const publication = publishing(session, report, local);
  const received = subscribing(session, elements, who);
  const messages = commands(session, who, () => publication.setPushOption('audio', false));
  const screen = screenSharing(session, messages._sendMessage);
  const _onStreamAdded = (stream: Parameters<typeof received.subscribeStream>[0]): void => {
    received.subscribeStream(stream).catch((failure: unknown) => log('订阅失败', failure));
  };
  const link = connection(session, {
    onStreamAdded: _onStreamAdded,
    onMessageReceived: messages._onMessageReceived,
  });
  const sound = ring(elements);

  const setMuted = (muted: boolean) => (): void => {
    elements().setVolume(muted ? 0 : 1);
    store.action.conference.updateState('muted', muted);
  };

  return {
    ...who,
    ...local,
    ...publication,
    ...received,
    ...messages,
    ...screen,
    ...link,
    ...sound,
    ...joining({
      session,
      report,
      elements,
      local,
      publication,
      screen,
      link,
      sound,
      _onStreamAdded,
    }),
    _onStreamAdded,
    mute: setMuted(true),
    unmute: setMuted(false),
    videoMoveTo: (what: MediaPlace, box?: Element | null, options?: ElementOptions): void =>
      elements().moveTo(what, box, options),
  };
}

// If this module runs again in the same page, the existing client stays, with its session and
// elements.
globalThis._conferenceBase ??= createMediaClient();
