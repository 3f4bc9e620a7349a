import { MessagePanel } from './message-panel';
import './index.css';

/** What the shell shows under the tab "message". */
export default { module: MessagePanel };
