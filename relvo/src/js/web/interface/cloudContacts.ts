import type { Leaf } from '../../types';
import { geData } from '../data-handle/main/ge-data';
import { req } from './base-request';

/** The external contacts, always the whole list of those that both sides agreed to. */
export const GetUserList = ({ mask }: { mask?: Leaf } = {}) => ({
  mask,
  req,
  client_uc: '0',
  verify_status: '0',
  dev_type: geData.dev_type,
});

/** Which of these users are external contacts? */
export const IsExUser = ({ uids }: { uids?: readonly unknown[] } = {}) => ({
  uids,
  req,
});
