// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { MessageBody } from '../../../shared/types';
import { encodeBase64 } from '../../../shared/values/base64';
import { type Rec, record } from '../../../shared/values/read';
import { answered, startStore } from '../store.fake';

/**
 * Hoisted, because `vi.mock` is moved above the imports and its factory needs these functions by
 * then.
 */
const toasts = vi.hoisted(() => ({ success: vi.fn(), error: vi.fn() }));
vi.mock('../../../shared/widgets/toast', () => ({ toast: toasts }));

// The toasts are shared by all tests, so their calls are cleared, and the real clock comes back
// even if a test with fake timers fails.
afterEach(() => {
  clearPage();
  vi.useRealTimers();
  vi.clearAllMocks();
});

type Ask = (request?: object) => Promise<Rec>;

/**
 * As the server keeps it: JSON in Base64. The sender's name and the text in it give the line
 * '李四：好' that is expected further down.
 */
const msg_content = encodeBase64('{"dt":[{"txt":{"v":"好"}}],"r":{"type":1},"u":{"n":"李四"}}');
const favourite = (collect_id: string): Rec => ({
  collect_id,
  object_id: '20',
  object_type: '2',
  tm_update: '5',
  msgs: [{ sender_uid: '5', msg_type: '1', msg_time: '4', msg_content }],
});
/** Longer than a number can hold. */
const FIRST = 9_007_199_254_740_993n;
/**
 * Ids go down from `FIRST` and are counted as bigints: as a number, 9007199254740993 would become
 * 9007199254740992, the same as the id after it.
 */
const page = (from: number, count: number): Rec[] =>
  Array.from({ length: count }, (_, at) => favourite(String(FIRST - BigInt(from + at))));

/**
 * Answers with the very id that was asked for, so it serves every favourite.
 */
const getMessages: Ask = async (request) =>
  answered({ datas: favourite(String(record(request).collect_id)) });

/**
 * A test's own answers replace the default one. The group gets its name here, because the
 * favourites come from '20' and are expected to show it.
 */
async function start(answers: Record<string, Ask>) {
  const collection: Record<string, Ask> = { GoGetCollectionMsgList: getMessages, ...answers };
  const store = await startStore({ io: { collection } });
  store.action.group.setGroupInfo('20', { name: '桌面端' });
  return { ...store.action.collection, state: store.state.collection };
}

/**
 * Carries `at` and `tip`, and has its keys in another order than the saved text, so that the
 * comparison shows what is left out and how the rest is arranged.
 */
const message = (time: number, more: Rec = {}) => {
  const msg: MessageBody = {
    at: [{ uid: '1' }],
    u: { uid: '5', cid: '7' },
    r: { type: '1', ts: time },
    dt: [{ txt: { v: '好', tip: 'x' } }],
  };
  return { serverId: `s${time}`, clientId: `c${time}`, fromId: '5', time, type: '1', msg, ...more };
};

test('messages are saved newest first, as they are read again later', async () => {
  const GoAddCollection = vi.fn<Ask>(async () => answered());
  const { addCollection } = await start({ GoAddCollection });
  const sessionData = { id: '20', type: '2' };
  expect(
    await addCollection({ sessionData, msgsData: [100, 300, 200].map((at) => message(at)) }),
  ).toBe(true);
  const [request] = GoAddCollection.mock.lastCall ?? [];
  const { msgs, ...source } = request as Rec & { msgs: Rec[] };
  expect(source).toEqual({ object_id: '20', object_type: '2' });
  expect(msgs.map(({ msg_time }) => msg_time)).toEqual([300, 200, 100]);
  const json = Buffer.from(String(msgs[0]?.msg_content), 'base64').toString();
  // Compared as text and not as an object, so the order of the keys counts as well.
  expect(json).toBe(
    '{"dt":[{"txt":{"v":"好"}}],"r":{"type":"1","ts":300},"u":{"uid":"5","cid":"7"}}',
  );
});

