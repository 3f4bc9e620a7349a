// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { range } from 'lodash-es';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { choosePlace } from '../../../shared/answers/here';
import { clearPage, type FakePage } from '../../../shared/page/page.fake';
import { pageDatabase } from '../../../shared/page-db';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, idsOf, piecesOf, startStore, writeAfter } from '../store.fake';
import { messagesOf } from './received';

/**
 * Above 2^53 a number can no longer tell neighbouring ids apart, so the ids are counted as BigInt
 * and handed on as strings.
 */
const BIG = 7_000_000_000_000_000_000n;
const idAt = (place: number): string => String(BIG + BigInt(place));

/**
 * A message as the server sends it, from "5" to "1". Its text is its place, so a test can see
 * which message it has before it. The empty `rf` is there for the restart test, which expects it
 * to be gone from a stored message.
 */
const message = (place: number, more: Rec = {}): Rec => ({
  srv_msg_id: idAt(place),
  msg_order: String(place),
  msg_time: String(1000 + place),
  from_uid: '5',
  group_id: '0',
  to_uid: '1',
  msg: { r: { type: '1' }, u: { uid: '5' }, dt: [{ txt: { v: String(place) } }], rf: {} },
  ...more,
});

const pull = vi.fn<(range: Rec) => Promise<Rec>>();
/**
 * Both ends are included: `messages(1, 3)` answers with 1, 2 and 3.
 */
const messages = (from: number, to: number) =>
  answered({ msg_list: range(from, to + 1).map((place) => message(place)) });

async function start(page: FakePage = {}) {
  const methods = { GoSyncMsg: pull, GoGetInfo: async () => answered({ datas: { id: '5' } }) };
  const sessionList = { GoUpdateSession: async () => answered() };
  const io = { single: methods, group: methods, application: methods, sessionList } as object;
  // What a test gives as `io` replaces whole groups of methods: with a `single` of its own, `pull`
  // no longer answers for `single`.
  const { action, state } = await startStore({ ...page, io: { ...io, ...page.io } });
  await action.message.idxDbReady();
  const shown = (id = '5') => idsOf(state.message.messageList.get(id) ?? []);
  return { ...action.message, session: action.session, state, shown };
}
const ids = (from: number, to: number): string =>
  range(from, to + 1)
    .map(idAt)
    .join(' ');

beforeEach(async () => {
  await emptyDisk();
  // The reset also drops answers that an earlier test queued and never used. A pull that a test
  // does not prepare then finds an empty page.
  pull.mockReset().mockResolvedValue(answered({ msg_list: [] }));
});
afterEach(() => {
  vi.useRealTimers();
  clearPage();
});

