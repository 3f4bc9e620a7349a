/*
 * Declares the requests and pushes of one-to-one messages, each request joining a command key with
 * its record builder.
 */
import { protocol } from '../const';
import { GetMsgReadStatus, Msg, SetMsgReadStatus, SingleSyncMsg } from '../interface/single';
import { readStatusNotice } from './notice';
import { request } from './request';

export const msg = request(protocol.CMD_SEND_SINGLE_MSG, Msg);
export const singleSyncMsg = request(protocol.CMD_SYNC_SINGLE_MSG, SingleSyncMsg);
export const setMsgReadStatus = request(protocol.CMD_SET_MSG_READ_INFO, SetMsgReadStatus);
export const getMsgReadStatus = request(protocol.CMD_GET_MSG_READ_STATUS, GetMsgReadStatus);

export const msgNotice = { key: protocol.CMD_SINGLE_MSG_NOTICE };
/**
 * Shares its key with the group notice and is told apart by conversation type '1'.
 */
export const msgReadStatusNotice = readStatusNotice('1');
export const userStatusNotice = { key: protocol.CMD_USER_STATUS_NOTICE };
