export { SessionListAside } from './aside';
export { showSetConvClassModal } from './classes/set-dialog';
export { FoldAppsPanel } from './folded-apps';
