import type { Envelope, Rec } from '../../types';

/** A failure that the transport itself met: flat, as HTTP answers are. */
interface TransportFailure extends Rec {
  err_code: string;
  err_msg: string;
}

export const errList: Readonly<Record<string, string>> = {
  '0': '成功',
  '500': '服务器500错误',
  '-1': '未知错误',
  '-2': '设置失败',
  '-3': '当前网络不可用',
  '-4': 'webSocke连接失败',
  '-5': '请求超时',
  '-6': '请求中断',
  '-8': '网络异常',
  '-9': '主动中止',
};

/** The failure record of a transport code or of a failed HTTP status, a new one each time. */
export function err(id: number | string): TransportFailure {
  const code = String(id).trim();
  if (Object.hasOwn(errList, code)) return { err_code: code, err_msg: errList[code] ?? '' };
  const number = code === '' ? Number.NaN : Number(code);
  return number < 500 ? { err_code: String(number), err_msg: errList['-3'] ?? '' } : err('-1');
}

/** The record with its outcome in the envelope `res`, where callers look for it. */
export function resData(record: Rec): Rec {
  if ('res' in record) return record;
  const { err_code, err_msg, trans_id } = record;
  return { ...record, res: { err_code, err_msg, trans_id } };
}

err.res = resData;

export function getErr(id: number | string): { res: Envelope } {
  return { res: err(id) };
}
