// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import { pageDatabase } from '.';
import { Snapshot } from './snapshot';

type Letters = { text: string };

const DELAY = 20;
let held: Map<string, Letters>;

/** A store with one text for each piece. */
const build = (more: { always?: boolean } = {}) =>
  new Snapshot<Letters>({
    prefix: 'letters_',
    delay: DELAY,
    ...more,
    // Looks at the variable on each call, because `restore` and the tests put new maps into it.
    pieceOf: (name) => held.get(name),
    read: (data) => {
      // Throws if `data` is null, which is the other way for a piece to be damaged. The trimming
      // makes a piece that was read differ from its text on the disk, so a needless rewrite would
      // show.
      const { text } = data as Letters;
      return text === 'damaged' ? undefined : { text: text.trim() };
    },
    restore: (pieces) => {
      // What the store holds comes last and wins over the same name from the disk.
      held = new Map([...pieces, ...held]);
    },
    split: (former) => former as Record<string, Letters>,
  });

async function onDisk(): Promise<Record<string, unknown>> {
  const answer = await pageDatabase().getAll<{ id: string; data: unknown }>({
    storeName: 'any_store',
  });
  const entries = 'result' in answer ? answer.result : [];
  return Object.fromEntries(entries.map(({ id, data }) => [id, data]));
}

const put = (id: string, data: unknown) => pageDatabase().setAnyStore(id, data);
/**
 * 100 ms, longer than the delay of 20 ms and the longest wait of 4 × 20 = 80 ms, so a write that
 * is due has begun.
 */
const later = () => new Promise((resolve) => setTimeout(resolve, 5 * DELAY));

beforeEach(async () => {
  held = new Map();
  fakePage({ login: { uid: '1' }, mainInfo: { locaIdxDb: true } });
  // All tests share the one database of `pageDatabase()`, so their entries have to go.
  await pageDatabase().clearAnyStore();
});

afterEach(() => {
  clearPage();
  // A flag left at true would hold up the writes of later tests.
  delete window._msgInputCom;
  vi.restoreAllMocks();
});

test('what changed is written after the delay, what went is deleted, the rest is left alone', async () => {
  await put('letters_1/a', { text: 'old a ' });
  await put('letters_1/b', { text: 'old b ' });
  await put('letters_1/c', { text: 'old c ' });
  // Begins with 'letters_1' too; only the slash after the user's id tells the two users apart.
  await put('letters_12/a', { text: 'of another user' });
  const snapshot = build();
  await snapshot.restart();
  expect([...held.keys()]).toEqual(['a', 'b', 'c']);

  held.set('a', { text: 'new a' });
  held.delete('b');
  snapshot.changed('a');
  // The store has no 'b' now, so `pieceOf` answers undefined and the piece is deleted.
  snapshot.changed('b');
  await later();
  // 'old c ' still has its space at the end: written again, it would have lost it.
  expect(await onDisk()).toEqual({
    'letters_1/a': { text: 'new a' },
    'letters_1/c': { text: 'old c ' },
    'letters_12/a': { text: 'of another user' },
  });
});

test('a store that never rests is written all the same', async () => {
  const snapshot = build();
  await snapshot.restart();
  held.set('a', { text: 'a' });
  // A change every 5 ms restarts the delay of 20 ms each time; only `maxWait` lets the write
  // happen.
  const restless = setInterval(() => snapshot.changed('a'), DELAY / 4);
  await expect.poll(onDisk).toEqual({ 'letters_1/a': { text: 'a' } });
  clearInterval(restless);
});

test('the one value of an earlier version turns into pieces, of which newer ones win', async () => {
  // A key without a slash and a name holds the former value, which `split` takes apart.
  await put('letters_1', { a: { text: 'a' }, b: { text: 'b' } });
  await put('letters_1/b', { text: 'newer b' });
  await build().ready();
  expect(Object.fromEntries(held)).toEqual({ a: { text: 'a' }, b: { text: 'newer b' } });
  // The key 'letters_1' must be gone as well: it is replaced once all changed pieces are written.
  await expect
    .poll(onDisk)
    .toEqual({ 'letters_1/a': { text: 'a' }, 'letters_1/b': { text: 'newer b' } });
});

test('a damaged piece costs itself alone', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await put('letters_1/a', { text: 'damaged' });
  await put('letters_1/b', null);
  await put('letters_1/c', { text: 'c' });
  await build().ready();
  expect([...held]).toEqual([['c', { text: 'c' }]]);
  // Both damaged names are marked as changed, and since the store has nothing under them, they are
  // deleted.
  await expect.poll(onDisk).toEqual({ 'letters_1/c': { text: 'c' } });
});

