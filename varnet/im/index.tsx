import { createDesktop } from './host';
import { MessagePanel } from './message-panel';
import './store';
import './index.css';

createDesktop({});

/** What the shell shows under the tab "message". */
export default { module: MessagePanel };
