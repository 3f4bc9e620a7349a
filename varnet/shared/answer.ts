import ondrel from 'ondrel';
import { record, text } from './read';

/** Stands for the code of an answer that has none: something went wrong, and nobody knows what. */
const UNKNOWN = -1;

/** The code of an answer, wherever it carries one: 0 after a success, below 0 without the server. */
export function codeOf(answer: unknown, none = UNKNOWN): number {
  const { err_code, res } = record(answer);
  return Number(text(err_code) || text(record(res).err_code) || none);
}

/** Why a request failed, in the words of who refused it. */
export function reasonOf(answer: unknown): string {
  const { err_msg, res } = record(answer);
  return text(err_msg) || text(record(res).err_msg) || '';
}

/** Whether a result, or its `res`, carries the code. Codes are texts: the number 0 is no success. */
export function isResSuccess(result: unknown, code: string = ondrel.SUCCESS): boolean {
  const { err_code, res } = record(result);
  return err_code === code || record(res).err_code === code;
}
