/*
 * Declares the requests and notices that concern messages of either conversation type.
 */
import { p2pNotice, protocol } from '../const';
import { EmojiReplyMsg, GetAtMsgReadStatus, SetMsg } from '../interface/msg';
import { appNotice, transferNotice } from './notice';
import { request } from './request';

export const setMsg = request(protocol.CMD_MODIFY_MSG, SetMsg);
/**
 * Goes out under the same command as `setMsg`; only the record differs.
 */
export const emojiReplyMsg = request(protocol.CMD_MODIFY_MSG, EmojiReplyMsg);
export const getAtMsgReadStatus = request(protocol.CMD_GET_AT_MSG_READ_STATUS, GetAtMsgReadStatus);

export const transferNoticeArriving = { key: protocol.CMD_TRANSFER_NOTICE_ARRIVING };
/**
 * Narrows the key above to one protocol; `login.ts` spreads it into its list of kicks.
 */
export const transferNoticeArrivingKicked = transferNotice(p2pNotice.KICKED_PROTOCOL);
export const msgStickNotice = appNotice(p2pNotice.MSG_STICK);
