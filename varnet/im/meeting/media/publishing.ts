/*
 * Publishes the user's microphone and camera as one stream and keeps three things in step: the
 * publication in the session, the flags in the store and the report to the others. publishNow and
 * renew both go through alone() to publish(), which captures, publishes, mutes what should be off
 * and only then takes the new publication over. setPushOption switches a device on the current
 * publication, or renews the stream if the device was lost. Turn counters taken before each wait
 * tell whether the meeting is still the same afterwards.
 */
import type { Publication, TrackKind } from '../../../../owt/types';
import { getText } from '../../../shared/lang';
import { record } from '../../../shared/values/read';
import { store } from '../../store';
import { CONFERENCE_MIC_CLOSE, CONFERENCE_MIC_OPEN } from '../../store/meetings/constants';
import { showErrorMsg } from '../../store/meetings/talk';
import { log } from '../control/log';
import { queryPermissions } from '../control/permissions';
import { isStarting } from './commands';
import { messageOf, noAccess, noDevice } from './failures';
import { localStream } from './library';
import type { microphoneAndCamera } from './microphone-and-camera';
import type { reporting } from './reports';
import type { MediaSession } from './session';

const CAMERA = [{ active: true, maxFramerate: 15 }];
const CAMERA_CODECS = ['h264'];

/** The room ends a publication this way when its owner goes, which is no failure. */
const OWNER_LEFT = 'Participant leave';

const DEVICES = { audio: 'microphone', video: 'camera' } as const;

/** How the user wants microphone and camera; what isn't named is on. */
interface Wanted {
  pushAudio?: boolean;
  pushVideo?: boolean;
}

const flag = (isOn: boolean): string => (isOn ? CONFERENCE_MIC_OPEN : CONFERENCE_MIC_CLOSE);

