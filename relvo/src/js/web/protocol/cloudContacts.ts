import { protocol } from '../const';
import { GetUserList, IsExUser } from '../interface/cloudContacts';
import { request } from './request';

export const getUserList = request(protocol.CMD_BATCH_SYNC_EXTERN_CONTACTS, GetUserList);
export const isExUser = request(protocol.CMD_BATCH_CHECK_IS_EXTERN_CONTACTS, IsExUser);
