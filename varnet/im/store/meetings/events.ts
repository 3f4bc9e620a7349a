import { bus } from '../../../shared/page';
import { im, main } from '../../../shared/page/event-names';
import type { EventListener, EventName, PageEvents } from '../../../shared/page/page-events';

const busEvent = <Name extends EventName>(name: Name) => ({
  on: (listener: EventListener<Name>): void => bus()?.on(name, listener),
  off: (listener: EventListener<Name>): void => bus()?.off(name, listener),
  emit: (...payload: PageEvents[Name]): void => bus()?.emit(name, ...payload),
});

/** Closes the meeting's window. */
export const mainModalCloseEvent = busEvent(im.conferenceClose);
/** Closes the popup of an incoming call. */
export const inviterModalCloseEvent = busEvent(im.conferenceInviterClose);
/** Closes the chooser of participants. */
export const selectUserCloseEvent = busEvent('select-users-evt');
export const logoutEvent = busEvent(main.logout);
