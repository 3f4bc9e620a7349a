import { endpoint } from './config';

export const ping = endpoint<'room_id'>({ path: 'im/conference/ping', method: 'GET' });
export const setStatus = endpoint<'room_id' | 'stream_id' | 'mic' | 'camera' | 'status'>({
  path: 'im/conference/action',
});
export const create = endpoint<'media' | 'group_id' | 'users' | 'force'>({
  path: 'im/conference/create',
});
/** The meeting that the user is in or invited to. */
export const getMyList = endpoint({ path: 'im/conference/my', method: 'GET' });
export const getRoomInfo = endpoint<'room_id'>({ path: 'im/conference/get', method: 'GET' });
export const invite = endpoint<'room_id' | 'users'>({ path: 'im/conference/invite' });
/** What the media server wants to see. */
export const getToken = endpoint<'room_id' | 'user' | 'role' | 'turnserver_support'>({
  path: 'im/conference/token',
});
