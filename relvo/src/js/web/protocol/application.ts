import type { PushDescriptor } from '../../types';
import { p2pNotice, protocol } from '../const';
import { msgParse, noticeParse } from '../data-handle/msg-analysis';
import { AppMsg, AppSyncMsg } from '../interface/application';
import { appNotice, protocolOf, readStatusNotice } from './notice';
import { request } from './request';

const vantry = appNotice(p2pNotice.VANTRY_CHANGE);

export const vantryNotice: PushDescriptor = {
  ...vantry,
  condition: (push) => String(push.from_app_id) === '1' && vantry.condition?.(push),
};

/** All that applications say; what groups are told goes to them. */
export const msgNotice: PushDescriptor = {
  key: protocol.CMD_APP_MSG_NOTICE,
  condition: (push) => protocolOf(push, 'push_msg') !== p2pNotice.GROUP_MANAGEMENT,
};

export const syncMsg = request(protocol.CMD_SYNC_APP_MSG, AppSyncMsg);
export const msg = request(protocol.CMD_SEND_APP_MSG, AppMsg);
export const msgReadStatusNotice = readStatusNotice('3');

export const todoNotice: PushDescriptor = {
  key: protocol.CMD_TRANSFER_NOTICE_ARRIVING,
  condition: (push) => {
    const notice = noticeParse(push);
    if (notice.protocol !== p2pNotice.APP_TODO_PROTOCOL) return false;
    if (notice.event !== p2pNotice.APP_TODO_CHANGE) return false;
    msgParse(push, 'notice.content.datas');
    return true;
  },
};

export const aliasChangeNotice = appNotice(protocol.CMD_SET_ALIAS_NOTICE);
