import { codeError } from 'relvo';
import { codeOf } from '../shared/answers/answer';

export { codeOf, reasonOf } from '../shared/answers/answer';

const SENSELESS = codeOf(codeError());

/** Nothing came from the server, whose codes are never negative, or nothing that made sense. */
export function isUnanswered(answer: unknown): boolean {
  const code = codeOf(answer);
  return code < 0 || code === SENSELESS;
}
