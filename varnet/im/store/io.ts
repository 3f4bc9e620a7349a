import { loginText, mainIo } from '../../shared/page';

/** The client of the messaging server. The page makes it before any store. */
export function io(): NonNullable<ReturnType<typeof mainIo>> {
  const client = mainIo();
  if (!client) throw new Error('The page has no client of the messaging server');
  return client;
}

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