describe('pulls', () => {
  const PREV = 'getHistoryMsgsPrevPage';
  const NEXT = 'getHistoryMsgsNextPage';

  // The columns are the method, the type of conversation, the expected bounds and the direction.
  // For type 2 the message is the start both ways and `sync_type` alone tells the direction. Type
  // 3 reads back from the id after the message, 7 + 1 = 8.
  test.each([
    [PREV, '1', '0', idAt(7), 2],
    [PREV, '2', idAt(7), '0', 2],
    [PREV, '3', '0', idAt(8), 2],
    [NEXT, '1', idAt(7), '-1', 1],
    [NEXT, '2', idAt(7), '0', 1],
    [NEXT, '3', idAt(7), '-1', 1],
  ] as const)(
    '%s in a conversation of type %s asks from %s to %s',
    async (name, type, first, last, sync_type) => {
      const store = await start();
      await store[name]({ msgId: idAt(7), sesId: '5', sesType: type });
      const { srv_msg_id_start, srv_msg_id_end, ...rest } = pull.mock.lastCall?.[0] ?? {};
      // Compared as strings, so that it does not matter in which type the bounds are sent.
      expect([String(srv_msg_id_start), String(srv_msg_id_end)]).toEqual([first, last]);
      expect(rest).toMatchObject({ sync_type, limit: 20 });
    },
  );

  test('the first page is shared by all who ask for it, but for one who comes back after a break', async () => {
    const store = await start();
    const page = { id: '5', type: '1' };
    await Promise.all([store.getFirstPageMsgs(page), store.getFirstPageMsgs(page)]);
    expect(pull).toHaveBeenCalledTimes(1);
    const late = store.getFirstPageMsgs(page);
    await Promise.all([late, store.getFirstPageMsgs({ ...page, byReconnect: true })]);
    // The first pull was over when `late` asked, which makes the second call. The one with
    // `byReconnect` does not join it, though it is still on its way, and makes the third.
    expect(pull).toHaveBeenCalledTimes(3);
  });

  test('a message keeps what this client found out about it, and nothing else', async () => {
    const store = await start();
    pull.mockResolvedValue(messages(1, 1));
    await store.getFirstPageMsgs({ id: '5', type: '1' });
    const known = { isReadByUI: true, readUids: ['5'], url: 'u', audio2txt: { text: 'x' } };
    store.mergeMsgInfo(idAt(1), known);
    // The pull still answers with message 1, so its record is made again from the server's data,
    // and what the client knew has to be carried over.
    await store.getFirstPageMsgs({ id: '5', type: '1' });
    const { audio2txt, ...kept } = known;
    const record = store.state.message.messageInfo.get(idAt(1));
    expect(record).toMatchObject(kept);
    expect(record).not.toHaveProperty('audio2txt');
  });

  test('what notices say while a page is on its way is newer than the page', async () => {
    const store = await start();
    pull.mockResolvedValueOnce(messages(1, 1));
    await store.getFirstPageMsgs({ id: '5', type: '1' });
    const recalled = { r: { type: '11' }, u: { uid: '5' }, dt: [{ tips: {} }] };
    pull.mockImplementationOnce(async () => {
      // This runs after the question has left and before the answer is there. Message 1 is already
      // in the store, but 2 is not, so the notice about it has to be remembered until the page
      // brings the message.
      for (const place of [1, 2]) store.noteChange(idAt(place), recalled);
      store.mergeMsgInfo(idAt(1), { readNumber: '2' });
      // The page still counts one reader, while the notice has already told of two; the count of
      // the notice has to stay.
      return answered({ msg_list: [message(1, { msg_read_user_num: '1' }), message(2)] });
    });
    await store.getFirstPageMsgs({ id: '5', type: '1' });
    const known = (place: number) => store.state.message.messageInfo.get(idAt(place));
    expect(known(1)).toMatchObject({ type: '11', msg: recalled, readNumber: '2' });
    expect(known(2)).toMatchObject({ type: '11', msg: recalled });
  });

  test('the own message takes the place of its echo, in the same row', async () => {
    const store = await start();
    pull.mockResolvedValueOnce(messages(1, 3));
    await store.getFirstPageMsgs({ id: '5', type: '1' });
    store.messageUpdate('c4', { msg: {}, type: '1', sendLoading: true });
    // The echo has the client's id in place of a server id. It stands last even with "1" as its
    // time.
    store.messageListUpdate('5', { id: 'c4', clientId: 'c4', time: '1' });
    expect(store.shown()).toBe(`${ids(1, 3)} c4`);
    const own = message(4, { from_uid: '1', cli_msg_id: 'c4' });
    // The same client id from another sender must not be taken for the answer to the own message.
    const stranger = message(5, { cli_msg_id: 'c4' });
    pull.mockResolvedValueOnce(answered({ msg_list: [own, stranger] }));
    await store.getFirstPageMsgs({ id: '5', type: '1' });
    expect(store.shown()).toBe(ids(1, 5));
    // The entry has the server's id now but keeps `clientId`, by which it is still the same row.
    // The record under the old id has to go, or it would stay behind without a line.
    expect(store.state.message.messageList.get('5')?.[3]?.clientId).toBe('c4');
    expect(store.state.message.messageInfo.has('c4')).toBe(false);
  });
});

