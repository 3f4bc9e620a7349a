import type { Rec } from '../types';
import { codeError } from './decorator-tool';
import { tokenCodes } from './err-code';
import { isSuccess } from './is-success';

/**
 * What became of a request over the socket, for senders that may neither lose nor double it.
 *
 * - `done`: the server took it.
 * - `notSent`: it never reached the server ("-3"), or met a link that wasn't logged on. Send it after
 *   the next logon.
 * - `unknown`: it went out, and the link broke ("-6"), nothing came back in time ("-5"), or what came
 *   back says nothing. It may have been taken: ask again with the same id, after the next logon.
 * - `refused`: the server said no. The same request would meet the same no.
 *
 * `io.login.whenLoggedOn()` and the event `io.ToReLogon` tell of the next logon.
 */
export type Outcome = 'done' | 'notSent' | 'unknown' | 'refused';

const NOT_SENT = ['-3', ...tokenCodes];
const UNKNOWN = ['-1', '-5', '-6', '500', String(codeError().err_code)];

export function outcomeOf(answer: Rec): Outcome {
  const says = (code: string) => isSuccess(answer, code);
  if (says('0')) return 'done';
  if (NOT_SENT.some(says)) return 'notSent';
  return UNKNOWN.some(says) ? 'unknown' : 'refused';
}

/** The server has said yes or no. */
export const isAnswered = (answer: Rec): boolean => ['done', 'refused'].includes(outcomeOf(answer));
