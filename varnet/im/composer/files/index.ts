/** Makes files that can be sent out of what the user drops, pastes or chooses. */
export { getClipboardInfos, loadPng2Clipboard } from './clipboard';
export { getEntryListByTransItems } from './entries';
export { getDirBaseInfo } from './folders';
export { chooseDirEntrys, chooseFileEntrys } from './host-paths';
export type { IntakeItem } from './items';
export { isDirFileCountErr, isFileCountErr, MAX_FILE_COUNT } from './limits';
export { type ClipboardInfo, getPasteDataByEvt } from './paste';
export { insertImgs2MsgIpt } from './pictures';
