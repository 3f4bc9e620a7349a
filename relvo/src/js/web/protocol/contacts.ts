import { protocol } from '../const';
import * as records from '../interface/contacts';
import { request } from './request';

export const getUserDeptList = request(protocol.CMD_GET_USER_DEPTLIST, records.GetUserDeptList);
export const getDeptAmount = request(protocol.CMD_GET_DEPT_NUM, records.GetDeptAmount);
export const getCorpInfo = request(protocol.CMD_BATCH_SYNC_CORP_INFO, records.GetCorpInfo);
export const getCorpRole = request(protocol.CMD_GET_CORP_GRANT, records.GetCorpRole);
export const getCorpPos = request(protocol.CMD_GET_CORP_POST, records.GetCorpPos);
export const getDeptInfo = request(protocol.CMD_BATCH_SYNC_DEPT_INFO, records.GetDeptInfo);
export const getDeptRelation = request(
  protocol.CMD_BATCH_SYNC_DEPT_RELATION,
  records.GetDeptRelation,
);
export const getCorpData = request(protocol.CMD_BATCH_SYNC_CORP_DATA, records.GetCorpData);
export const getUserCorpDeptData = request(
  protocol.CMD_BATCH_SYNC_USER_INFO,
  records.GetUserCorpDeptData,
);
export const getCorpUserPos = request(protocol.CMD_BATCH_SYNC_CORPUSER_POS, records.GetCorpUserPos);
export const getDeptVisible = request(
  protocol.CMD_SYNC_CORPUSER_VISIBLE_LIST,
  records.GetDeptVisible,
);
