import { Tree } from 'component-kit';
import { addContact } from './add-contact';
import { initImEvents } from './events';
import { createDesktop } from './host';
import { leaveMeeting } from './meeting';
import { open as openPictures } from './message-view/preview';
import { openOrCreateSession } from './opener';
import { pickers } from './pickers';
import { dialogs } from './pickers/dialogs';
import { recentNode } from './pickers/roots';
import { ImPanel } from './root';
import { sendMessages } from './send';
import { store } from './store';

// The picker's data source comes in a script of its own.
if (Tree.WebIm) Object.assign(pickers, dialogs);
createDesktop({ openOrCreateSession, openPictures, ...pickers });
initImEvents({
  sendMessages,
  addContact,
  ...pickers,
  setSideIframe: store.action.additional.setSideIframe,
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
