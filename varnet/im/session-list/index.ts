export { SessionListAside } from './aside';
export { FoldAppsPanel } from './folded-apps';
