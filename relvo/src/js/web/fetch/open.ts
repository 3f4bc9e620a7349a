import { reading } from './config';

/** Is the signature that a web app computed ours? */
export const checkSign = reading<'appid' | 'sign' | 'nonceStr' | 'url' | 'timeStamp'>({
  path: 'v1/jsapi/check_sign',
  host: 'web_open',
  method: 'GET',
});

/** A code with which a web app logs the user in, once. */
export const getAuthCode = reading<string>({
  path: 'v1/jsapi/auth_code',
  host: 'web_open',
  method: 'GET',
});