test('who needs one piece waits for no other, and what changed since stays', async () => {
  const names = Array.from({ length: 50 }, (_, at) => `piece ${at}`);
  for (const name of names) await put(`letters_1/${name}`, { text: 'old' });
  const snapshot = build();
  // Not awaited, so that `readyOf` asks while the whole is still being read.
  const whole = snapshot.restart();
  await snapshot.readyOf('piece 49');
  expect([...held]).toEqual([['piece 49', { text: 'old' }]]);
  // The name is in `first` by now, so the end of the whole reading leaves it out and doesn't bring
  // the piece back.
  held.delete('piece 49');
  await whole;
  expect([...held.keys()].toSorted()).toEqual(names.slice(0, 49).toSorted());
});

test('while somebody types nothing is written, and nothing is lost', async () => {
  const snapshot = build();
  await snapshot.restart();
  const editor = { inputting: true };
  Object.assign(window, { _msgInputCom: editor });
  held.set('a', { text: 'a' });
  snapshot.changed('a');
  await later();
  expect(await onDisk()).toEqual({});
  editor.inputting = false;
  // The write that waits looks at the flag again after a second and goes on without another
  // change.
  await expect.poll(onDisk).toEqual({ 'letters_1/a': { text: 'a' } });
});

test('the data of one user is never written for the next', async () => {
  const snapshot = build();
  await snapshot.restart();
  held.set('a', { text: 'secret' });
  snapshot.changed('a');
  // The login changes without a `restart`: the reading still belongs to user 1, so there is no
  // owner and nothing may be written.
  fakePage({ login: { uid: '2' }, mainInfo: { locaIdxDb: true } });
  expect(await snapshot.writeNow('a')).toBe(false);
  await later();
  expect(await onDisk()).toEqual({});

  held.clear();
  await snapshot.restart();
  held.set('b', { text: 'b' });
  expect(await snapshot.writeNow('b')).toBe(true);
  expect(await onDisk()).toEqual({ 'letters_2/b': { text: 'b' } });
});

test('after a deletion from outside, the next change writes all that the store still holds', async () => {
  const snapshot = build();
  await snapshot.restart();
  held.set('a', { text: 'a' }).set('b', { text: 'b' });
  await snapshot.writeNow('a');
  snapshot.changed('b');
  // The snapshot hears of this deletion: it cancels the write planned for 'b' and marks 'a', which
  // was on the disk, as changed.
  await pageDatabase().delAnyStore('letters_1');
  await later();
  expect(await onDisk()).toEqual({});
  // Changing 'b' alone brings back 'a' too.
  snapshot.changed('b');
  await expect
    .poll(async () => Object.keys(await onDisk()))
    .toEqual(['letters_1/a', 'letters_1/b']);
});

test('without offline data only what is always kept is read and written', async () => {
  fakePage({ login: { uid: '1' }, mainInfo: { locaIdxDb: false } });
  await put('letters_1/a', { text: 'a' });
  const cache = build();
  await cache.restart();
  expect(held.size).toBe(0);
  held.set('b', { text: 'b' });
  // False, since without the preference or `always` there is no owner to write for.
  expect(await cache.writeNow('b')).toBe(false);

  const kept = build({ always: true });
  await kept.restart();
  // 'a' comes from the disk, 'b' was still in the store.
  expect([...held.keys()]).toEqual(['a', 'b']);
  expect(await kept.writeNow('b')).toBe(true);
});

test('a full disk costs the cache only, and the next change tries again', async () => {
  const snapshot = build();
  await snapshot.restart();
  held.set('a', { text: 'a' }).set('b', { text: 'b' });
  const { put } = IDBObjectStore.prototype;
  // A plain function, since it needs the object store as `this`.
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    ...given
  ) {
    const request = put.apply(this, given);
    // The disk refuses only after everything was written.
    request.addEventListener('success', () => this.transaction.abort());
    return request;
  });
  expect(await snapshot.writeNow('a')).toBe(false);
  full.mockRestore();
  // The failed write put 'a' back on the list, so this change of 'b' writes both.
  snapshot.changed('b');
  await expect
    .poll(async () => Object.keys(await onDisk()))
    .toEqual(['letters_1/a', 'letters_1/b']);
});
