import type { Leaf } from '../../types';
import { req } from './base-request';

/** The most members that a request may name. The server doesn't answer larger ones. */
export const MEMBERS_AT_ONCE = 500;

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
