import type { Leaf } from '../../types';
import { req } from './base-request';

export type Member = { cid?: Leaf; uid?: Leaf };

type GetCorpUserInfoData = {
  users?: readonly Member[];
  info_mask?: Leaf;
  user_corp_mask?: Leaf;
};

/** What organisations know of their members. */
export const GetCorpUserInfo = (data: GetCorpUserInfoData = {}) => ({
  info_mask: '0',
  user_corp_mask: '0',
  users: [],
  ...data,
  req,
});
