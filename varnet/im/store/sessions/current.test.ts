// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { SessionRecord } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, idsOf, NOW, startStore } from '../store.fake';

const GoUpdateSession = vi.fn(async (_report?: Rec) => answered());
const setItemByKey = vi.fn();
const setFoldConvCurr = vi.fn();

beforeEach(async () => {
  await emptyDisk();
  // Only these three are faked, so promises still settle by themselves. The clock stands still
  // unless a test advances it, which allows exact comparisons with NOW.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  for (const spy of [GoUpdateSession, setItemByKey, setFoldConvCurr]) spy.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  clearPage();
  // Some tests put a session list into the body, and a leftover one would be found by the
  // selectors of the next test.
  document.body.replaceChildren();
});

const flags = { at: '0', audio: '0', follow: '0', emoji: '0' };
/**
 * The id also serves as time and weight, so a higher id means a newer conversation: 4, 5, 6 and 8
 * are listed as 8 6 5 4.
 */
const session = (id: string, more: Partial<SessionRecord> = {}): Partial<SessionRecord> => ({
  id,
  type: '1',
  flags,
  mark: 0,
  updateTime: id,
  sortWeight: Number(id),
  topTime: '0',
  ...more,
});

/**
 * Group 9 is the only one that counts as folded. The given conversations are in the store before
 * the test acts.
 */
async function start(...sessions: Partial<SessionRecord>[]) {
  const page = await startStore({
    mainInfo: { locaIdxDb: false },
    io: {
      sessionList: { GoUpdateSession },
      group: { GoSyncGroupMemberList: async () => answered({ members: [] }) },
    },
    action: { msgTrain: { setItemByKey, setFoldConvCurr, hasFoldGid: (id) => id === '9' } },
  });
  for (const value of sessions) page.action.session.update({ key: value.id ?? '', value });
  const { sessionInfo } = page.state.session;
  return { ...page, ...page.action.session, known: sessionInfo };
}

// Each case starts from 7 8 6 5 4, where 7 leads because it is pinned. Among pinned ones the
// weight decides and not topTime: 5 with topTime 3 still goes behind 7 with topTime 1.
test.each([
  ['a newer one goes in front, also of one of equal weight', '5', { sortWeight: 8 }, '7 5 8 6 4'],
  ['an older one goes behind', '5', { sortWeight: 1 }, '7 8 6 4 5'],
  ['a pinned one goes behind the newer pinned ones', '5', { topTime: '3' }, '7 5 8 6 4'],
  ['an unpinned one goes back to its time', '7', { topTime: '0' }, '8 7 6 5 4'],
  ['another title moves nothing', '5', { title: 'x' }, '7 8 6 5 4'],
])('%s', async (_, id, fields, expected) => {
  const { mergeSesInfo, state } = await start(
    ...['4', '5', '6', '8'].map((one) => session(one)),
    session('7', { topTime: '1' }),
  );
  mergeSesInfo(id, fields);
  expect(idsOf(state.session.sessionList)).toBe(expected);
});

test('the server hears of what was seen just before the user went on, and again of what it forgot', async () => {
  const { setCurrent, noteArrival, mergeSesInfo } = await start(session('4'), session('5'));
  // Waits long enough for a delayed report, then empties the recorded calls, so that each use
  // shows only what was reported since the one before.
  const told = async () => {
    await vi.advanceTimersByTimeAsync(400);
    return GoUpdateSession.mock.calls
      .splice(0)
      .map(([report]) => [report?.conversation_id, report?.unread_msg_num]);
  };
  await setCurrent('4');
  // Nothing is reported while the user stays in the conversation; leaving it sends the 0.
  noteArrival('4', { isInSight: true, time: NOW });
  expect(await told()).toEqual([]);
  await setCurrent('5');
  expect(await told()).toEqual([['4', 0]]);

  // This message was written before the server heard that all is read, and by a clock that is ahead
  // of the one here.
  mergeSesInfo('4', { mark: 1 });
  // A time 5 seconds ahead still counts as before the report, so the count of 1 is sent again to
  // correct the server.
  noteArrival('4', { isInSight: false, time: NOW + 5 });
  expect(await told()).toEqual([['4', 1]]);
  mergeSesInfo('4', { mark: 2 });
  // A minute ahead is too much for a clock that is off: the message is really new, and the server
  // has counted it itself.
  noteArrival('4', { isInSight: false, time: NOW + 60 });
  expect(await told()).toEqual([]);
});