test('somebody reads back to the beginning and comes down again', async () => {
  const store = await start();
  store.session.update({
    key: '5',
    value: { id: '5', type: '1', updateTime: '1', flags: undefined },
  });
  // Answers like a server that has the messages 1 to 70. Both bounds are included, and a last id
  // of 0 or less means no upper end. Reading back gives the newest 20 of the range, reading on the
  // oldest 20.
  pull.mockImplementation(async ({ srv_msg_id_start, srv_msg_id_end, sync_type }) => {
    const all = range(1, 71).map((place) => message(place));
    const [first, last] = [srv_msg_id_start, srv_msg_id_end].map((id) => BigInt(String(id)));
    const found = all.filter(({ srv_msg_id }) => {
      const id = BigInt(String(srv_msg_id));
      return id >= (first ?? 0n) && ((last ?? 0n) <= 0n || id <= (last ?? 0n));
    });
    return answered({ msg_list: sync_type === 2 ? found.slice(-20) : found.slice(0, 20) });
  });
  await store.session.setCurrent('5');
  await vi.waitFor(() => expect(store.shown()).toBe(ids(51, 70)));
  const { message: state } = store.state;
  const place = (msgId: string) => ({ msgId, sesId: '5', sesType: '1' });

  await store.getHistoryMsgsFirstPage(place(idAt(20)));
  // Reading back from 20 gives 1 to 20 and reading on gives 20 to 39; message 20 is in both and
  // counts once. The window starts at 51, so a gap remains and `isHisListMod` is true.
  expect(idsOf(state.historyMsgsList)).toBe(ids(1, 39));
  expect(state.isHisListMod).toBe(true);
  await store.getHistoryMsgsNextPage(place(idAt(39)));
  expect(state.isHisListMod).toBe(false);
  // The page is 39 to 58. Message 39 is known and 51 to 58 are in the window, so 40 to 50 join. As
  // 58 is shown there, the history now reaches the window.
  expect(idsOf(state.historyMsgsList)).toBe(ids(1, 50));

  // These messages move the oldest lines of the window up into the history.
  for (const at of range(71, 95)) {
    store.receive({ sessionId: '5', messages: messagesOf(messages(at, at)), follows: true });
  }
  const all = [...state.historyMsgsList, ...(state.messageList.get('5') ?? [])];
  // The history and the window together have neither a gap nor a double, wherever the border
  // between them has moved.
  expect(idsOf(all)).toBe(ids(1, 94));
  // A line that moves from the window to the history must not lose its record on the way.
  expect(all.every(({ id }) => state.messageInfo.has(id))).toBe(true);

  await store.session.setCurrent('-1');
  // Leaving the conversation ends its history, and the records that only the history showed go
  // with it.
  expect(state.messageInfo.size).toBe(state.messageList.get('5')?.length);
  store.session.forgetReports(); // Other tests must not get this test's reports of what was read.
});

test.each([
  ['an older page', 'getHistoryMsgsPrevPage'],
  ['the page around a message', 'getHistoryMsgsFirstPage'],
] as const)('%s that comes late throws nobody back', async (_, ask) => {
  const store = await start();
  store.session.update({ key: '5', value: { id: '5', type: '1' } });
  pull.mockResolvedValueOnce(messages(51, 70));
  await store.session.setCurrent('5');
  await vi.waitFor(() => expect(store.shown()).toBe(ids(51, 70)));
  let answer = (_page: Rec) => {};
  // The executor runs at once, so `answer` is the resolver by the time the page is asked for, and
  // the test decides when the page arrives.
  pull.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const page = store[ask]({ msgId: idAt(51), sesId: '5', sesType: '1' });
  // The user goes elsewhere after the question has left and before its answer comes.
  choosePlace();
  answer(messages(1, 20));
  await page;
  const { historyMsgsList, isHisListMod, messageInfo } = store.state.message;
  // The 20 records are those of the window, 51 to 70: the late page has left neither lines nor
  // records behind.
  expect([historyMsgsList, isHisListMod, messageInfo.size]).toEqual([[], false, 20]);
});

