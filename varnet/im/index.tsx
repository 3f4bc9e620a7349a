import { Tree } from 'component-kit';
import { addContact } from './add-contact';
import { initImEvents } from './events';
import { createDesktop } from './host';
import { open as openPictures } from './message-view/preview';
import { openOrCreateSession } from './opener';
import { pickers } from './pickers';
import { dialogs } from './pickers/dialogs';
import { ImPanel } from './root';
import { sendMessages } from './send';

// The picker's data source comes in a script of its own.
if (Tree.WebIm) Object.assign(pickers, dialogs);
createDesktop({ openOrCreateSession, openPictures, ...pickers });
initImEvents({ sendMessages, addContact, ...pickers });

/** What the shell shows under the tab "message". */
export default { module: ImPanel };
