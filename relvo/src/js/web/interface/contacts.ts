import { castArray } from 'lodash-es';
import type { Leaf } from '../../types';
import { isRecord } from '../../util/is-record';
import { geData } from '../data-handle/main/ge-data';
import { CorpUser, req } from './base-request';
import type { Member } from './corp';

/** The most departments that the server answers in one request. */
export const DEPTS_AT_ONCE = 20;

/** The organisation that is asked about; the own one when it is empty. */
export type InCorp = { other_cid?: Leaf };

export type GetUserDeptListData = { corp_user?: Member; dept_id?: Leaf; isInfo?: Leaf };

/** The departments of a user, each with those above it. */
export const GetUserDeptList = (data: GetUserDeptListData = {}) => ({
  dept_id: '0',
  isInfo: '0',
  ...data,
  corp_user: isRecord(data.corp_user) ? data.corp_user : new CorpUser(),
  req,
});

export const GetDeptAmount = (data: InCorp = {}) => ({
  other_cid: '',
  ...data,
  req,
});

type GetCorpInfoData = { cids?: readonly string[]; mask?: Leaf };

export const GetCorpInfo = (data: GetCorpInfoData = {}) => ({
  cids: '',
  mask: '0',
  ...data,
  req,
});

export type GetCorpRoleData = InCorp & { mask?: Leaf };

/** What members of an organisation may do. */
export const GetCorpRole = (data: GetCorpRoleData = {}) => ({
  other_cid: '',
  mask: '',
  ...data,
  req,
});

/** The posts of an organisation: the same fields. */
export const GetCorpPos = GetCorpRole;

export type GetCorpDataData = InCorp & {
  /** The nodes whose children are wanted; "0" is the root. */
  ids?: string | readonly string[];
  /** "0" both kinds of rows, "1" departments, "2" users. */
  type?: Leaf;
  /** The kind of rows that get their details, in the same numbers. */
  info?: Leaf;
};

/** Rows of the organisation tree. */
export const GetCorpData = ({ ids, ...data }: GetCorpDataData = {}) => ({
  other_cid: '',
  type: '0',
  info: '0',
  ...data,
  ...(ids !== undefined && { ids: castArray(ids) }),
  req,
});

export type GetUserCorpDeptDataData = InCorp & { pids?: string | readonly string[] };

/** What a user is in each of his departments. */
export const GetUserCorpDeptData = (data: GetUserCorpDeptDataData = {}) => ({
  other_cid: '',
  ...data,
  pids: castArray(data.pids || geData.uid),
  type: '4',
  req,
});

export type GetDeptInfoData = InCorp & { dept_ids?: readonly string[]; mask?: Leaf };

export const GetDeptInfo = (data: GetDeptInfoData = {}) => ({
  other_cid: '',
  dept_ids: [],
  mask: '',
  ...data,
  req,
});

export type GetDeptRelationData = InCorp & { dept_ids?: readonly string[] };

export const GetDeptRelation = (data: GetDeptRelationData = {}) => ({
  other_cid: '',
  dept_ids: [],
  ...data,
  req,
});

export type GetCorpUserPosData = { corp_users?: readonly unknown[] };

/** The posts of members, the user's own when nobody else is named. */
export const GetCorpUserPos = (data: GetCorpUserPosData = {}) => ({
  ...data,
  corp_users: Array.isArray(data.corp_users) ? data.corp_users : [new CorpUser()],
  req,
});

export type GetDeptVisibleData = { begin_iterator?: Leaf; end_iterator?: Leaf; mask?: Leaf };

/** Hidden departments and members that the user may see all the same. */
export const GetDeptVisible = (data: GetDeptVisibleData = {}) => ({
  begin_iterator: 0,
  end_iterator: 1000,
  ...data,
  req,
});