test('whoever leaves a conversation has read it, and its fresh draft lifts it', async () => {
  // The flags are given both as number and as text, and either form has to be reset on leaving.
  const { setCurrent, updateDrafts, known, state } = await start(
    session('4', { mark: 5, flags: { ...flags, at: 1, emoji: '1' }, topTime: '2' }),
    session('5', { topTime: '1' }),
  );
  await setCurrent('4');
  updateDrafts('4', { txt: 'hello', msgs: [{ key: 'txt', val: 'hello' }] });
  // Opening the conversation that is open already doesn't count as leaving it, so the 5 unread
  // ones stay.
  await setCurrent('4');
  expect(known.get('4')?.mark).toBe(5);

  await setCurrent('5');
  expect(known.get('4')).toMatchObject({ mark: 0, flags, sortWeight: NOW });
  // Both are pinned, and the draft has raised the weight of 4 to NOW, far above the 5 of the
  // other.
  expect(idsOf(state.session.sessionList)).toBe('4 5');
  vi.advanceTimersByTime(300);
  expect(GoUpdateSession.mock.calls).toEqual([
    [{ conversation_id: '4', conversation_type: '1', unread_msg_num: 0, explicit_flag: 0 }],
  ]);
});

test('each conversation reports the last count of a quick series', async () => {
  const { updateSessionUnreadNum, known } = await start(
    session('4', { flags: { ...flags, at: '1' } }),
    session('5'),
  );
  // The second call for 4, at 200 ms, starts its wait anew and leaves that of 5 alone. So 5
  // reports at 300 ms and 4 at 500 ms, with 0 because no number was given.
  updateSessionUnreadNum({ id: '4', type: '1', num: 1 });
  // With dontUpdate the 3 goes to the server only; the mark here stays 0.
  updateSessionUnreadNum({ id: '5', type: '1', num: 3, dontUpdate: true });
  vi.advanceTimersByTime(200);
  updateSessionUnreadNum({ id: '4', type: '1' });
  vi.advanceTimersByTime(300);
  const reports = GoUpdateSession.mock.calls.map(([report]) => report);
  expect(reports.map((one) => [one?.conversation_id, one?.unread_msg_num])).toEqual([
    ['5', 3],
    ['4', 0],
  ]);
  expect([known.get('4')?.mark, known.get('5')?.mark]).toEqual([0, 0]);
  // The report takes them back at the server.
  expect(known.get('4')?.flags).toEqual(flags);
});

test('a mention that crosses with a report is not taken back by it', async () => {
  const { updateSessionUnreadNum, mergeSesInfo } = await start(session('4'));
  updateSessionUnreadNum({ id: '4', type: '1' });
  // Arrives while the report is still waiting. The report must carry the state at the time of
  // sending, or it would wipe out the mention at the server.
  mergeSesInfo('4', { mark: 1, flags: { ...flags, at: '1', follow: 1 } });
  vi.advanceTimersByTime(300);
  const [report] = GoUpdateSession.mock.lastCall ?? [];
  expect(report).toMatchObject({ unread_msg_num: 1, explicit_flag: 5 });
});

