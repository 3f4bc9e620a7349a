import { initImEvents } from './events';
import { createDesktop } from './host';
import { MessagePanel } from './message-panel';
import { openOrCreateSession } from './opener';
import './index.css';

createDesktop({ openOrCreateSession });
initImEvents();

/** What the shell shows under the tab "message". */
export default { module: MessagePanel };
