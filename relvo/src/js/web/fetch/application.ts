import { reading } from './config';

export const getInfo = reading<'id'>({
  path: 'im/worktable/getAppInfo',
  after: ({ id }) => ({ app_id: id }),
});

export const getAppMsg = reading<
  | 'sync_type'
  | 'srv_msg_id_start'
  | 'srv_msg_id_end'
  | 'from_app_id'
  | 'limit'
  | 'app_msg_type'
  | 'app_msg_status'
  | 'channel_id'
>({
  path: 'im/worktable/getAppMsg',
  after: ({ srv_msg_id_start, srv_msg_id_end, from_app_id }) => ({
    start_msg_id: srv_msg_id_start,
    end_msg_id: srv_msg_id_end,
    ...(from_app_id ? { app_id: from_app_id } : {}),
  }),
});

/** `app_id_list` holds ids joined by commas. */
export const getAppsBadge = reading<'app_id_list'>({ path: 'im/getAppsBadge' });
