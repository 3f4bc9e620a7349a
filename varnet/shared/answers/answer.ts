import ondrel from 'ondrel';
import { getText } from '../lang';
import { record, table, text } from '../values/read';

/** Stands for the code of an answer that has none: something went wrong, and nobody knows what. */
const UNKNOWN = -1;

/** The client library's own code for what made no sense. Asking the library would load all of it into the gallery. */
const NO_SENSE = 1e26;

/** The code of an answer, wherever it carries one: 0 after a success, below 0 without the server. */
export function codeOf(answer: unknown, none = UNKNOWN): number {
  const { err_code, res } = record(answer);
  return Number(text(err_code) || text(record(res).err_code) || none);
}

/** Nothing came from the server, whose codes are never negative, or nothing that made sense. */
export function isUnanswered(answer: unknown): boolean {
  const code = codeOf(answer);
  return code < 0 || code === NO_SENSE;
}

/** HTTP statuses of a server that took too long, had too many requests, or broke down over this one. */
const NOT_NOW = [408, 429, 500];

/** The server has said neither yes nor no: nothing came from it, or nothing about the request itself. */
export const isLost = (answer: unknown): boolean =>
  isUnanswered(answer) || NOT_NOW.includes(codeOf(answer));

/** What the client library says where the server has said nothing: it knows no other language. */
const LIBRARY_WORDS = table({
  代码错误: 'noSense',
  当前网络不可用: 'offline',
  服务器500错误: 'server',
  个人资料修改失败: 'profile',
  会话不存在: 'noChat',
  请求超时: 'timeout',
  请求中断: 'broken',
  群聊创建失败: 'group',
  设置失败: 'notSet',
  数据获取失败: 'noData',
  搜索失败: 'search',
  网络异常: 'network',
  未知错误: 'unknown',
  文件上传失败: 'upload',
  文件下载失败: 'download',
  主动中止: 'stopped',
  webSocke连接失败: 'noLink',
});

/** Why a request failed, in the words of who refused it. */
export function reasonOf(answer: unknown): string {
  const { err_msg, res } = record(answer);
  const reason = text(err_msg) || text(record(res).err_msg) || '';
  const key = LIBRARY_WORDS[reason];
  return key ? getText(`reasons.${key}`, reason) : reason;
}

/** Whether a result, or its `res`, carries the code. Codes are texts: the number 0 is no success. */
export function isResSuccess(result: unknown, code: string = ondrel.SUCCESS): boolean {
  const { err_code, res } = record(result);
  return err_code === code || record(res).err_code === code;
}
