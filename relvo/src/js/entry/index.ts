import { setAutoFreeze } from 'immer';
import { InitSockets } from './init-sockets';

export { version } from '../../../package.json';
export { codeError, decoratorTool, uploadTool } from '../helpers/decorator-tool';
export { errCode } from '../helpers/err-code';
export { errMsg } from '../helpers/err-msg';
export { errMsgTool, resMix } from '../helpers/err-msg-tool';
export { getApi } from '../helpers/get-api';
export { getData } from '../helpers/get-data';
export { getNoticeMsg } from '../helpers/get-notice-msg';
export { isSuccess } from '../helpers/is-success';
export { type Outcome, outcomeOf } from '../helpers/outcome';
export { persistently } from '../helpers/persistently';
export type * from '../types';
export { base64Text } from '../util/base64-text';
export { client } from '../util/client';
export { Cloud } from '../util/cloud';
export { createUrl } from '../util/create-url';
export { err, errList, getErr, resData } from '../util/fetch';
export { examine, getDate, patchZero } from '../util/get-date';
export { guid } from '../util/guid';
export { log } from '../util/log';
export { MaskMin } from '../util/mask-min';
export { mix, onEnumerable } from '../util/mix';
export { promiseClass } from '../util/promise-class';
export { setTime } from '../util/set-time';
export { shiftObjByOp } from '../util/shift-obj-by-op';
export { snakeCase } from '../util/snake-case';
export { toFetch } from '../util/to-fetch';
export { toPlainObject } from '../util/to-plain-object';
export { tool } from '../util/tool';
export { createQrcodeByStr } from '../web/api/login/qr-code';
export { clearTokenExpTs } from '../web/api/login/token';
export {
  fieldKeys,
  msgStatus,
  msgType,
  other,
  p2pNotice,
  protocol,
  tipsEvent,
  tipsType,
} from '../web/const';
export {
  emit,
  GeData,
  geData,
  InitGeData,
  on,
  SELF,
  Socket,
  socketSymbol,
} from '../web/data-handle/main';
export * from '../web/data-handle/msg-analysis';
export * as msgAnalysis from '../web/data-handle/msg-analysis';
export { Notice, NoticeOn } from '../web/data-handle/notice';
export { isFile, isHttpUrl, wsProtocol } from '../web/data-handle/socket';
export {
  fetchParam,
  fetchPost,
  ReqConfig,
  webGoFetch,
  webOpenFetch,
} from '../web/fetch/config';
export {
  getCaptcha,
  getQRcode,
  getQRcodeAuth,
  getToken,
  getTokenV2,
  getWayV2,
  refreshToken,
  verifyAccountsV2,
} from '../web/fetch/login';
export { upFile } from '../web/fetch/up-file';
export * as mask from '../web/mask';
export { InitSockets };

// The library makes new records from others with `immer`. Without this, callers couldn't change
// those.
setAutoFreeze(false);

export const init = (props?: ConstructorParameters<typeof InitSockets>[0]) =>
  new InitSockets(props);
