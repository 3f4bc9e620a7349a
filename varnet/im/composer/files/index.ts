/** Whatever the user offers for sending becomes something that can be sent. */
export { getClipboardInfos, loadPng2Clipboard } from './clipboard';
export { getEntryListByTransItems } from './entries';
export { getDirBaseInfo } from './folders';
export { chooseDirEntrys, chooseFileEntrys } from './host-paths';
export type { IntakeItem } from './items';
export { isDirFileCountErr, isFileCountErr, isSizeErr, MAX_FILE_COUNT } from './limits';
export { type ClipboardInfo, getPasteDataByEvt } from './paste';
export { getImgDataList, insertImgs2MsgIpt, type PictureData } from './pictures';
