import { WorkbenchView } from './tabs';

/** What the shell shows under the tab "workbench". */
export default { module: WorkbenchView };
