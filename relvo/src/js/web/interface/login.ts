import type { Rec } from '../../types';
import { guid } from '../../util/guid';
import { geData } from '../data-handle/main/ge-data';
import { req } from './base-request';

/** "6.13.6" as the server reads it: the first part, then all others added up in one byte. */
function packVersion(version: string): number {
  const [major = 0, ...others] = version.split('.').map((part) => Number.parseInt(part, 10) || 0);
  return others.reduce((sum, part) => sum + (part << 8), major << 16);
}

export const Login = (data?: Rec) => ({
  aeskey: '',
  appkey: '',
  token: '',
  status: '',
  version: packVersion(geData.client_ver),
  build: '',
  dev_type: geData.dev_type,
  dev_desc: JSON.stringify({
    model: '',
    name: '',
    facturer: '',
    imei: '',
    deviceid: geData.client_umid ?? '',
  }),
  login_away_type: geData.login_away_type,
  ...data,
  uid: geData.uid,
  req,
  trans_id: guid(),
});

/** Logout and keep-alive say no more than who and what they come from. */
export const Logout = () => ({ req, dev_type: geData.dev_type });
export const KeepAlive = Logout;
