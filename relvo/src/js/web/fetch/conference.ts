import { changing, reading } from './config';

/** Is the user's place in the room still his? */
export const ping = reading<'room_id'>({ path: 'im/conference/ping', method: 'GET' });
export const setStatus = changing<'room_id' | 'stream_id' | 'mic' | 'camera' | 'status'>({
  path: 'im/conference/action',
});
export const create = changing<'media' | 'group_id' | 'users' | 'force'>({
  path: 'im/conference/create',
});
/** The meeting that the user is in or invited to. */
export const getMyList = reading({ path: 'im/conference/my', method: 'GET' });
export const getRoomInfo = reading<'room_id'>({ path: 'im/conference/get', method: 'GET' });
export const invite = changing<'room_id' | 'users'>({ path: 'im/conference/invite' });
/** What the media server wants to see. */
export const getToken = reading<'room_id' | 'user' | 'role' | 'turnserver_support'>({
  path: 'im/conference/token',
});