test('a page that the server refuses is none, and leaves the reader where he is', async () => {
  const store = await start();
  store.session.update({ key: '5', value: { id: '5', type: '1' } });
  pull.mockResolvedValueOnce(messages(51, 70));
  await store.session.setCurrent('5');
  await vi.waitFor(() => expect(store.shown()).toBe(ids(51, 70)));
  const place = { msgId: idAt(20), sesId: '5', sesType: '1' };
  pull.mockResolvedValueOnce(messages(11, 30)).mockResolvedValueOnce(messages(21, 40));
  await store.getHistoryMsgsFirstPage(place);
  const read = idsOf(store.state.message.historyMsgsList);
  // Makes sure that the comparison at the end is not one between two empty lists.
  expect(read).not.toBe('');
  // A refusal must not be treated as an empty page, because an empty page clears the history.
  pull.mockResolvedValueOnce(answered({}, '-3'));
  expect(await store.getHistoryMsgsFirstPage(place)).toBeUndefined();
  expect(idsOf(store.state.message.historyMsgsList)).toBe(read);
});

test('after a restart the last messages are there; what was on its way has failed', async () => {
  writeAfter(10);
  const first = await start();
  pull.mockResolvedValueOnce(messages(1, 20));
  await first.getFirstPageMsgs({ id: '5', type: '1' });
  first.mergeMsgInfo(idAt(3), { url: 'u', readUids: ['5'] });
  const tip = { client_dt: [{ key: 'tips', event: 'notFriend' }] };
  const own = { client_dt: [{ key: 'txt', val: 'x' }], rf: { srvMsgId: '1' } };
  first.messageUpdate('a', { msg: own, type: '1', sendLoading: true, toUid: '5' });
  first.messageUpdate('b', { msg: tip, type: '11', sendLoading: true, toUid: '5' });
  for (const id of ['a', 'b']) first.messageListUpdate('5', { id, clientId: id });
  // The snapshot is written some time after the change, and a start before that would not find the
  // conversation on the disk.
  await vi.waitFor(async () => expect(await piecesOf('message_data_1')).toEqual(['5']));
  // `client_dt` should be a list. Such an entry has to be passed over without keeping the others
  // from being read, so "0" is missing from the lines below.
  const damaged = { sessionId: '5', entry: { id: '0' }, message: { msg: { client_dt: 7 } } };
  await pageDatabase().setAnyStore('unsent_data_1/0', damaged);

  const { state, shown } = await start();
  // Messages 1 and 2 do not come back: the 18 stored ones and the two unsent make 20 lines.
  expect(shown()).toBe(`${ids(3, 20)} a b`);
  const record = (id: string) => state.message.messageInfo.get(id);
  expect(record(idAt(3))).toMatchObject({ readUids: ['5'], msg: { dt: [{ txt: { v: '3' } }] } });
  expect(record(idAt(3))).not.toHaveProperty('url');
  expect(record(idAt(3))?.msg).not.toHaveProperty('rf');
  // Nobody is sending it any more after the restart, so it turns from loading to failed. Its `msg`
  // comes back whole, with `rf`, unlike that of a received message.
  expect(record('a')).toMatchObject({ sendLoading: false, sendError: true, msg: own });
  // The tip is unsent too, but it keeps its state and does not become a failed message.
  expect(record('b')).toMatchObject({ sendLoading: true });
});

test('the one value of earlier versions is still read', async () => {
  const kept = { serverId: idAt(1), type: '1', msg: { dt: [] } };
  const entry = { id: idAt(1), time: 1, order: 1, clientId: idAt(1) };
  const data = { messageInfo: { [idAt(1)]: kept }, messageList: { 5: [entry] } };
  // Here the records and lists lie together in one value under the key itself, while the test
  // above finds a piece for each conversation.
  await pageDatabase().setAnyStore('message_data_1', data);
  const { shown, state } = await start();
  expect(shown()).toBe(idAt(1));
  expect(state.message.messageInfo.get(idAt(1))).toEqual(kept);
});

test('deleted messages stay deleted, also those of an earlier login, without offline data too', async () => {
  const page = { mainInfo: { locaIdxDb: false } };
  await (await start(page)).addDelMsgIdsData({ a: 1 });
  const store = await start(page);
  // Each write replaces the whole stored value, so `a` has to be read and merged first; otherwise
  // the third start would find just `b` and `c`.
  await store.addDelMsgIdsData({ b: 2 });
  await store.addDelMsgIdsData({ c: 3 });
  const { state, readDelMsgIdsData } = await start(page);
  // `start` waits for `idxDbReady`, which does not cover the deleted ids, so they are awaited
  // here.
  await readDelMsgIdsData();
  expect(Object.fromEntries(state.message.delMsgIds)).toEqual({ a: 1, b: 2, c: 3 });
});

