import { record, table, text } from '../../shared/values/read';

export type Code = string | number;

/** What an app gets for every call and with every event. */
export interface Reply {
  errcode: Code;
  errmsg?: string;
  data?: unknown;
}

const TEXTS = table<string>({
  '-100': '进度',
  '-1': '未知错误',
  0: 'ok',
  1: '参数错误',
  2: '非法corpId',
  3: '不支持唤醒的url',
  4: '未启动到指定页面',
  100: '不支持的接口',
  101: '接口注册失败，请刷新页面',
  400: '缺乏接口调用权限',
});

/** The table's words win; the operation's own stay in the data. */
export const replyOf = (data: unknown, errcode: Code): Reply => ({
  errcode,
  errmsg: TEXTS[String(errcode)] ?? text(record(data).errmsg),
  data,
});

/** Takes the code out of a result that names one. */
export function answerOf(result: unknown): Reply {
  const isRecord = typeof result === 'object' && result !== null && !Array.isArray(result);
  if (!isRecord || !Object.hasOwn(result, '_code')) return replyOf(result, 0);
  const { _code, ...data } = record(result);
  return replyOf(data, typeof _code === 'number' ? _code : String(_code));
}
