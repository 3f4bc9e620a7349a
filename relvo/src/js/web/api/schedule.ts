import { Socket } from '../data-handle/main';

/** Reminders. */
export class Schedule extends Socket {}