// Each row breaks one rule: a conversation without a type, one message of two that is still
// uploading, and no messages at all.
test.each([
  ['DataErr', { sessionData: { id: '20', type: '' }, msgsData: [message(1)] }],
  [
    'MsgErr',
    {
      sessionData: { id: '20', type: '2' },
      msgsData: [message(1), message(2, { uploadLoading: true })],
    },
  ],
  ['MsgsErr', { sessionData: { id: '20', type: '2' }, msgsData: [] }],
])('"%s": all is saved or nothing', async (tag, request) => {
  const GoAddCollection = vi.fn<Ask>(async () => answered());
  const { addCollection } = await start({ GoAddCollection });
  expect(await addCollection(request)).toBeUndefined();
  // In the second row this also shows that the finished message isn't saved without the other.
  expect(GoAddCollection).not.toHaveBeenCalled();
  expect(toasts.error.mock.lastCall?.[0].content).toMatch(`[${tag}] `);
});

test('the list grows page by page, and what is deleted makes room for the next', async () => {
  // The second page begins with the last id of the first, so 15 and 3 make 17 different entries.
  // With 3 of 15 it is also short, which ends the list.
  const pages = [page(0, 15), page(14, 3)];
  const GoGetCollectionList = vi.fn<Ask>(async () => answered({ datas: pages.shift() }));
  const GoRemoveCollection = vi.fn<Ask>(async () => answered());
  const { state, ...actions } = await start({ GoGetCollectionList, GoRemoveCollection });
  actions.showCollection(true);
  await vi.waitFor(() => expect(state.status).toBe('loaded'));
  expect(state.list[0]).toMatchObject({ name: '桌面端', msgs: [{ msgTxt: '李四：好' }] });
  expect(state.currId).toBe(String(FIRST));
  await actions.getCollectionList();
  expect(GoGetCollectionList).toHaveBeenLastCalledWith({
    last_id: String(FIRST - 14n),
    page_size: 15,
  });
  // One came twice.
  expect([state.list.length, state.status]).toEqual([17, 'finish']);

  await actions.removeCollection(String(FIRST));
  expect(GoRemoveCollection).toHaveBeenLastCalledWith({ collect_id: String(FIRST) });
  // The current one was removed from the top, so the next, `FIRST` - 1, takes its place.
  expect([state.list.length, state.currId]).toEqual([16, String(FIRST - 1n)]);
  const last = String(FIRST - 16n);
  actions.switchCollection(last);
  await actions.removeCollection(last);
  // Behind the last there is none to move on to, so the one before it becomes current.
  expect(state.currId).toBe(String(FIRST - 15n));
  for (const { collect_id } of state.list) await actions.removeCollection(collect_id);
  expect([state.currId, state.status]).toEqual(['', 'empty']);
});

test('only the last of a burst of searches is asked, and no older answer gets into its list', async () => {
  vi.useFakeTimers();
  // Holds the `resolve` of the pending list request, so the test itself decides when that answer
  // arrives.
  let answerLate = (_answer: Rec): void => {};
  const askSlowly: Ask = () => new Promise((resolve) => (answerLate = resolve));
  const GoSearchCollectionList = vi.fn<Ask>(async () =>
    answered({ datas: { hits: [favourite('3')] } }),
  );
  const { state, ...actions } = await start({
    GoGetCollectionList: askSlowly,
    GoSearchCollectionList,
  });
  actions.showCollection(true);
  for (const keyword of ['a', 'ab', 'abc']) actions.search(keyword, '13');
  // The state follows the typing at once, before the clock has moved and any search could be sent.
  expect([state.keyword, state.status]).toEqual(['abc', 'loading']);
  await vi.advanceTimersByTimeAsync(500);
  // The first list arrives only now, after the search has been answered. Its 15 entries must not
  // replace the one that was found.
  answerLate(answered({ datas: page(0, 15) }));
  await vi.advanceTimersByTimeAsync(0);
  // One call for three keywords: 'a' and 'ab' were overtaken before the delay was over.
  expect(GoSearchCollectionList.mock.calls).toEqual([
    [{ from: 0, size: 15, msg_type: '13', keyword: 'abc' }],
  ]);
  expect(state.list.map(({ collect_id }) => collect_id)).toEqual(['3']);
});
