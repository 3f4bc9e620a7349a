import { changing, reading } from '../config';

/** The apps of the navigation, and what the organisation has settled for everybody. */
export const getUserConfig = reading({ path: 'im/user/config' });

/** Takes an app out of the navigation, or puts it back (`hide` "0"). */
export const hideLeftApp = changing<'app_id' | 'hide'>({ path: 'im/user/hideLeftApp' });

// Settings that follow the user from device to device.
export const getConfByKeys = reading<'keys'>({ path: 'gointerface/getConfByKeys', json: true });
export const setConfByKeys = changing<'conf_datas'>({
  path: 'gointerface/setConfByKeys',
  json: true,
});

/** Words that the organisation doesn't want to see in messages. */
export const getSensitive = reading({ path: 'gointerface/sensitive/list' });

/** Reports a message in which some of them were found. */
export const updateSensitive = changing<
  | 'business_type'
  | 'sensitive_time'
  | 'sender_cid'
  | 'sender_uid'
  | 'sender_name'
  | 'sender_depts'
  | 'sensitive_list'
  | 'extra_info'
>({ path: 'gointerface/sensitive/report', json: true });
