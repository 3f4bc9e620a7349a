import type { TrackKind } from '../../../../owt/types';
import { getText } from '../../../shared/lang';
import { record } from '../../../shared/read';
import { store } from '../../store';
import { CONFERENCE_MIC_CLOSE, CONFERENCE_MIC_OPEN } from '../control/constants';
import { log } from '../control/log';
import { queryPermissions } from '../control/permissions';
import { showErrorMsg } from '../control/talk';
import { messageOf, noAccess } from './failures';
import { localStream } from './library';
import type { microphoneAndCamera } from './microphone-and-camera';
import type { MediaSession } from './session';

const CAMERA = [{ active: true, maxFramerate: 15 }];
const CAMERA_CODECS = ['h264'];

/** The room ends a publication this way when its owner goes, which is no failure. */
const OWNER_LEFT = 'Participant leave';

const DEVICES = { audio: 'microphone', video: 'camera' } as const;

const flag = (isOn: boolean): string => (isOn ? CONFERENCE_MIC_OPEN : CONFERENCE_MIC_CLOSE);

/** Sends the user's microphone and camera to the room. */
export function publishing(
  session: MediaSession,
  { openLocalStream }: ReturnType<typeof microphoneAndCamera>,
) {
  const { updateState, updateStatus, startCountTime } = store.action.conference;

  async function setPushOption(kind: TrackKind = 'audio', isOn = false): Promise<void> {
    const publication = session._publishStream;
    if (!publication) {
      const errMsg = getText('conference.notPublishing', '未开启推流，暂时不能进行设置修改。');
      throw { errCode: '-1', errMsg };
    }
    if (!(await queryPermissions(DEVICES[kind]))) showErrorMsg(noAccess([DEVICES[kind]]));
    await (isOn ? publication.unmute(kind) : publication.mute(kind));
    if (session._publishStream !== publication) return;
    updateState(kind === 'audio' ? 'pushAudio' : 'pushVideo', isOn);
    await updateStatus({ [kind === 'audio' ? 'mic' : 'camera']: flag(isOn) });
  }

  const setQuietly = (kind: TrackKind, isOn: boolean): void => {
    setPushOption(kind, isOn).catch((failure: unknown) => log('设备切换失败', kind, failure));
  };

  async function stopPushStream(): Promise<void> {
    const publication = session._publishStream;
    session._publishStream = undefined;
    session._publishIsStarting = false;
    publication?.removeEventListener('error', onError);
    const stopping = Promise.resolve(publication?.stop());
    updateState({ publishing: false, pushAudio: false, pushVideo: false });
    // Whoever leaves a second time has no room any more.
    if (store.state.conference.roomId) {
      await updateStatus({ mic: CONFERENCE_MIC_CLOSE, camera: CONFERENCE_MIC_CLOSE });
    }
    await stopping;
  }

  function onError(event: unknown): void {
    if (messageOf(record(event).error ?? event) === OWNER_LEFT) return;
    const { pushAudio, pushVideo } = store.state.conference;
    session._restartPublistConf = { pushAudio, pushVideo };
    // The server answers with a status push, and that publishes again.
    stopPushStream().catch((failure: unknown) => log('停止推流失败', failure));
  }

  async function publish(): Promise<void> {
    const counts = session.turns.join();
    const captured = await openLocalStream();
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
    if (!publication || !counts()) {
      publication?.stop();
      throw new Error('The meeting was left');
    }
    publication.addEventListener('error', onError);
    session._publishStream = publication;
    updateState({ publishing: true, pushAudio: audio, pushVideo: video });
    await updateStatus({ streamId: publication.id, mic: flag(audio), camera: flag(video) });
    const { pushAudio, pushVideo } = session._restartPublistConf ?? {};
    if (pushAudio !== undefined) setQuietly('audio', pushAudio);
    if (pushVideo !== undefined && video) setQuietly('video', pushVideo);
  }

  async function publishNow(): Promise<unknown> {
    const publishStream = session._publishStream;
    if (publishStream || session._publishIsStarting) {
      const errMsg = getText('conference.publishing', '已经在推流了，不能重复推流！');
      return { publishStream, errCode: '-2', errMsg };
    }
    const counts = session.turns.join();
    session._publishIsStarting = true;
    try {
      await publish();
      return { errCode: '0' };
    } catch (err) {
      if ('errCode' in record(err)) throw err;
      const errMsg = getText('conference.publishFailed', '网络异常，会议推流失败。');
      throw { errCode: -1, errMsg, err };
    } finally {
      if (counts()) session._publishIsStarting = false;
    }
  }

  return {
    publishNow,
    /** Waits for the join, which publishes by itself. */
    async startPushStream(): Promise<unknown> {
      const counts = session.turns.join();
      await session.joined;
      // The push that tells the end of a meeting also asks for this.
      return counts() ? publishNow() : undefined;
    },
    stopPushStream,
    setPushOption,
    setQuietly,
  };
}
