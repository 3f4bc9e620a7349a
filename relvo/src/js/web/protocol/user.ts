/*
 * Declares the requests about users, their company data and their status, together with four
 * application notices.
 */
import { p2pNotice, protocol } from '../const';
import {
  GetUserCorpInfo,
  GetUserInfo,
  GetUserInfoAcc,
  GetUserStatus,
  SetUserStatus,
} from '../interface/user';
import { appNotice } from './notice';
import { request } from './request';

export const getUserInfo = request(protocol.CMD_BATCH_SYNC_USER_INFO, GetUserInfo);
export const getUserInfoAcc = request(protocol.CMD_BATCH_SYNC_USER_DETAILS, GetUserInfoAcc);
export const getUserCorpInfo = request(protocol.CMD_BATCH_SYNC_USER_CORP, GetUserCorpInfo);
export const getUserStatus = request(protocol.CMD_GET_USER_STATUS, GetUserStatus);
export const setUserStatus = request(protocol.CMD_SET_USER_STATUS, SetUserStatus);

/**
 * These four share one command key, so their conditions compare the protocol inside `push_msg`. A
 * listener that matched by key alone would receive the others' pushes too.
 */
export const msgTrainNotice = appNotice(p2pNotice.MSG_TRAIN);
export const stickerNotice = appNotice(p2pNotice.TRANSFER_PROTOCOL_STICKER);
export const setFollowNotice = appNotice(p2pNotice.MSG_FOLLOW);
export const dealLaterNotice = appNotice(p2pNotice.DEAL_LATER_CHANGE);
