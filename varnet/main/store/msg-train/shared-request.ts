import type { FreshAnswers } from '../../../shared/answers/fresh-answers';
import { sharedRequests } from '../../../shared/answers/shared-requests';

/** One request for all who ask while it is on its way, as long as they ask for the same user and nothing is new. */
export function sharedRequest<Answer>(
  loginInfo: ReadonlyMap<string, unknown>,
  ask: () => Promise<Answer>,
  news?: FreshAnswers,
): () => Promise<Answer> {
  const shared = sharedRequests(ask, news, () => loginInfo.get('uid'));
  return () => shared('');
}
