import { omit, uniq } from 'lodash-es';
import type { Leaf } from '../../types';
import { geData } from '../data-handle/main/ge-data';
import { req } from './base-request';

export type GetUserInfoData = {
  uids?: readonly string[];
  if_dept_list?: Leaf;
  mask?: Leaf;
  other_cid?: Leaf;
};

/** Users by id. */
export const GetUserInfo = (data: GetUserInfoData = {}) => ({
  uids: uniq(data.uids),
  if_dept_list: '0',
  ...omit(data, 'uids'),
  req,
});

export type GetUserInfoAccData = {
  account?: readonly string[];
  mobile?: readonly string[];
  user_mask?: Leaf;
  user_corp_mask?: Leaf;
  if_dept_list?: Leaf;
};

const conditions = (kind: string, keys: readonly string[] = []) =>
  keys.map((key) => ({ type: '1', bind: { key, type: kind } }));

/** Users by account name or mobile number. */
export const GetUserInfoAcc = ({ account, mobile, ...data }: GetUserInfoAccData = {}) => ({
  ...data,
  conds: [...conditions('97', account), ...conditions('107', mobile)],
  req,
});

type GetUserCorpInfoData = { uids?: readonly string[]; mask?: Leaf; if_dept_list?: Leaf };

/** The organisations of users. */
export const GetUserCorpInfo = (data: GetUserCorpInfoData = {}) => ({
  if_dept_list: '0',
  ...data,
  req,
});

/** Who is online. */
export const GetUserStatus = (data: { uids?: readonly string[] } = {}) => ({
  ...data,
  uids: uniq(data.uids),
  req,
});

export type SetUserStatusData = {
  /** 0 offline, 1 online, 2 away, 3 busy. */
  status?: Leaf;
  dev_type?: Leaf;
  uid?: Leaf;
};

export const SetUserStatus = (data: SetUserStatusData = {}) => ({
  dev_type: geData.dev_type,
  uid: geData.uid,
  status: 1,
  ...data,
  req,
});
