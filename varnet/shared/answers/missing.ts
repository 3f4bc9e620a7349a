import { loginText } from '../page';
import { overdue } from './overdue';

/**
 * For look-ups by id, of which the server has left some without an answer. One request asks for all of them, when it is
 * their turn among what is `overdue`.
 *
 *   const people = missing('people', async (uids) => stillUnknownAfter(await read(uids)));
 *   people.add(uid);  // the server has said nothing of him
 *   people.see(uid);  // somebody looks at him
 *   people.drop(uid); // he is known
 *
 * `ask` answers the ids that are still open.
 */
export function missing(name: string, ask: (ids: string[]) => Promise<readonly string[]>) {
  const ids = new Set<string>();
  let user = '';

  async function again(): Promise<boolean> {
    const asked = [...ids];
    const left = new Set(await ask(asked));
    for (const id of asked) if (!left.has(id)) ids.delete(id);
    return left.size === 0;
  }

  return {
    add(...added: readonly string[]): void {
      if (added.length === 0) return;
      if (user !== loginText('uid')) ids.clear();
      user = loginText('uid');
      for (const id of added) ids.add(id);
      overdue.add(name, again);
    },

    has: (id: string): boolean => ids.has(id),

    see(id: string): void {
      if (ids.has(id)) overdue.first(name);
    },

    drop(id: string): void {
      if (ids.delete(id) && ids.size === 0) overdue.drop(name);
    },
  };
}
