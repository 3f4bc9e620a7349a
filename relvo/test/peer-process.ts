/*
 * Runs one instance of the client library and serves it over the channel to the parent process.
 * Orders arrive as messages, and their results leave through the same function as the pushes of
 * every `NoticeOn` member, so the parent tells the two apart by their fields.
 */
import { get } from 'lodash-es';
import { init } from '../src/js/entry';
import { NoticeOn } from '../src/js/web/data-handle/notice';
import { logIn } from './client';

export type Order = { id: number; path: string; args: unknown[] };
export type Report = { id: number; result: unknown } | { event: string; push: unknown };

const io = init();
const report = (message: Report) => process.send?.(message);

for (const [facade, members] of Object.entries(io)) {
  for (const [name, member] of Object.entries(members ?? {})) {
    if (!(member instanceof NoticeOn)) continue;
    member.on((push) => report({ event: `${facade}.${name}`, push }));
  }
}

process.on('message', async ({ id, path, args }: Order) => {
  if (path === 'logIn')
    return report({ id, result: await logIn(io, ...(args as [string, string])) });
  // The path is looked up from the library's root, so `single.GoMsg` gives `io.single.GoMsg`. It
  // is then called without its facade as `this`.
  const operation: unknown = get(io, path);
  if (typeof operation !== 'function') throw new Error(`no operation ${path}`);
  report({ id, result: await operation(...args) });
});
