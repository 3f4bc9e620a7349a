/*
 * Takes the user into a room and out again. joinConference gets a token, makes the client, opens
 * the local devices, joins, reports the user as underway and then starts heartbeat, receiving and
 * publishing. After its longer waits it asks counts() whether its turn is still the current one,
 * and throws if not. exitConference begins a new turn first, then empties the session and closes
 * the devices before it waits for any server. Failures are thrown as plain objects with errCode
 * and errMsg.
 */
import type { RemoteStream } from '../../../../owt/types';
import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { store } from '../../store';
import type { MeetingFailure } from '../../store/meetings';
import { CONFERENCE_MEDIA_VIDEO, USER_STATUS_UNDERWAY } from '../../store/meetings/constants';
import { showErrorMsg } from '../../store/meetings/talk';
import { atMost } from '../control/farewell';
import { log } from '../control/log';
import { queryPermissions } from '../control/permissions';
import type { connection } from './connection';
import type { VideoControl } from './elements';
import { type Device, type MediaFailure, noAccess } from './failures';
import type { microphoneAndCamera } from './microphone-and-camera';
import type { publishing } from './publishing';
import type { reporting } from './reports';
import type { ring } from './ring';
import type { screenSharing } from './screen';
import type { MediaSession, OnConnectError } from './session';

/** The messaging server has given the place in the room to somebody else. */
const NO_PLACE = '10004301';

const failure = (errMsg: string, err?: unknown): MediaFailure => ({ errCode: -101, errMsg, err });

interface Parts {
  session: MediaSession;
  report: ReturnType<typeof reporting>;
  elements(): VideoControl;
  local: ReturnType<typeof microphoneAndCamera>;
  publication: ReturnType<typeof publishing>;
  screen: ReturnType<typeof screenSharing>;
  link: ReturnType<typeof connection>;
  sound: ReturnType<typeof ring>;
  _onStreamAdded(stream: RemoteStream): void;
}

async function warnOfMissingAccess(isVideo: boolean): Promise<void> {
  const devices: Device[] = isVideo ? ['microphone', 'camera'] : ['microphone'];
  const allowed = await Promise.all(devices.map(queryPermissions));
  // Promise.all keeps the order of devices, so the index fits: with ['microphone', 'camera'] and
  // [true, false] only 'camera' is missing.
  const missing = devices.filter((_device, at) => !allowed[at]);
  if (missing.length > 0) showErrorMsg(noAccess(missing), 'warning');
}

/** The way into a room and out of it. */
export function joining(parts: Parts) {
  const { session, report, elements, local, publication, screen, link, sound } = parts;
  const { conference: actions } = store.action;

  async function joinConference({
    onConnectError,
  }: {
    onConnectError?: OnConnectError;
  } = {}): Promise<MeetingFailure> {
    const { media, roomId } = store.state.conference;
    session.begin(onConnectError);
    session._isVideoConference = media === CONFERENCE_MEDIA_VIDEO;
    // Taken after begin, so that it stands for the turn just opened and not for the one before.
    const counts = session.turns.join();
    const notReady = () =>
      failure(getText('conference.error.client', '会议端初始化失败，未能成功进入会议。'));

    const { token, iceServers, errCode, errMsg } = await actions.getToken({ roomId: roomId ?? '' });
    if (!token) throw { errCode, errMsg };
    if (!counts()) throw notReady();
    await link._createClient(iceServers);
    const client = session._client;
    if (!client || !counts()) throw notReady();

    // Devices are opened before the room is joined, so a user whose devices fail never appears in
    // it.
    const captured = await local.openLocalStream();
    if (!counts()) {
      const told = '会议端初始化失败，请检查是否已授权麦克风、摄像头等权限！';
      throw failure(getText('conference.error.access', told));
    }
    // Without a stream, captured is itself the failure and is thrown as it stands.
    if (!captured.stream) throw captured;

    const notJoined = getText('conference.error.join', '未能成功进入会议。');
    const room = await client.join(token).catch((error: unknown) => {
      throw failure(notJoined, error);
    });
    if (!counts()) {
      // Left while the server let this client in.
      client.leave().catch((error: unknown) => log('退出会议', error));
      throw failure(notJoined);
    }
    const answer = await report({ status: USER_STATUS_UNDERWAY });
    const result = { errCode: String(codeOf(answer)), errMsg: reasonOf(answer) };
    // Only this code ends the join here. With any other one the meeting goes on, and the caller
    // finds the code in the result.
    if (result.errCode === NO_PLACE) throw result;
    await warnOfMissingAccess(session._isVideoConference);
    if (!counts()) throw failure(notJoined);
    actions.heartbeatStart(roomId ?? '', (lost) => session._onConnectError(lost));
    // These streams were in the room before this client; later ones come through the streamadded
    // listener.
    room.remoteStreams.forEach(parts._onStreamAdded);
    // Started before letPublish and awaited after it: awaiting at once would hold letPublish back
    // until publishing is over.
    const published = publication.publishNow();
    session.letPublish();
    await published;
    return result;
  }

  async function exitConference(): Promise<void> {
    // Kept aside because the session's field is emptied below, while leaving the room is the last
    // step.
    const client = session._client;
    session.begin();
    link.unbindConnectEvent();
    actions.heartbeatStop();
    elements().clear();
    void sound.pauseRing();
    session._restartPublistConf = undefined;
    // Emptied before the waits below: _createClient does nothing where there is a client, so a
    // join that starts meanwhile would take over the old one, and clearing later would take away
    // its new one.
    session._client = undefined;
    session._signaling = undefined;
    window.getDisplayMediaReject?.();
    // Both begin at once, so that the camera goes dark whatever the servers do.
    const stopping = Promise.allSettled([publication.stopPushStream(), screen.stopPushScreen()]);
    local.closeLocalStream();
    await atMost(stopping);
    if (client) await atMost(client.leave());
  }

  return { joinConference, exitConference };
}
