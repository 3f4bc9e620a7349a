import type { Leaf } from '../../types';
import { MsgSend, type MsgSendData, SyncMsg, type SyncMsgData } from './single';

export type AppMsgData = MsgSendData & { to_app_id?: Leaf; uid_list?: readonly string[] };

export const AppMsg = (data: AppMsgData = {}) => MsgSend(data);

export type AppSyncMsgData = SyncMsgData & { from_app_id?: Leaf };

export const AppSyncMsg = (data: AppSyncMsgData = {}) => SyncMsg(data);
