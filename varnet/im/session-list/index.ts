export { SessionListAside } from './aside';
export { showSetConvClassModal } from './classes/set-dialog';
export { showAddDealLaterModal } from './train/add-later';