test('a follow flag needs unread messages, and lights its shortcut until they are read', async () => {
  const { setFollowState, closeAtAndNumMark, known } = await start(
    session('4'),
    session('5', { mark: 2 }),
  );
  // 4 has nothing unread and is refused, 5 has two unread messages, and 6 isn't known at all.
  expect([setFollowState('4'), setFollowState('5'), setFollowState('6')]).toEqual([
    '0',
    '1',
    undefined,
  ]);
  // Lets timers run that are due at once, without moving the clock.
  vi.advanceTimersByTime(0);
  expect(setItemByKey).toHaveBeenCalledWith('follow', { active: true });
  setItemByKey.mockClear();
  closeAtAndNumMark('5', ['100']);
  expect(known.get('5')).toMatchObject({ mark: 0, flags });
  expect(setItemByKey).toHaveBeenCalledWith('follow', { active: false, clickTs: NOW });
});

test('the entry of the folded groups opens their view and no conversation: the list has the keys', async () => {
  const { setCurrent, state } = await start(session('9', { type: '2', isCall: '1' }));
  // Without a tabindex a list can't take the focus, and the check below would fail.
  document.body.innerHTML = '<ul class="im-session-list" tabindex="-1"></ul>';
  await setCurrent('-222');
  expect(state.session.current).toBeNull();
  expect(document.activeElement).toBe(document.querySelector('ul'));
  // 9 is a folded group, so opening it leads to the view of the folded groups as well, which makes
  // the second call.
  await setCurrent('9');
  expect(setFoldConvCurr.mock.calls).toEqual([['group'], ['group']]);
});

test('a held arrow key moves the highlight, and opens the conversation where it rests', async () => {
  const { switchCurrentByKeyCode, setCurrent, state, bus } = await start();
  await setCurrent('4');
  const rows = ['4', '5', '6'].map((id) => `<li id="${id}" data-sid="${id}"></li>`).join('');
  document.body.innerHTML = `<ul class="im-session-list">${rows}</ul>`;
  // The highlight is this class alone. It starts on 4, the first row.
  document.querySelector('li')?.classList.add('active');
  const scrolled = vi.fn();
  bus.on('scrollToSession', scrolled);

  // Two steps down lead from 4 to 6. The third finds no further row and reports that the key
  // wasn't used.
  expect([40, 40, 40].map(switchCurrentByKeyCode)).toEqual([true, true, false]);
  expect(document.querySelector<HTMLElement>('.active')?.dataset.sid).toBe('6');
  expect(state.session.current).toBe('4');
  await vi.advanceTimersByTimeAsync(300);
  expect(state.session.current).toBe('6');
  expect(scrolled.mock.calls).toEqual([['6']]);

  // Any other key is meant for the conversation that the highlight has reached.
  expect([38, 65].map(switchCurrentByKeyCode)).toEqual([true, false]);
  await vi.advanceTimersByTimeAsync(0);
  expect(state.session.current).toBe('5');

  // A click before the keys come to rest counts, not the highlight.
  document.querySelector('li')?.setAttribute('aria-current', 'true');
  switchCurrentByKeyCode(40);
  await setCurrent('4');
  // Outlasts the wait of the arrow key, whose pending opening must have been dropped by the click.
  await vi.advanceTimersByTimeAsync(300);
  expect(state.session.current).toBe('4');
  expect([...document.querySelectorAll('.active')].map(({ id }) => id)).toEqual(['4']);
});

test('what another device has read is fetched once for each conversation', async () => {
  const GoSyncSession = vi.fn(async (_query: Rec) => answered());
  const { bus } = await start();
  Object.assign(globalThis.__mainIo__?.sessionList ?? {}, { GoSyncSession });
  for (const sessionId of ['4', '5', '4']) bus.emit('updateOnlySessionData', { sessionId });
  await vi.advanceTimersByTimeAsync(50);
  // The second notice for 4 replaces the first and starts its wait anew, so 5 is fetched before
  // it.
  expect(GoSyncSession.mock.calls.map(([query]) => query.chat_id)).toEqual(['5', '4']);
});
