export { fieldKeys } from './field-keys';
export { msgStatus } from './msg-status';
export { msgType } from './msg-type';
export { other } from './other';
export { p2pNotice } from './p2p-notice';
export { protocol } from './protocol';
export { tipsEvent } from './tips-event';
export { tipsType } from './tips-type';
