import { loginText } from '../page';
import { type FreshAnswers, freshAnswers } from './fresh-answers';

/**
 * Shares a request among all who ask for the same thing while it runs. After news of that thing, or
 * for another user, a new one is made.
 */
export function sharedRequests<Answer>(
  ask: (id: string) => Promise<Answer>,
  { since }: Pick<FreshAnswers, 'since'> = freshAnswers(),
  owner: () => unknown = () => loginText('uid'),
) {
  const pending = new Map<string, { answer: Promise<Answer>; isOld(): boolean }>();
  return (id: string): Promise<Answer> => {
    const key = `${owner()} ${id}`;
    const known = pending.get(key);
    if (known && !known.isOld()) return known.answer;
    const isOld = since(id);
    const answer = ask(id).finally(() => {
      if (pending.get(key)?.answer === answer) pending.delete(key);
    });
    pending.set(key, { answer, isOld });
    return answer;
  };
}