/** Sends the user's microphone and camera to the room. */
export function publishing(
  session: MediaSession,
  report: ReturnType<typeof reporting>,
  { openLocalStream, isLost, captureAgain }: ReturnType<typeof microphoneAndCamera>,
) {
  const { updateState, updateStatus, startCountTime } = store.action.conference;

  // Needs a current publication and otherwise rejects with '-1'. A missing permission is only
  // shown to the user; the switching is tried all the same.
  async function setPushOption(kind: TrackKind = 'audio', isOn = false): Promise<void> {
    const publication = session._publishStream;
    if (!publication) {
      const errMsg = getText('conference.notPublishing', '未开启推流，暂时不能进行设置修改。');
      throw { errCode: '-1', errMsg };
    }
    const isAllowed = await queryPermissions(DEVICES[kind]);
    if (!isAllowed) showErrorMsg(noAccess([DEVICES[kind]]));
    if (isOn && isLost(kind)) {
      // If the permission is missing, the user has just been told so, and a second message about a
      // missing device is left out.
      return renew(kind, () => isAllowed && showErrorMsg(noDevice(DEVICES[kind])));
    }
    await (isOn ? publication.unmute(kind) : publication.mute(kind));
    // The publication may have been stopped or replaced during the wait. Its result then says
    // nothing about the current one, so neither store nor report is touched.
    if (session._publishStream !== publication) return;
    updateState(kind === 'audio' ? 'pushAudio' : 'pushVideo', isOn);
    await report({ [kind === 'audio' ? 'mic' : 'camera']: flag(isOn) });
  }

  const setQuietly = (kind: TrackKind, isOn: boolean): void => {
    setPushOption(kind, isOn).catch((failure: unknown) => log('设备切换失败', kind, failure));
  };

  const end = async (publication: Publication | undefined): Promise<void> => {
    // Removed before stopping, so that an error during the stop can't run onError for a
    // publication that is already given up.
    publication?.removeEventListener('error', onError);
    await publication?.stop();
  };

  async function stopPushStream(): Promise<void> {
    // Stopping begins here but is awaited last: session and store are already cleared when other
    // code next runs, and a slow room doesn't hold up the report.
    const stopping = end(session._publishStream);
    session._publishStream = undefined;
    session._publishIsStarting = false;
    updateState({ publishing: false, pushAudio: false, pushVideo: false });
    // After the meeting has ended there is no room any more, and whoever leaves it repeats nothing.
    if (store.state.conference.roomId) {
      const tell = session._client ? report : updateStatus;
      await tell({ mic: CONFERENCE_MIC_CLOSE, camera: CONFERENCE_MIC_CLOSE });
    }
    await stopping;
  }

  function onError(event: unknown): void {
    if (messageOf(record(event).error ?? event) === OWNER_LEFT) return;
    // Read before stopPushStream sets both to false; otherwise the next publication would start
    // with everything muted.
    const { pushAudio, pushVideo } = store.state.conference;
    session._restartPublistConf = { pushAudio, pushVideo };
    // The server answers with a status push, and that publishes again.
    stopPushStream().catch((failure: unknown) => log('停止推流失败', failure));
  }

  // wanted is a function because it is asked only after capturing and publishing, so that the
  // latest choice counts.
  async function publish(wanted: () => Wanted | undefined): Promise<void> {
    const counts = session.turns.join();
    const captured = await openLocalStream();
    // Throws the capture failure itself. It has an errCode, so publishNow passes it on unchanged.
    if (!captured.stream) throw captured;
    startCountTime();
    const { stream } = captured;
    const audio = stream.getAudioTracks().length > 0;
    const video = session._isVideoConference && stream.getVideoTracks().length > 0;
    const source = { audio: 'mic', video: session._isVideoConference && 'camera' };
    const publication = await session._client?.publish(
      await localStream(stream, source),
      { audio, video: video && CAMERA },
      CAMERA_CODECS,
    );
    // Without a kept choice both are on. With { pushAudio: false, pushVideo: true } the microphone
    // is muted below and the camera isn't.
    const { pushAudio = true, pushVideo = true } = wanted() ?? {};
    const isOn = {
      audio: audio && pushAudio && !isLost('audio'),
      video: video && pushVideo && !isLost('video'),
    };
    // Muted before the others learn of the stream, so that nobody hears a user who had switched his
    // microphone off.
    const muting = [
      audio && !isOn.audio && publication?.mute('audio'),
      video && !isOn.video && publication?.mute('video'),
    ];
    // True only if every needed mute succeeded and the meeting is still the same; a refused mute
    // gives false, and the new stream is stopped.
    const isReady = await Promise.all(muting).then(counts, () => false);
    if (!publication || !isReady) {
      publication?.stop();
      throw new Error('The meeting was left, or the room refuses to mute');
    }
    // On a renewal the old publication is still there and ends only now that the new one is ready.
    // On a first publish there is none, and end() does nothing.
    end(session._publishStream).catch((failure: unknown) => log('停止推流失败', failure));
    publication.addEventListener('error', onError);
    session._publishStream = publication;
    updateState({ publishing: true, pushAudio: isOn.audio, pushVideo: isOn.video });
    const [mic, camera] = [flag(isOn.audio), flag(isOn.video)];
    await report({ streamId: publication.id, mic, camera });
  }

  /** One at a time: the room can't negotiate two publications at once. */
  async function alone(work: () => Promise<void>): Promise<void> {
    const counts = session.turns.join();
    session._publishIsStarting = true;
    try {
      await work();
    } finally {
      // After the meeting was left the flag may already belong to the next one, so a late finish
      // leaves it alone.
      if (counts()) session._publishIsStarting = false;
    }
  }

  /** Goes on with a device that was taken away and is back. */
  async function renew(kind: TrackKind, onMissing: () => unknown): Promise<void> {
    if (session._publishIsStarting) throw isStarting();
    await alone(async () => {
      try {
        await captureAgain(kind);
      } catch (failure) {
        onMissing();
        throw failure;
      }
      const { conference } = store.state;
      // The renewed device is on, the other stays as it was: a camera that returns while the
      // microphone is muted gives pushAudio false and pushVideo true.
      await publish(() => ({
        pushAudio: kind === 'audio' || conference.pushAudio,
        pushVideo: kind === 'video' || conference.pushVideo,
      }));
    });
  }

  async function publishNow(): Promise<unknown> {
    const publishStream = session._publishStream;
    // A second push isn't an error here: it resolves with '-2' and the current publication, which
    // is undefined while one is still starting.
    if (publishStream || session._publishIsStarting) {
      const errMsg = getText('conference.publishing', '已经在推流了，不能重复推流！');
      return { publishStream, errCode: '-2', errMsg };
    }
    try {
      await alone(() => publish(() => session._restartPublistConf));
      return { errCode: '0' };
    } catch (err) {
      // Failures with an errCode already carry a text for the user; anything else is wrapped as a
      // network failure with the cause in err.
      if ('errCode' in record(err)) throw err;
      const errMsg = getText('conference.publishFailed', '网络异常，会议推流失败。');
      throw { errCode: -1, errMsg, err };
    }
  }

  return {
    publishNow,
    /** Waits for the join, which publishes by itself. */
    async startPushStream(): Promise<unknown> {
      const counts = session.turns.join();
      await session.joined;
      // The meeting may have ended meanwhile: the push that tells so also calls this.
      return counts() ? publishNow() : undefined;
    },
    stopPushStream,
    setPushOption,
    setQuietly,
  };
}
