import { protocol } from '../const';
import { GetCorpUserInfo } from '../interface/corp';
import { request } from './request';

export const getCorpUserInfo = request(protocol.CMD_BATCH_SYNC_CORPUSER_INFO, GetCorpUserInfo);
