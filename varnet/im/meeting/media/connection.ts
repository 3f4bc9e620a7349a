/*
 * Makes the conference client and watches both of its connections, the browser's line and the
 * signalling socket. _createClient stores client and signalling in the session, attaches the room
 * listeners and then polls until the socket exists. A loss on either side ends in
 * session._onConnectError; for the socket, the store is first told that the user is out.
 */
import type { ConferenceClient, RemoteStream, SignalingSocket } from '../../../../owt/types';
import { getText } from '../../../shared/lang';
import { store } from '../../store';
import { USER_STATUS_OUT } from '../../store/meetings/constants';
import { watchLine } from '../control/line';
import { log } from '../control/log';
import { loadLibrary } from './library';
import type { MediaSession } from './session';

const RECONNECTION_MS = 60_000;
const SOCKET_POLL_MS = 500;

interface RoomListeners {
  onStreamAdded(stream: RemoteStream): void;
  onMessageReceived(message: { origin: string; message: string }): void;
}

/** The client of the conference server, and the watch over both connections. */
export function connection(session: MediaSession, listeners: RoomListeners) {
  let polling: ReturnType<typeof setInterval> | undefined;
  /** Detaches what is attached. */
  let detach: (() => void)[] = [];

  async function onSignalingError(socket: SignalingSocket): Promise<void> {
    // Taken before the await, so that the callback in force at the moment of the loss is called
    // even if the session gets another one meanwhile.
    const lost = session._onConnectError;
    const { updateState, updateStatus } = store.action.conference;
    updateState('conferenceStatus', '1');
    await updateStatus({ status: USER_STATUS_OUT });
    socket.disconnect();
    const errMsg = getText('conference.error.signaling', 'Signaling 链接失败！');
    lost({ errCode: '-101', errMsg });
  }

  /** The signalling has no socket before the room is joined. */
  function awaitSocket(): void {
    // Keeps it to one poll at a time; a second one would add a second connect_error listener.
    clearInterval(polling);
    polling = setInterval(() => {
      const socket = session._signaling?._socket;
      if (!socket) return;
      clearInterval(polling);
      const counts = session.turns.join();
      let isLost = false;
      socket.on('connect_error', (error) => {
        log('Signaling 链接失败', error);
        // The socket can report connect_error repeatedly. Only the first report in a turn that
        // still counts is acted on, the others are just logged.
        if (isLost || !counts()) return;
        isLost = true;
        void onSignalingError(socket);
      });
    }, SOCKET_POLL_MS);
  }

  function unbindConnectEvent(): void {
    clearInterval(polling);
    for (const off of detach) off();
    detach = [];
  }

  function bindConnectEvent(): void {
    // Binding twice would otherwise deliver each stream and message twice.
    unbindConnectEvent();
    const client = session._client;
    // The arrow looks up _onConnectError when the line is lost, so a callback set after binding is
    // the one called.
    detach = [watchLine(() => session._onConnectError())];
    if (client) detach.push(...listenTo(client));
  }

  function listenTo(client: ConferenceClient): (() => void)[] {
    // Kept in a constant because removeEventListener needs the very function that was added.
    const onStream = ({ stream }: { stream: RemoteStream }) => listeners.onStreamAdded(stream);
    client.addEventListener('streamadded', onStream);
    client.addEventListener('messagereceived', listeners.onMessageReceived);
    return [
      () => client.removeEventListener('streamadded', onStream),
      () => client.removeEventListener('messagereceived', listeners.onMessageReceived),
    ];
  }

  return {
    /** Does nothing where there is a client; leaves none where the library can't make one. */
    async _createClient(iceServers: RTCIceServer[]): Promise<void> {
      if (session._client) return;
      const counts = session.turns.join();
      try {
        const { Conference } = await loadLibrary();
        // The user may have left while the library loaded; a client made now would belong to no
        // meeting.
        if (!counts()) return;
        const signaling = new Conference.SioSignaling({ reconnectionDelayMax: RECONNECTION_MS });
        const config = iceServers.length > 0 ? { rtcConfiguration: { iceServers } } : {};
        session._signaling = signaling;
        session._client = new Conference.ConferenceClient(config, signaling);
      } catch (error) {
        console.error('The conference client could not be made', error);
        return;
      }
      // Has to come before awaitSocket: it begins with unbindConnectEvent, which clears the
      // polling timer and would stop a poll already started.
      bindConnectEvent();
      awaitSocket();
    },
    bindConnectEvent,
    unbindConnectEvent,
  };
}
