import { listenToModules } from './events';
import { ContactsPanel } from './panel';

listenToModules();

/** What the shell shows under the tab "contact". */
export default { module: ContactsPanel };
