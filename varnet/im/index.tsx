import { listenToModules } from './events';
import { onFirstUser } from './first-user';
import { createDesktop } from './host';
import { leaveMeeting } from './meeting';
import { open as openPictures } from './message-view/preview';
import * as pickers from './pickers';
import { recentNode } from './pickers/roots';
import { ImPanel } from './root';

onFirstUser(() => {
  createDesktop();
  listenToModules();
});

const services = {
  openPictures,
  leaveMeeting,
  /** The people whom the user has written with last, as a node of a picker. */
  recentPeople: () => recentNode('single'),
  ...pickers,
};

export type MessagingServices = typeof services;

/** What the shell shows under the tab "message", and what other modules may ask for. */
export default { module: ImPanel, services };
