/*
 * Puts the reminder calls on one socket by wrapping each imported fetch function with the tool
 * made for 'schedule'; the class itself keeps no state between calls.
 */
import { decoratorTool } from '../../helpers/decorator-tool';
import { Socket } from '../data-handle/main';
import {
  addSchedule,
  confirmSchedule,
  deleteSchedule,
  getAuth,
  getFollow,
  getSchedule,
  getScheduleId,
  setAuth,
  setFollow,
  setReminder,
  updateSchedule,
} from '../fetch/schedule';

const go = decoratorTool('schedule');

/** Reminders. */
export class Schedule extends Socket {
  /**
   * The text repeats the field's name because `go` can't see which field its result is assigned
   * to, so the two must be renamed together.
   */
  readonly GoGetSchedule = go('GoGetSchedule', getSchedule);
  readonly GoGetScheduleId = go('GoGetScheduleId', getScheduleId);
  readonly GoAddSchedule = go('GoAddSchedule', addSchedule);
  readonly GoUpdateSchedule = go('GoUpdateSchedule', updateSchedule);
  readonly GoDeleteSchedule = go('GoDeleteSchedule', deleteSchedule);
  readonly GoGetAuth = go('GoGetAuth', getAuth);
  readonly GoSetAuth = go('GoSetAuth', setAuth);
  readonly GoConfirmSchedule = go('GoConfirmSchedule', confirmSchedule);
  readonly GoSetReminder = go('GoSetReminder', setReminder);
  readonly GoSetFollow = go('GoSetFollow', setFollow);
  readonly GoGetFollow = go('GoGetFollow', getFollow);
}
