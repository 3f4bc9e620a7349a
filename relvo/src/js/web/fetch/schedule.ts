import { geData } from '../data-handle/main';
import { changing, reading } from './config';

/** Reminders of this user, unless the caller names another or, with an empty text, nobody. */
const reminder = (name: string, json?: true) => ({
  path: `reminder/${name}`,
  json,
  after: (data: object) => ({ rid: [], target_uid: geData.uid, ...data }),
});

export const getSchedule = reading<string>(reminder('getbasereminder'));
export const getScheduleId = reading<string>(reminder('getreminderbyid'));
export const addSchedule = changing<string>(reminder('createreminder', true));
export const updateSchedule = changing<string>(reminder('modifyreminder', true));
export const deleteSchedule = changing<string>(reminder('delreminder'));
export const getAuth = reading<string>(reminder('getauth'));
export const setAuth = changing<string>(reminder('setauth'));
export const confirmSchedule = changing<string>(reminder('confirmreminder'));
export const setReminder = changing<string>(reminder('setuserreminder'));
export const setFollow = changing<string>(reminder('setfollow'));
export const getFollow = reading<string>(reminder('getfollow'));
