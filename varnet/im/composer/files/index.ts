/** Whatever the user offers for sending becomes something that can be sent. */
export { getClipboardInfos, loadPng2Clipboard } from './clipboard';
export { getEntryListByTransItems } from './entries';
export { getDirBaseInfo } from './folders';
export { chooseDirEntrys, chooseFileEntrys } from './host-paths';
export type { IntakeItem } from './items';
export { isDirFileCountErr, isFileCountErr, MAX_FILE_COUNT } from './limits';
export { type ClipboardInfo, getPasteDataByEvt } from './paste';
export { insertImgs2MsgIpt } from './pictures';
