// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, test, vi } from 'vitest';
import { PageDatabase, pageDatabase } from '.';

// A new factory for each test starts without databases and without the spies that an earlier test
// put on `indexedDB.open`.
beforeEach(() => {
  globalThis.indexedDB = new IDBFactory();
});

test('a snapshot that meets a running write answers nothing, and its newest value is written next', async () => {
  const db = new PageDatabase();
  // Not awaited, so that the three calls below meet a write that still runs.
  const first = db.setAnyStore('sessions', 1);
  expect(await db.setAnyStore('messages', 'old')).toBeUndefined();
  expect(await db.setAnyStore('messages', 'new')).toBeUndefined();
  expect(await db.setAnyStore('users', 'all')).toBeUndefined();
  await first;
  // The calls for 'messages' and 'users' have settled long before their values are on the disk, so
  // only polling shows when they arrive. 'old' must not turn up: 'new' has taken its place.
  await expect
    .poll(() => db.getAll({ storeName: 'any_store' }))
    .toMatchObject({
      result: [
        { id: 'messages', data: 'new' },
        { id: 'sessions', data: 1 },
        { id: 'users', data: 'all' },
      ],
    });
});

test('deleting a snapshot also drops the value that waits', async () => {
  const db = new PageDatabase();
  const first = db.setAnyStore('sessions', 1);
  void db.setAnyStore('messages', 'late');
  await Promise.all([first, db.delAnyStore('messages')]);
  await db.setAnyStore('users', 1);
  expect(await db.getAnyStore('messages')).toMatchObject({ result: undefined });
});

test('a database of the first version keeps its draft files', async () => {
  await new Promise<void>((resolve) => {
    // With version 1 on the disk, `upgrade` gets 1 as `from`: it adds `any_store` and skips
    // `draft_files`, which exists already and would make a second `createObjectStore` throw.
    const request = indexedDB.open('Pellin_IM', 1);
    request.onupgradeneeded = () => {
      request.result
        .createObjectStore('draft_files', { keyPath: 'sid' })
        .put({ sid: '7', files: {} });
    };
    request.onsuccess = () => {
      // This connection has no `onversionchange` handler, so left open it would block the upgrade
      // to version 2.
      request.result.close();
      resolve();
    };
  });
  const db = new PageDatabase();
  await db.setAnyStore('sessions', 1);
  expect(await db.getAllDraftFiles()).toMatchObject({ result: [{ sid: '7', files: {} }] });
});

test('without a database every operation answers an error, and nothing throws', async () => {
  // Only a missing property makes `typeof indexedDB` 'undefined'. The next `beforeEach` puts a
  // factory back.
  Reflect.deleteProperty(globalThis, 'indexedDB');
  const db = new PageDatabase();
  const answers = await Promise.all([
    db.getAnyStore('a'),
    db.setAnyStore('a', 1),
    db.getAllDraftFiles(),
  ]);
  for (const answer of answers) {
    expect(answer).toEqual({ error: expect.stringMatching(/^\[OpenError\]/) });
  }
});

test('a database that never answers keeps nobody waiting for long', async () => {
  vi.useFakeTimers();
  // None of the handlers set on this empty object is ever called, so the promise in `open` never
  // settles.
  vi.spyOn(indexedDB, 'open').mockReturnValue({} as IDBOpenDBRequest);
  const db = new PageDatabase();
  const first = db.getAnyStore('a');
  await vi.advanceTimersByTimeAsync(5000);
  expect(await first).toEqual({ error: expect.stringContaining('does not answer') });
  const next = db.getAllDraftFiles();
  // The second request gets its error within 100 ms, and doesn't wait the 5000 ms of the first
  // again.
  await vi.advanceTimersByTimeAsync(100);
  expect(await next).toHaveProperty('error');
  vi.useRealTimers();
});

test('a database that could not be opened, or was closed, is opened for the next request', async () => {
  const open = vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    // The name counts as broken files, but no `dropPageDatabase` exists here, so `openDatabase`
    // answers after one attempt.
    throw new DOMException('Locked by the last client', 'UnknownError');
  });
  const db = new PageDatabase();
  expect(await db.setAnyStore('a', 1)).toHaveProperty('error');
  await db.setAnyStore('a', 2);
  // One attempt threw, one succeeded: the spy replaces a single call and then passes on to the
  // real `open`.
  expect(open).toHaveBeenCalledTimes(2);
  const opening = await db.openDb();
  if ('error' in opening) throw new Error(opening.error);
  opening.db.close();
  // Browsers send no close event for a `close()` that the page calls itself, so the handler is
  // called by hand.
  opening.db.onclose?.(new Event('close'));
  expect(await db.getAnyStore('a')).toMatchObject({ result: { data: 2 } });
  expect(open).toHaveBeenCalledTimes(3);
});

test('the desktop client drops files that stay broken, and begins anew', async () => {
  let isBroken = true;
  // Taken from the prototype, since `indexedDB.open` is about to be the spy, which would call
  // itself.
  const open = IDBFactory.prototype.open;
  vi.spyOn(indexedDB, 'open').mockImplementation((...given) => {
    if (isBroken) throw new DOMException('Internal error', 'UnknownError');
    return open.apply(indexedDB, given);
  });
  const dropPageDatabase = vi.fn(async () => {
    isBroken = false;
  });
  vi.stubGlobal('_zx_funs', { dropPageDatabase });
  const db = new PageDatabase();
  await db.setAnyStore('a', 1);
  expect(await db.getAnyStore('a')).toMatchObject({ result: { data: 1 } });
  // The first write made three attempts: two failed, 300 ms apart, then came the drop and an
  // `open` that worked. `isDropped` belongs to the module and stays true, so no other test in this
  // file can see a drop after this one.
  expect(dropPageDatabase).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});

test('bundles share one database', () => {
  expect(pageDatabase()).toBe(pageDatabase());
});
