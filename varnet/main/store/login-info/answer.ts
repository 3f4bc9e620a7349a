import { codeOf } from '../../../shared/answers/answer';
import { firstAddress } from './addresses';

type Rec = Record<string, unknown>;

/** What a login answers, and the marks that the store puts on it for the screens. */
export interface LoginAnswer extends Rec {
  err_code?: string;
  err_msg?: string;
  res?: { err_code?: string; err_msg?: string };
  _isSuccess?: boolean;
  /** The server has sent a code to the user's phone: this device is new to it. */
  _isNewDevice?: boolean;
  /** The user wants to be logged in automatically next time. */
  _nextAutoLogin?: boolean;
}

const REPLACED = -9;

/** HTTP's own failures, and what the library says of answers that make no sense. */
const isFault = (code: number): boolean =>
  (code >= 300 && code < 600) || !Number.isSafeInteger(code);

/**
 * The server itself said no. Only that ends a login: a break on the way or a busy server says nothing
 * about the user.
 */
export function isRefusal(answer: LoginAnswer): boolean {
  const code = codeOf(answer);
  return code > 0 && !isFault(code);
}

/** A newer login or a logout took the place of this one, and speaks for itself. */
export const isReplaced = (answer: LoginAnswer): boolean => codeOf(answer) === REPLACED;

const recordOf = (value: unknown): Rec =>
  value && typeof value === 'object' ? (value as Rec) : {};

const listOf = (value: unknown): Rec[] =>
  (Array.isArray(value) ? value : value ? [value] : []).map(recordOf);

/** The session's fields as the client reads them, without the token. */
export function sessionOf(answer: LoginAnswer, isFirstLoginChecked: boolean): Rec {
  const user = recordOf(answer.user_info);
  const corps = listOf(answer.corp_infos);
  const [dept = {}] = listOf(user.dept_list);
  return {
    cid: corps[0]?.cid ?? '',
    uid: answer.uid,
    name: user.name,
    email: user.email,
    gender: user.gender,
    account: user.account,
    groupInfo: corps.map((corp) => ({ cid: corp.cid, uc: corp.corp_uc, roleId: corp.role_id })),
    refreshToken: answer.refresh_token,
    deptId: dept.dept_id,
    deptName: dept.pos_text,
    avatarId: user.avatar,
    avatarUrl: user.avatar_url,
    cloudList: answer.conn_cloud_id_list,
    addrConf: answer.addr_conf,
    imgUrlPrefix: `${firstAddress(answer.addr_conf, 'web_client')}/file/get?fid=`,
    init: isFirstLoginChecked && user.init_flag !== '1',
  };
}
