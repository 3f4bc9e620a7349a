/*
 * Takes in each announced stream once: `subscribeStream` turns away a stream it already knows,
 * `take` notes a shared screen and waits for the end of the stream, and then the user's own
 * capture is shown or the stream of somebody else is received. What comes of it is kept in
 * `session.subscriptions`, from which `onEnded` removes it. Screens and voices both set the
 * speaker in the conference store, but voices do so only while no lock is on.
 */
import { throttle } from 'lodash-es';
import type { RemoteStream, Subscription } from '../../../../owt/types';
import { getText } from '../../../shared/lang';
import { mainState } from '../../../shared/page';
import { store } from '../../store';
import { getCurrUid } from '../../store/meetings/talk';
import { log } from '../control/log';
import type { VideoControl } from './elements';
import type { People } from './people';
import { LOCAL, type MediaSession } from './session';

const AUDIO = { codecs: [{ name: 'opus' }] };

/** The picture doesn't jump between two people who talk at once. */
const SPEAKER_MS = 2000;

const isScreen = ({ source }: RemoteStream): boolean => source.video === 'screen-cast';
/** The server's mix of all voices. */
const isMixed = ({ source }: RemoteStream): boolean => source.audio === 'mixed';

/** Receives what the others publish, and follows who speaks and who shows a screen. */
export function subscribing(session: MediaSession, elements: () => VideoControl, who: People) {
  const { updateState, updateMemberStatus } = store.action.conference;
  /** Streams being subscribed. The room announces those that come during the join twice. */
  const starting = new WeakSet<RemoteStream>();

  const isOwn = ({ origin }: RemoteStream): boolean => origin === session._client?.info?.self.id;

  const speak = (speakerUid: string, speakerUidLock: boolean): void =>
    updateState({ speakerUid, speakerUidLock });

  function showScreen(stream: RemoteStream, uid: string): void {
    const isMine = uid === getCurrUid();
    // The user's own share gets an empty stream id unless `showSelfScreen` is set, though `screen`
    // is '1' in both cases.
    const isVisible = !isMine || mainState()?.mainInfo.showSelfScreen;
    updateMemberStatus({ uid, screen: '1', screen_stream_id: isVisible ? stream.id : '' });
  }

  function hideScreen(stream: RemoteStream, uid: string): void {
    updateMemberStatus({ uid, screen: '0', screen_stream_id: '' });
    // The picture is on somebody else, so the end of this share doesn't move it.
    if (store.state.conference.speakerUid !== uid) return;
    // The room may still list the stream that has just ended, so it is left out by hand.
    const next = session._client?.info?.remoteStreams.find(
      (other) => other !== stream && isScreen(other) && who.uidOf(other.origin) !== undefined,
    );
    const sharer = next && who.uidOf(next.origin);
    if (next && sharer) showScreen(next, sharer);
    // If B still shares when A stops, B becomes the speaker with a lock. With no share left, the
    // user himself does without one, and voices lead again.
    speak(sharer ?? getCurrUid(), sharer !== undefined);
  }

  function onEnded(stream: RemoteStream, uid: string | undefined): void {
    elements().remove(stream.id);
    if (isScreen(stream) && uid) hideScreen(stream, uid);
    const subscription = session.subscriptions.get(stream);
    session.subscriptions.delete(stream);
    // `LOCAL` has no `stop`: nothing was received for it, so nothing is to be ended.
    if (subscription && 'stop' in subscription) subscription.stop();
  }

  function showOwn(stream: RemoteStream): typeof LOCAL {
    const mediaStream = isScreen(stream) ? session._localScreenStream : session._localMediaStream;
    if (stream.source.video) {
      // Muted, or the user would hear himself. A stream of his without a picture gets no element,
      // but its entry all the same.
      elements().getVideo({ id: stream.id, autoCreated: true, muted: true, mediaStream });
    }
    session.subscriptions.set(stream, LOCAL);
    return LOCAL;
  }

  /** Whether the picture follows the speaker. If the user has chosen to see everybody, it doesn't. */
  function followsVoices(): boolean {
    const { speakerUid, speakerUidLock } = store.state.conference;
    return speakerUid !== null && !speakerUidLock;
  }

  function followSpeaker(stream: RemoteStream): void {
    // The first change counts at once, and those of the next two seconds are dropped, not put off:
    // of changes at 0, 500 and 2500 ms the first and the last are followed.
    const follow = throttle(
      (id: string) => {
        const uid = who.getUserInfoBySid(id)?.uid;
        if (uid) updateState('speakerUid', uid);
      },
      SPEAKER_MS,
      { trailing: false },
    );
    stream.addEventListener('activeaudioinputchange', ({ activeAudioInputStreamId }) => {
      // Asked outside the throttle, so that a change which is ignored doesn't use up the two
      // seconds.
      if (followsVoices()) follow(activeAudioInputStreamId);
    });
  }

  async function receive(stream: RemoteStream): Promise<Subscription | undefined> {
    // Sound is taken from the mix alone, and the mix gives no picture. Cameras are received only
    // in a video conference, screens in any meeting.
    const audio = isMixed(stream) && AUDIO;
    const hasPicture = Boolean(stream.source.video) && !isMixed(stream);
    const video = hasPicture && (isScreen(stream) || session._isVideoConference);
    if (!audio && !video) return undefined;
    if (audio) followSpeaker(stream);
    // Must be taken before the wait: if `begin` runs meanwhile, the subscription belongs to a
    // meeting that was left, and is stopped instead of stored.
    const counts = session.turns.join();
    const subscription = await session._client?.subscribe(stream, { audio, video });
    if (!subscription || !counts()) {
      subscription?.stop();
      return undefined;
    }
    session.subscriptions.set(stream, subscription);
    subscription.addEventListener('error', (error) => log('订阅异常', stream.id, error));
    elements().getVideo({ id: stream.id, autoCreated: true, mediaStream: stream.mediaStream });
    return subscription;
  }

  async function take(stream: RemoteStream): Promise<Subscription | typeof LOCAL | undefined> {
    const uid = who.uidOf(stream.origin);
    if (isScreen(stream) && uid) {
      // What is left of a share of an earlier visit to this room.
      if (uid === getCurrUid() && !session._publishScreenStream && !session._localScreenStream) {
        return undefined;
      }
      showScreen(stream, uid);
      // A speaker who is locked stays. Otherwise the sharer takes over, and locks the picture
      // unless he is the user himself.
      if (!store.state.conference.speakerUidLock) speak(uid, uid !== getCurrUid());
    }
    // Set for streams that aren't received as well, since the member's screen status has to be
    // reset when a share ends.
    stream.addEventListener('ended', () => onEnded(stream, uid));
    return isOwn(stream) ? showOwn(stream) : receive(stream);
  }

  return {
    async subscribeStream(stream: RemoteStream): Promise<Subscription | typeof LOCAL | undefined> {
      // An entry appears only after the server has answered; until then `starting` holds the
      // stream.
      if (session.subscriptions.has(stream) || starting.has(stream)) {
        const errMsg = getText('conference.subscribed', '已订阅的流，不再重复订阅。');
        throw { errCode: '-1', errMsg, stream };
      }
      starting.add(stream);
      try {
        return await take(stream);
      } finally {
        // Done after a failure too, so that the stream can be tried again.
        starting.delete(stream);
      }
    },
  };
}
