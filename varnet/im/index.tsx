import { initImEvents } from './events';
import { createDesktop } from './host';
import { open as openPictures } from './message-view/preview';
import { openOrCreateSession } from './opener';
import { ImPanel } from './root';
import { sendMessages } from './send';

createDesktop({ openOrCreateSession, openPictures });
initImEvents({ sendMessages });

/** What the shell shows under the tab "message". */
export default { module: ImPanel };