test('the line in the list follows when the last message is deleted, and only then', async () => {
  const store = await start();
  store.session.update({ key: '5', value: { id: '5', type: '1', updateTime: '1' } });
  pull.mockResolvedValueOnce(messages(1, 3));
  await store.getFirstPageMsgs({ id: '5', type: '1' });
  const last = () => store.state.session.sessionInfo.get('5')?.msg;
  store.deleteMessage('5', idAt(1));
  expect(last()).toMatchObject({ dt: [{ txt: { v: '3' } }] });
  // Message 1 is gone already, so after 3 the newest one left is 2.
  store.deleteMessage('5', idAt(3));
  expect(last()).toMatchObject({ dt: [{ txt: { v: '2' } }] });
});

describe('who has read what', () => {
  const GoSetMsgReadStatus = vi.fn(async () => answered());
  const GoGetAtMsgReadStatus = vi.fn<(query: Rec) => Promise<Rec>>();
  const io: object = { single: { GoSetMsgReadStatus }, msg: { GoGetAtMsgReadStatus } };
  // A message of the user that mentions "5", "6" and "0". The "0" must turn up neither in the
  // question to the server nor among the readers.
  const own = (serverId: string, more: Rec = {}) => ({
    serverId,
    type: '1',
    ...more,
    msg: { u: { uid: '1' }, at: [{ uid: '5' }, { uid: '6' }, { uid: '0' }] },
  });

  test('what is read within two seconds is reported at once, for each conversation', async () => {
    const { setReadStatus } = await start({ io });
    // Faked only now, because the start waits for the disk, which a halted clock could hold up.
    vi.useFakeTimers();
    const report = (sessionId: string, srv_msg_id: string) =>
      setReadStatus({ sessionId, sessionType: '1', msgUnreadList: [{ srv_msg_id }] });
    const answers = [report('5', 'a'), report('6', 'b')];
    vi.advanceTimersByTime(1900);
    answers.push(report('5', 'c'));
    vi.advanceTimersByTime(1900);
    // At 3800 ms only conversation 6 has been reported, at 2000. Message "c" came at 1900 and
    // began the two seconds of conversation 5 anew, so its report is due at 3900 and has both
    // messages.
    expect(GoSetMsgReadStatus).toHaveBeenCalledTimes(1);
    vi.advanceTimersByTime(100);
    expect(GoSetMsgReadStatus).toHaveBeenLastCalledWith({
      from_id: '5',
      conversation_type: '1',
      msg_read_list: [{ srv_msg_id: 'a' }, { srv_msg_id: 'c' }],
    });
    // Each caller gets an answer, also the two whose messages went out in one report.
    expect(await Promise.all(answers)).toEqual(Array(3).fill(answered()));
  });

  test('what a broken line has swallowed is reported again once it is back', async () => {
    let isBack = (): void => {};
    const whenLoggedOn = () => new Promise<void>((resolve) => (isBack = resolve));
    // The mock is shared with the test before, so its calls are cleared. The first report gets
    // "-6", and later ones the usual answer.
    GoSetMsgReadStatus.mockClear().mockResolvedValueOnce(answered({}, '-6'));
    const { setReadStatus } = await start({ io: { ...io, login: { whenLoggedOn } } });
    vi.useFakeTimers();
    const report = { sessionId: '5', sessionType: '1', msgUnreadList: [{ srv_msg_id: 'a' }] };
    const answer = setReadStatus(report);
    await vi.advanceTimersByTimeAsync(2000);
    // Still one call: the repetition waits for `whenLoggedOn`, which stays open until `isBack` is
    // called.
    expect(GoSetMsgReadStatus).toHaveBeenCalledTimes(1);
    isBack();
    expect(await answer).toEqual(answered());
    expect(GoSetMsgReadStatus.mock.calls[1]).toEqual(GoSetMsgReadStatus.mock.calls[0]);
  });

  test('the server is asked once for those whom own messages mention, and not where all have read', async () => {
    const store = await start({ io });
    store.session.update({ key: '9', value: { id: '9', type: '2', updateTime: '1' } });
    // The conversation only has to become the current one; a failure in opening it does not matter
    // to this test.
    await store.session.setCurrent('9').catch(() => undefined);
    GoGetAtMsgReadStatus.mockResolvedValue(
      answered({ msgs: [{ srv_msg_id: 'a', read_uids: ['5'] }, { srv_msg_id: 'b' }] }),
    );
    const shown = ['a', 'b', 'c'].map((id) =>
      own(id, id === 'c' ? { userNumber: '3', readNumber: '3' } : {}),
    );
    for (const one of shown) store.messageUpdate(one.serverId, one);
    const sessionData = { id: '9', type: '2' };
    await Promise.all(
      [...shown, ...shown].map((data) => store.loadAtMsgReadUids({ data, sessionData })),
    );
    // Six requests become one question: the doubles are dropped, "a" and "b" go together, and "c"
    // is left out because its three members have all read it.
    expect(GoGetAtMsgReadStatus.mock.calls).toEqual([
      [
        {
          group_id: '9',
          msgs: [
            { srv_msg_id: 'a', uids: ['5', '6'] },
            { srv_msg_id: 'b', uids: ['5', '6'] },
          ],
        },
      ],
    ]);
    const readers = (id: string) => store.state.message.messageInfo.get(id)?.readUids;
    // For "b" the answer names no reader, yet its list has one entry: a number, which cannot equal
    // a uid, as those are strings. The readers of "c" come from its mentions without asking.
    expect([readers('a'), readers('b'), readers('c')]).toEqual([
      ['5'],
      [expect.any(Number)],
      ['5', '6'],
    ]);
  });

  test('who reads a message while its readers are asked for is among them, whichever answer is the last', async () => {
    const store = await start({ io });
    store.session.update({ key: '9', value: { id: '9', type: '2', updateTime: '1' } });
    await store.session.setCurrent('9').catch(() => undefined);
    const data = own('a');
    store.messageUpdate('a', data);
    const arrivals: (() => void)[] = [];
    GoGetAtMsgReadStatus.mockClear().mockImplementation(async () => {
      // The first question is answered with "5" alone, the second with "5" and "6". The list is
      // fixed when the question arrives, not when the answer is let go.
      const read_uids = ['5', '6'].slice(0, GoGetAtMsgReadStatus.mock.calls.length);
      await new Promise<void>((resolve) => arrivals.push(resolve));
      return answered({ msgs: [{ srv_msg_id: 'a', read_uids }] });
    });
    const { readStatusGroup } = await import('../../pushes/read-states');
    const asked = store.loadAtMsgReadUids({ data, sessionData: { id: '9', type: '2' } });
    // The notice must come while the first question is on its way, or there would be no two
    // answers to overtake each other.
    await expect.poll(() => arrivals.length).toBe(1);
    readStatusGroup({ srv_msg_id: 'a', read_id: '9', conversation_type: '2', read_user_num: '2' });
    await expect.poll(() => arrivals.length).toBe(2);
    // The newer answer arrives first and the older one after it; the older must not take "6" out
    // again.
    for (const arrive of arrivals.reverse()) arrive();
    await asked;
    const readers = () => store.state.message.messageInfo.get('a')?.readUids;
    await expect.poll(readers).toEqual(['5', '6']);
  });

  test('while one after the other reads a message, its readers are asked for twice a second', async () => {
    const store = await start({ io });
    store.session.update({ key: '9', value: { id: '9', type: '2', updateTime: '1' } });
    await store.session.setCurrent('9').catch(() => undefined);
    store.messageUpdate('a', own('a'));
    GoGetAtMsgReadStatus.mockReset().mockResolvedValue(answered());
    const { readStatusGroup } = await import('../../pushes/read-states');
    vi.useFakeTimers();
    for (let reader = 1; reader <= 20; reader += 1) {
      readStatusGroup({ srv_msg_id: 'a', read_id: '9', conversation_type: '2' });
      await vi.advanceTimersByTimeAsync(100);
    }
    // Twenty readers 100 ms apart take 2000 ms, and one question in 500 ms makes four.
    expect(GoGetAtMsgReadStatus).toHaveBeenCalledTimes(4);
  });
});
