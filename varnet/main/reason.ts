import { codeError } from 'relvo';
import { type Rec, record, text } from '../shared/read';

/** Why a request failed, in the server's words. */
export const reasonOf = ({ err_msg, res }: Rec): string =>
  text(err_msg) || text(record(res).err_msg) || '';

export const codeOf = ({ err_code, res }: Rec): number =>
  Number(err_code ?? record(res).err_code ?? -1);

const SENSELESS = codeOf(codeError());

/** Nothing came from the server, whose codes are never negative, or nothing that made sense. */
export function isUnanswered(answer: Rec): boolean {
  const code = codeOf(answer);
  return code < 0 || code === SENSELESS;
}
