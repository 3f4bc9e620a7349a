import { resData } from 'relvo/errors';

/** What the library itself answers where the server didn't. */
interface ErrorRecord extends Record<string, unknown> {
  err_code: string | number;
  err_msg: string;
  err_source: 'web';
}

const MESSAGES: Readonly<Record<string, string>> = {
  '0': '成功',
  '500': '服务器开小差了',
  '-1': '未知错误',
  '-2': '设置失败',
  '-3': '网络错误',
  '-4': 'webSocket链接失败',
  '-5': '请求超时',
  '-6': '请求中断',
  '-7': '获取请求模块失败',
  '-8': '网络连接失败',
};

/** The record of a failure. An HTTP status that has no text of its own stays a number. */
export function err(code: number): ErrorRecord {
  const err_msg = MESSAGES[code];
  return {
    err_code: err_msg ? String(code) : code,
    err_msg: err_msg ?? '网络异常',
    err_source: 'web',
  };
}

err.res = resData;
