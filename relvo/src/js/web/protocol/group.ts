/*
 * Pairs group commands with the builders of their records, and declares the pushes about groups. A
 * request turns the caller's data into a plain record under its command key; a notice has a key
 * and, where several kinds share that key, a `condition` that picks out its own.
 */
import { p2pNotice, protocol } from '../const';
import {
  GetInfo,
  GetList,
  GetListUc,
  GetUserList,
  GetValidate,
  GroupSyncMsg,
  Msg,
  SyncGroupMemberList,
} from '../interface/group';
import { appNotice, readStatusNotice } from './notice';
import { request } from './request';

export const msg = request(protocol.CMD_SEND_GROUP_MSG, Msg);
export const groupSyncMsg = request(protocol.CMD_SYNC_GROUP_MSG, GroupSyncMsg);
export const getInfo = request(protocol.CMD_BATCH_SYNC_GROUP_INFO, GetInfo);
export const getUserList = request(protocol.CMD_SYNC_GROUP_MEMBER, GetUserList);
export const syncGroupMemberList = request(
  protocol.CMD_SYNC_GROUP_MEMBER_LIST,
  SyncGroupMemberList,
);
export const getValidate = request(protocol.CMD_SYNC_GROUP_VALIDATE, GetValidate);
export const getList = request(protocol.CMD_SYNC_USER_GROUPLIST, GetListUc);
export const getCloudListData = request(protocol.CMD_SYNC_USER_CLOUD_GROUPLIST, GetList);

export const msgNotice = { key: protocol.CMD_GROUP_MSG_NOTICE };
export const otherNotice = appNotice(p2pNotice.GROUP_MANAGEMENT);
/**
 * Type '2' stands for groups; `single.ts` takes '1' under the same key, so a push reaches just one
 * of the two.
 */
export const msgReadStatusNotice = readStatusNotice('2');
