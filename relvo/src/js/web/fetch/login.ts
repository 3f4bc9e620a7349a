import { omit } from 'lodash-es';
import SparkMD5 from 'spark-md5';
import type { CallHandle, Rec } from '../../types';
import { fetchParam, type RequestParam, recordOf } from '../../util/fetch';
import { guid } from '../../util/guid';
import { toPlainObject } from '../../util/to-plain-object';
import { within } from '../../util/within';
import { geData } from '../data-handle/main';
import { reading } from './config';

// As long as over the socket: a slow server lets its users in late, and not never.
const ANSWER_WAIT_MS = 60_000;

/** The login service answers at the address that the user gave, before any session is there. */
function post(host: unknown, url: string, data: object, options?: RequestParam): CallHandle {
  const param = { ...options, method: 'POST', body: toPlainObject(data) };
  const call = recordOf(fetchParam({ host: String(host ?? ''), url, param, explain: url }));
  // `fetchParam` only limits the time until the answer begins, and that may stop half-way.
  const answer = within(ANSWER_WAIT_MS, call, call.abort);
  return Object.assign(answer, { abort: call.abort });
}

const device = () => ({ trans_id: guid(), client_ver: '', dev_type: '', client_umid: '' });

/** The field that carries the password, if this type has one: "0" is the digest, "1" plain text. */
function secret(type: unknown, password: unknown, plainAllowed = false): Rec {
  const text = String(password ?? '');
  if (String(type) === '0') return { encrypt_password: SparkMD5.hash(text) };
  return plainAllowed && String(type) === '1' ? { encrypt_password: text } : {};
}

/** A token for account and password. */
export function getToken(host: string, data: Rec = {}): CallHandle {
  const fields = {
    login_type: '1',
    account: '',
    verify_code: '',
    client_ver: '',
    dev_type: geData.dev_type,
    client_umid: '',
    net_type: '',
    encrypt_type: '1',
    ...omit(data, 'password'),
  };
  const password = secret(fields.encrypt_type, data.password, true);
  return post(host, 'v1/getToken', { ...fields, ...password, trans_id: guid() });
}

/** A new token for the refresh token of an earlier login. */
export function refreshToken(host: string, data: Rec = {}): CallHandle {
  const fields = { login_type: '1', refresh_token: '', uid: '', cid: '' };
  return post(host, 'v1/refreshToken', { ...device(), ...fields, ...data });
}

/** Sends a login code to a phone. */
export function getCaptcha(host: string, data: Rec = {}): CallHandle {
  return post(host, 'im/get/captcha', { ...device(), action_type: 'login', ...data });
}

/** First step of the login: which way does this account go? */
export function getWayV2({ ip, ...data }: Rec): CallHandle {
  return post(ip, 'v2/login/getWay', { ...device(), login_type: '1', ...data });
}

/** Second step: who is it? Answers the accounts of the person, each with its key. */
export function verifyAccountsV2(data: Rec): CallHandle {
  const { ip, login_type = '1', encrypt_type = '0', password, ...fields } = data;
  const proof = String(login_type) === '1' && { encrypt_type, ...secret(encrypt_type, password) };
  return post(ip, 'v2/login/verifyAccounts', { ...device(), login_type, ...fields, ...proof });
}

/** Third step: a token for the key of an account, of a sign-on page or of a QR code. */
export function getTokenV2(host: string, data: Rec = {}): CallHandle {
  const fields = omit(data, 'delayPeriod', 'qrcode_port', 'ip');
  return post(host, 'v2/login/getToken', { ...device(), login_type: '4', ...fields });
}

const qrFields = ({ dev_type, client_umid, client_ver, qrcode_key }: Rec) => ({
  dev_type,
  client_umid,
  client_ver,
  qrcode_key,
  trans_id: guid(),
});

export function getQRcode(host: string, data: Rec = {}): CallHandle {
  return post(host, 'qrcode/getQrcode', qrFields(data));
}

/** Asks whether the QR code was confirmed. The server holds the answer back for up to 10 s. */
export function getQRcodeAuth(host: string, data: Rec = {}): CallHandle {
  const port = data.qrcode_port;
  const address = port ? host.replace(/:\d{1,5}(?=\/|$)/g, `:${port}`) : host;
  return post(address, 'qrcode/getAuthKey', qrFields(data), { isFormData: true });
}

/** What the organisation allows at a login. */
export const getCheckLoginLimit = reading<'target_uid'>({
  path: 'gointerface/tactics/get',
  method: 'GET',
  after: ({ target_uid }) => ({ target_uid: target_uid || geData.uid }),
});
