import { inRange, toPath, toString as toText } from 'lodash-es';
import type { Rec, Result } from '../types';
import { isRecord } from '../util/is-record';
import { errMsg, type Message, type ScopeTable } from './err-msg';
import { isSuccess } from './is-success';

const hasEnvelope = (answer: Rec): answer is Result => isRecord(answer.res) || isRecord(answer.req);

// Only texts are codes: the number 0 must not turn into the success "0".
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Gives an answer its envelope, when it came without one. */
export function resMix(answer: Rec): Result {
  if (hasEnvelope(answer)) return answer;
  const { trans_id } = answer;
  const res = { err_code: textOf(answer.err_code), err_msg: textOf(answer.err_msg) };
  return { ...answer, res: typeof trans_id === 'string' ? { ...res, trans_id } : res };
}

/** Does an interval such as "[100,200)" hold the code? Other keys hold none. */
function holds(key: string, code: string): boolean {
  const [, open, inner, close] = /^([[(])([\d,-]+)([\])])$/.exec(key) ?? [];
  if (inner === undefined) return false;
  const [start = 0, end = 0] = inner.split(',').map(Number);
  // Codes are whole numbers, so a tenth moves a bound just past its own.
  return inRange(Number(code), start + (open === '(' ? 0.1 : 0), end + (close === ']' ? 0.1 : 0));
}

function findMessage(table: ScopeTable, code: string): Message {
  const key = Object.keys(table).find((codes) => codes === code || holds(codes, code)) ?? 'other';
  const message = table[key];
  return typeof message === 'object' ? '' : (message ?? '');
}

function findTable([scope = '', operation = '']: string[]): ScopeTable | undefined {
  const facade = errMsg[scope];
  const own = facade?.[operation];
  return typeof own === 'object' ? own : facade;
}

const codeOf = (envelope: unknown): string => (isRecord(envelope) ? toText(envelope.err_code) : '');

/**
 * For one operation of a facade, `errMsgTool('group.GoQuitGroup')`: puts the user's message into the
 * envelope of a failed result.
 */
export const errMsgTool =
  (path: string | readonly string[]) =>
  (answer: Rec): Result => {
    const result = resMix(answer);
    const table = isSuccess(result) ? undefined : findTable(toPath(path));
    if (!table) return result;
    const message = findMessage(table, codeOf(result.res) || codeOf(result.req));
    if (typeof message === 'boolean') return result;
    return { ...result, res: { ...result.res, err_msg: message } };
  };
