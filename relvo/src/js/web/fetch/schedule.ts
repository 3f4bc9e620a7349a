import { geData } from '../data-handle/main';
import { endpoint } from './config';

/** Reminders of this user, unless the caller names another or, with an empty text, nobody. */
const reminder = (name: string, json?: true) =>
  endpoint<string>({
    path: `reminder/${name}`,
    json,
    after: (data) => ({ rid: [], target_uid: geData.uid, ...data }),
  });

export const getSchedule = reminder('getbasereminder');
export const getScheduleId = reminder('getreminderbyid');
export const addSchedule = reminder('createreminder', true);
export const updateSchedule = reminder('modifyreminder', true);
export const deleteSchedule = reminder('delreminder');
export const getAuth = reminder('getauth');
export const setAuth = reminder('setauth');
export const confirmSchedule = reminder('confirmreminder');
export const setReminder = reminder('setuserreminder');
export const setFollow = reminder('setfollow');
export const getFollow = reminder('getfollow');
