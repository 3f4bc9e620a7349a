import type { Latest } from '../../../shared/answers/latest';

/**
 * Does the jobs of each name one after the other, in the order in which they came. Nobody waits for those of an
 * earlier login, which may never end.
 */
export function inTurns(users: Latest) {
  const newest = new Map<string, Promise<unknown>>();
  let counts = users.join();

  return <Answer>(name: string, job: () => Promise<Answer>): Promise<Answer> => {
    if (!counts()) newest.clear();
    counts = users.join();
    const before = newest.get(name);
    const turn = before ? before.then(job) : job();
    // A failing job is its caller's business, and mustn't hold up the next one.
    const end = turn
      .catch(() => undefined)
      .then(() => {
        if (newest.get(name) === end) newest.delete(name);
      });
    newest.set(name, end);
    return turn;
  };
}
