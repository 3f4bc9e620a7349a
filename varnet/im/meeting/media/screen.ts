/*
 * Captures the screen, publishes it beside the camera stream and tells the room with a command.
 * startPushScreen merges calls that overlap, and share does the work: it checks, captures, checks
 * again, publishes, and undoes everything if a step fails. The session holds the captured stream
 * and its publication, and stopPushScreen releases both, whether the user, the browser's own
 * button or a failed publication ends the share.
 */
import { getText } from '../../../shared/lang';
import { store } from '../../store';
import { log } from '../control/log';
import { isStarting, SCREENCAST } from './commands';
import { type MediaFailure, messageOf } from './failures';
import { capture, localStream } from './library';
import { type Captured, type CaptureFailure, stopTracks } from './microphone-and-camera';
import type { MediaSession } from './session';

/** Texts stay readable, and a picture of them needs no more. */
const SCREEN_FRAMES = 6;
const SCREEN = { audio: false, video: [{ codec: { name: 'h264' }, maxBitrate: 8192 }] };

/** Shows this client's screen to the room, one person at a time. */
export function screenSharing(
  session: MediaSession,
  send: (command: typeof SCREENCAST) => Promise<unknown>,
) {
  const setSharing = (isOn: boolean) => store.action.conference.updateState('pushScreen', isOn);

  function closeScreenStream(): void {
    stopTracks(session._localScreenStream);
    session._localScreenStream = undefined;
  }

  async function stopPushScreen(): Promise<void> {
    const publication = session._publishScreenStream;
    // Taken out of the session before the wait, so a second stop meanwhile finds nothing and
    // doesn't stop the publication twice.
    session._publishScreenStream = undefined;
    closeScreenStream();
    setSharing(false);
    await publication?.stop();
  }

  const stopQuietly = (): void => {
    stopPushScreen().catch((failure: unknown) => log('停止投屏失败', failure));
  };

  async function openScreenStream(): Promise<Captured | CaptureFailure> {
    const held = session._localScreenStream;
    if (held) return { errCode: '0', errMsg: 'ok', stream: held };
    const counts = session.turns.join();
    try {
      const stream = await capture({ video: { source: 'screen-cast', frameRate: SCREEN_FRAMES } });
      if (!counts()) {
        stopTracks(stream);
        // Caught just below, so openScreenStream doesn't reject but returns a '-99' failure, as it
        // does for a cancelled picker.
        throw new Error('The meeting was left');
      }
      // Fires when the browser or system ends the capture. A track's own stop() doesn't fire it,
      // so closeScreenStream can't set off another stop.
      for (const track of stream.getVideoTracks()) track.addEventListener('ended', stopQuietly);
      session._localScreenStream = stream;
      return { errCode: '0', errMsg: 'ok', stream };
    } catch (err) {
      const told = getText(
        'conference.screenFailed',
        '开启投屏失败（主动取消了投屏或当前应用缺少屏幕录制权限）。',
      );
      return { errCode: '-99', errMsg: `${told}\n${messageOf(err)}`, err };
    }
  }

  /** Rejects if the speaker is sharing his screen. */
  function _screenVerify(): Promise<never> | undefined {
    // Only the current speaker is looked at. If he isn't among the users, has no name or shows no
    // screen, the result is undefined and awaiting it passes.
    const { users, speakerUid } = store.state.conference;
    const speaker = users.find(({ uid }) => uid === speakerUid);
    if (!speaker?.name || speaker.screen !== '1') return undefined;
    const told = getText('conference.otherShares', '正在共享屏幕，待对方结束共享后才可开启。');
    return Promise.reject<never>({ errCode: '-1', errMsg: speaker.name + told });
  }

  function refusal(): MediaFailure | undefined {
    if (!navigator.mediaDevices?.getDisplayMedia) {
      const errMsg = getText(
        'conference.error.noScreen',
        '当前浏览器不支持共享屏幕，最小支持chrome72、firxfox67浏览器',
      );
      return { errCode: '-1', errMsg };
    }
    // Camera and screen go through the same room, which can't negotiate two publications at once,
    // so a starting camera stream refuses the screen.
    return session._publishIsStarting ? isStarting() : undefined;
  }

  async function share(given?: MediaStream): Promise<unknown> {
    const refused = refusal();
    if (refused) throw refused;
    const publishStream = session._publishScreenStream;
    if (publishStream) {
      const errMsg = getText('conference.sharing', '已经在共享屏幕了，不能重复推流！');
      throw { errCode: '-2', errMsg, publishStream };
    }
    await _screenVerify();
    const counts = session.turns.join();
    const captured = given ? undefined : await openScreenStream();
    const stream = given ?? captured?.stream;
    if (!stream) throw captured;
    // A stream that was passed in is held here too, so that closeScreenStream ends it like a
    // captured one.
    session._localScreenStream = stream;
    try {
      // The picker may have stood open while somebody else began.
      await _screenVerify();
      const local = await localStream(stream, { video: 'screen-cast' });
      const publication = await session._client?.publish(local, SCREEN);
      // The share counts only if the meeting is the same and stopPushScreen hasn't cleared the
      // stream during the wait. Otherwise the finished publication is stopped at once, since the
      // session doesn't know it yet.
      if (!publication || !counts() || session._localScreenStream !== stream) {
        publication?.stop();
        throw new Error('The meeting was left');
      }
      publication.addEventListener('error', stopQuietly);
      session._publishScreenStream = publication;
      setSharing(true);
      // The picture is already published, so a lost command is only logged and doesn't end the
      // share.
      await send(SCREENCAST).catch((failure: unknown) => log('投屏未能通知', failure));
      return publication;
    } catch (failure) {
      // Nobody sees this screen, so it isn't captured any longer.
      if (!session._publishScreenStream) await stopPushScreen();
      throw failure;
    }
  }

  /** The share that is being started, and whether its meeting still runs. */
  let starting: { sharing: Promise<unknown>; counts(): boolean } | undefined;

  /** Starts sharing. A second call meanwhile gets the same promise, so that there is one dialog. */
  function startPushScreen(given?: MediaStream): Promise<unknown> {
    // After the meeting was left, an old share that still hangs no longer counts, and a new one
    // may start.
    if (starting?.counts()) return starting.sharing;
    const sharing = share(given).finally(() => {
      // Compares the promises, so that an old share that ends late doesn't clear the entry of a
      // newer one.
      if (starting?.sharing === sharing) starting = undefined;
    });
    starting = { sharing, counts: session.turns.join() };
    return sharing;
  }

  return { openScreenStream, closeScreenStream, _screenVerify, startPushScreen, stopPushScreen };
}
