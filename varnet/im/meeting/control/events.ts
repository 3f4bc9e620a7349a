import { im, main } from '../../../shared/event-names';
import { bus } from '../../../shared/page';

type Listener = (...args: unknown[]) => void;

const busEvent = (name: string) => ({
  on: (listener: Listener): void => bus()?.on(name, listener),
  off: (listener: Listener): void => bus()?.off(name, listener),
  emit: (...args: unknown[]): void => bus()?.emit(name, ...args),
});

/** Closes the meeting's window. */
export const mainModalCloseEvent = busEvent(im.conferenceClose);
/** Closes the popup of an incoming call. */
export const inviterModalCloseEvent = busEvent(im.conferenceInviterClose);
/** Closes the chooser of participants. */
export const selectUserCloseEvent = busEvent('select-users-evt');
export const logoutEvent = busEvent(main.logout);
