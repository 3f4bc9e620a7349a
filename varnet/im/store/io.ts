import { loginText } from '../../shared/page';

export { io } from '../../shared/page';

/** Whoever asks for the same while it is on its way gets the same answer, unless it is another user. */
export function sharedRequests<Answer>(ask: (id: string) => Promise<Answer>) {
  const pending = new Map<string, Promise<Answer>>();
  return (id: string): Promise<Answer> => {
    const key = `${loginText('uid')} ${id}`;
    const known = pending.get(key);
    if (known) return known;
    const answer = ask(id).finally(() => pending.delete(key));
    pending.set(key, answer);
    return answer;
  };
}
