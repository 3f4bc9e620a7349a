import { setTimeout as sleep } from 'node:timers/promises';
import { merge } from 'lodash-es';
import { vi } from 'vitest';
import { type FakePage, fakePage } from '../../shared/page/page.fake';
import { pageDatabase } from '../../shared/page-db';
import type { Rec } from '../../shared/values/read';

/** What an operation of the client library answers. */
export function answered(more: Rec = {}, err_code = '0') {
  const envelope = { err_code, err_msg: '' };
  return { ...envelope, res: envelope, ...more };
}

/** An entry of the server's list, as the client library hands it out. */
export const entry = (id: string, update_time: number, more: Rec = {}): Rec => ({
  conversation_id: id,
  conversation_type: '1',
  update_time: String(update_time),
  top_time: '0',
  unread_msg_num: '0',
  msg: [{ srv_msg_id: String(update_time), msg: { dt: [{ txt: { v: `last of ${id}` } }] } }],
  info: { name: `name of ${id}` },
  ...more,
});

export const NOW = 1_000_000;

/** No conversation has messages unless a test says so. */
const GoSyncMsg = async () => answered({ msg_list: [] });
const login = { isLoggedOn: true, whenLoggedOn: async () => {} };

/** The real store of a page whose other parts are fakes. Each call makes a new page's. */
export async function startStore({ io = {}, ...fake }: FakePage = {}) {
  const page = fakePage({
    login: { uid: '1', cid: '7' },
    serverTime: NOW,
    ...fake,
    mainInfo: { locaIdxDb: true, sesLimit: 0, ...fake.mainInfo },
    io: merge(
      {
        login: { ...login },
        single: { GoSyncMsg },
        group: { GoSyncMsg },
        application: { GoSyncMsg },
      },
      io,
    ),
  });
  globalThis.__zxImStore__ = undefined;
  vi.resetModules();
  const { store } = await import('.');
  const { action, state, computed } = store;
  return { ...page, action, state, computed };
}

/** Ids in the order of the list. */
export const idsOf = (list: readonly { id: string }[]): string =>
  list.map(({ id }) => id).join(' ');

const DELAYS = [
  'sesStoreSetDelay',
  'msgStoreSetDelay',
  'appStoreSetDelay',
  'giStoreSetDelay',
  'guStoreSetDelay',
];

/** How long the next stores wait before they write, in milliseconds. */
export const writeAfter = (delay: number): void =>
  void Object.assign(pageDatabase(), Object.fromEntries(DELAYS.map((name) => [name, delay])));

/** Longer than a file of tests takes: a store of an earlier test would write into a later one's disk. */
const NEVER = 3_600_000;

export async function emptyDisk(): Promise<void> {
  // The drafts of an earlier store are written now, and not into this disk.
  dispatchEvent(new Event('pagehide'));
  await sleep(1);
  localStorage.clear();
  sessionStorage.clear();
  writeAfter(NEVER);
  await pageDatabase().clearAnyStore();
}

/** Names of the pieces that lie on the disk for a store. */
export async function piecesOf(key: string): Promise<string[]> {
  const names: string[] = [];
  for await (const [name] of pageDatabase().getPieces(key)) names.push(name);
  return names;
}
