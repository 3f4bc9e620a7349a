/*
 * Pairs the conversation commands with their record builders, for syncing, deleting and updating,
 * and names the push that reports a changed conversation.
 */
import { protocol } from '../const';
import {
  SelSessionList,
  SyncSession,
  SyncSessionList,
  UpdateSession,
} from '../interface/sessionList';
import { request } from './request';

export const syncSessionList = request(protocol.CMD_SYNC_MSG_CONVERSATION_INFO, SyncSessionList);
export const delSessionList = request(protocol.CMD_DEL_MSG_CONVERSATION_INFO, SelSessionList);
export const syncSessionWS = request(protocol.CMD_SYNC_SINGLE_CONVERSATION_INFO, SyncSession);
export const updateSession = request(protocol.CMD_UPDATE_CONVERSATION_INFO, UpdateSession);

/**
 * Has no condition, so the key alone decides which pushes belong to it.
 */
export const updateSessionRead = { key: protocol.CMD_CONVERSATION_CHANGE_NOTICE };
