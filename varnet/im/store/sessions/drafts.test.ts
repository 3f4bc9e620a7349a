// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { pageDatabase } from '../../../shared/page-db';
import { emptyDisk, NOW, piecesOf, startStore } from '../store.fake';
import type { Draft } from './drafts';

beforeEach(async () => {
  await emptyDisk();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  clearPage();
});

const start = async (uid = '1', serverTime = NOW) => {
  globalThis._draftImgsCache = undefined;
  globalThis._loaclImgsCahe = undefined;
  const { action, state } = await startStore({ login: { uid }, serverTime });
  return { ...action.session, state: state.session };
};

const text = (txt: string): Draft => ({ txt, msgs: [{ key: 'txt', val: txt }] });

test('only what the text says counts as new; an empty draft is none', async () => {
  const { updateDrafts, state } = await start();
  updateDrafts('4', text('a'));
  Object.assign(globalThis.__mainIo__ ?? {}, { server_time: NOW + 9 });
  updateDrafts('4', { ...text('a'), quote: { serverId: '8' } });
  expect(state.drafts.get('4')).toMatchObject({ ts: NOW, quote: { serverId: '8' } });
  updateDrafts('4', text('ab'));
  expect(state.drafts.get('4')?.ts).toBe(NOW + 9);
  // What waits for the end of an edit is a draft too.
  updateDrafts('4', { txt: '', msgs: [], aside: text('waits') });
  expect(state.drafts.get('4')).toMatchObject({ aside: text('waits') });
  updateDrafts('4', { txt: 'ab', msgs: [] });
  expect(state.drafts.size).toBe(0);
});

test('drafts outlive the page, and belong to who wrote them', async () => {
  const first = await start('1');
  first.updateDrafts('4', text('of user 1'));
  // The window closes before the write is due.
  window.dispatchEvent(new Event('pagehide'));

  const second = await start('2');
  expect(second.state.drafts.size).toBe(0);
  second.updateDrafts('4', text('of user 2'));
  vi.advanceTimersByTime(500);

  expect((await start('1')).getDraftBySid('4')).toMatchObject(text('of user 1'));
  expect((await start('2')).getDraftBySid('4')).toMatchObject(text('of user 2'));
});

test('of a damaged draft the text is left', async () => {
  const { updateDrafts } = await start();
  updateDrafts('4', text('words'));
  vi.advanceTimersByTime(500);
  const [key = '', stored = ''] =
    Object.entries(localStorage).find(([, value]) => value.includes('words')) ?? [];
  const damaged = { txt: 'words', msgs: [{ key: 'txt', val: {} }], quote: 7, at: 'x' };
  localStorage.setItem(key, JSON.stringify({ ...JSON.parse(stored), 4: damaged, 5: { txt: [] } }));
  const { readDraft, state } = await start();
  expect(await readDraft('4')).toMatchObject({ ...text('words'), quote: null, at: [] });
  expect(state.drafts.size).toBe(1);
});

test('a crash costs no draft, and brings none back that was sent', async () => {
  const { updateDrafts } = await start();
  updateDrafts('4', text('sent'));
  updateDrafts('5', text('first'));
  vi.advanceTimersByTime(100);
  // The browser takes the last minute of it along.
  const stored = Object.entries({ ...localStorage });
  vi.advanceTimersByTime(100);
  updateDrafts('4', null);
  updateDrafts('5', text('last words'));
  await vi.advanceTimersByTimeAsync(100);
  await expect.poll(() => piecesOf('drafts_data_1')).toEqual(['all']);
  localStorage.clear();
  for (const [key, value] of stored) localStorage.setItem(key, value);

  const { readDraft } = await start();
  expect(await readDraft('5')).toMatchObject(text('last words'));
  expect(await readDraft('4')).toMatchObject({ txt: '', msgs: [] });
});

test('a picture comes back with its draft after a new start; without its file it is a text', async () => {
  const first = await start();
  await first.setCurrent('4');
  const file = new Blob(['picture']);
  const draft = { txt: '', msgs: [{ key: 'img', file }] };
  first.setCurrDraft(draft);
  expect(first.getDraftBySid('4').msgs).toEqual([{ key: 'img', file }]);
  // The user closes the window at once.
  await vi.advanceTimersByTimeAsync(50);

  const second = await start();
  await second.setCurrent('4');
  const { msgs } = await second.getCurrDraft();
  expect(msgs).toMatchObject([{ key: 'img', file: expect.anything() }]);

  // Taken out, it can be put back for a while, but leaves the disk.
  const id = second.getDraftFidByFile(msgs[0]?.file ?? new Blob());
  second.setCurrDraft(null);
  await vi.advanceTimersByTimeAsync(2000);
  expect(await pageDatabase().getAllDraftFiles()).toMatchObject({ result: [] });
  expect(second.getFileByDraftfId(id)).toBeDefined();

  // The disk has lost the picture.
  second.setCurrDraft(draft);
  await vi.advanceTimersByTimeAsync(500);
  await pageDatabase().delDraftFiles('1/4');
  const third = await start();
  expect(third.getDraftBySid('4').msgs).toEqual([{ key: 'txt', val: '[图片]' }]);
});
