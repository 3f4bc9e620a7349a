import { initImEvents } from './events';
import { createDesktop } from './host';
import { openOrCreateSession } from './opener';
import { ImPanel } from './root';
import './index.css';

createDesktop({ openOrCreateSession });
initImEvents();

/** What the shell shows under the tab "message". */
export default { module: ImPanel };
