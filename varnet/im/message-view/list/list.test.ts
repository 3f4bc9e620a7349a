// @vitest-environment jsdom
import { runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { choosePlace } from '../../../shared/answers/here';
import { clearPage, type FakePage } from '../../../shared/page/page.fake';
import type { MessageRecord } from '../../../shared/types';
import type { RichInput } from '../../composer/editor';
import { answered, startStore } from '../../store/store.fake';
import { HistoryLoad } from './history-load';

// Some tests below switch to fake timers and don't switch back themselves; without this, the next
// test would wait on a clock that nobody moves.
afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

const GROUP = { id: '20', type: '2' };
const HOUR = 1_800_000_000;

/**
 * A text message from user 5, with its id as text and as order. `more` is spread last, so a `msg`
 * given there replaces the whole body, author included.
 */
const said = (id: string, time: number, more: Partial<MessageRecord> = {}): MessageRecord => ({
  serverId: id,
  time,
  msgOrder: id,
  type: '1',
  msg: { r: { type: '1' }, u: { uid: '5' }, dt: [{ txt: { v: id } }] },
  ...more,
});
const tip = (event: string) => ({
  type: '11',
  msg: { r: { type: '11' }, dt: [{ tips: { content: { event } } }] },
});

/**
 * Starts the store and adds `fill`, which replaces the group's window and the history in one
 * action, so that observers see both change together. Records are only added: a message that
 * leaves the lists keeps its record in `messageInfo`. Ids must read as numbers, since the order is
 * made from them.
 */
async function start(fake?: FakePage) {
  const page = await startStore(fake);
  const { state } = page;
  /** Messages of the window, and of the history above it. */
  const fill = (window: MessageRecord[], history: MessageRecord[] = []) =>
    runInAction(() => {
      const entry = ({ serverId = '', time }: MessageRecord) => ({
        id: serverId,
        time: Number(time),
        order: Number(serverId),
      });
      for (const message of [...window, ...history]) {
        state.message.messageInfo.set(message.serverId ?? '', message);
      }
      state.message.messageList.set(GROUP.id, window.map(entry));
      state.message.historyMsgsList = history.map(entry);
    });
  return { ...page, fill };
}

// Message 10 lies in both the window and the history, yet is expected once. Message 11 comes
// exactly 300 seconds after 10 and gets no time. Message 13 comes 300 seconds after the destroyed
// 12, but 301 after 11, and gets one: a message that isn't drawn doesn't shorten the pause.
test('the time stands above a message after a pause, and each message stands once', async () => {
  const { fill, state } = await start();
  const { shownRows } = await import('./rows');
  const destroyed = said('12', HOUR + 301, tip('adminDestroyMsg'));
  fill(
    [said('10', HOUR), said('11', HOUR + 300), destroyed, said('13', HOUR + 601)],
    [said('8', HOUR - 60), said('9', HOUR - 30), said('10', HOUR)],
  );
  const read = (firstNew?: string) =>
    shownRows(state, GROUP.id, { firstNew }).map(
      ({ id, showTime, isFirstNew }) => (isFirstNew ? '-- ' : '') + id + (showTime ? ' time' : ''),
    );
  expect(read()).toEqual(['8 time', '9', '10', '11', '13 time']);
  // The message that was first when the user scrolled back keeps its time.
  expect(read('10')).toEqual(['8 time', '9', '-- 10 time', '11', '13 time']);
  expect(read('8')).toEqual(read());
});

test('a page that never comes frees the way after a minute, and one page comes at a time', async () => {
  vi.useFakeTimers();
  const shown = vi.fn();
  const load = new HistoryLoad(shown);
  const ask = vi.fn(async () => 'page');
  // This page never settles, so that only the limit of 60,000 ms can free the way. Until then a
  // second `run` gives undefined without calling `ask`.
  void load.run('top', () => new Promise(() => {}));
  expect(await load.run('bottom', ask)).toBeUndefined();
  vi.advanceTimersByTime(60_000);
  expect(await load.run('bottom', ask)).toBe('page');
  expect(shown.mock.calls).toEqual([['top'], [null], ['bottom'], [null]]);
  const late = load.run('top', ask);
  load.stop();
  expect(await late).toBeUndefined();
  expect(ask).toHaveBeenCalledTimes(2);
});

test('going elsewhere frees the way at once, and what was asked for isn’t wanted any more', async () => {
  const shown = vi.fn();
  const load = new HistoryLoad(shown);
  let answer = (_: string) => {};
  const wanted: boolean[] = [];
  // The last argument makes this a jump. Its page is held back until `choosePlace` has ended the
  // jump and another load has gone through, so `isWanted` is asked late and says false.
  const jump = load.run(
    'top',
    async (isWanted) => {
      const page = await new Promise<string>((resolve) => (answer = resolve));
      wanted.push(isWanted());
      return page;
    },
    true,
  );
  expect(load.isJump).toBe(true);
  choosePlace();
  expect(load.isJump).toBe(false);
  expect(await load.run('top', async () => 'other')).toBe('other');
  answer('page');
  expect([await jump, wanted]).toEqual([undefined, [false]]);
  expect(shown.mock.calls).toEqual([['top'], [null], ['top'], [null]]);
});

// `choosePlace` leaves a plain load alone, so `first` still gets its page. A jump, however, takes
// the way from a plain load: `second` ends with nothing, though its page arrives too.
test('a page comes also to who opens a link meanwhile, and to nobody who is led away', async () => {
  const load = new HistoryLoad(() => {});
  const answers: ((page: string) => void)[] = [];
  const ask = () => new Promise<string>((resolve) => answers.push(resolve));
  const first = load.run('top', ask);
  choosePlace();
  answers[0]?.('older');
  expect(await first).toBe('older');

  const second = load.run('top', ask);
  const jump = load.run('top', ask, true);
  for (const answer of answers) answer('page');
  expect(await Promise.all([second, jump])).toEqual([undefined, 'page']);
});

const notice = (id: string, ...uids: string[]) =>
  said(id, HOUR, {
    msg: {
      r: { type: '15' },
      u: { uid: '5' },
      dt: [{ call: { callId: `call ${id}`, receivers: { uids } } }],
    },
  });

// Of the six ids, 1, 3 and 4 are reported: 2 is the user's own, 5 is a file, and `gone` has no
// record. An inactive user reports nothing, unless `__zxByMsgBoxSid` names this group.
test.each([
  ['who looks', { isInactive: false }, undefined, ['1', '3', '4']],
  ['who is away', { isInactive: true }, undefined, undefined],
  ['who has just come from the message box', { isInactive: true }, GROUP.id, ['1', '3', '4']],
])('%s tells what was read', async (_who, mainInfo, opened, expected) => {
  const GoSetMsgReadStatus = vi.fn(async (_report: object) => answered());
  const { fill, state, action } = await start({
    mainInfo,
    action: { mainInfo: { currNavIsMsg: () => true } },
    io: { single: { GoSetMsgReadStatus } },
  });
  vi.useFakeTimers();
  const responseCalls = vi.fn();
  Object.assign(action.message, { responseCalls });
  const { reportSeen } = await import('./seen');
  window.__zxByMsgBoxSid = opened;
  const own = said('2', HOUR, { msg: { r: { type: '1' }, u: { uid: '1' } } });
  const file = said('5', HOUR, { msg: { r: { type: '13' }, u: { uid: '5' } } });
  fill([said('1', HOUR), own, notice('3', '1', '6'), notice('4', '6'), file]);

  // The second call reports nothing.
  for (let turn = 0; turn < 2; turn += 1) reportSeen(GROUP, ['1', '2', '3', '4', '5', 'gone']);
  await vi.advanceTimersByTimeAsync(2000);
  const reports = GoSetMsgReadStatus.mock.calls.map(([report]) => report);
  const list = expected?.map((id) => ({ uid: '5', srv_msg_id: id, msg_order: id }));
  expect(reports).toEqual(
    list ? [{ from_id: GROUP.id, conversation_type: '2', msg_read_list: list }] : [],
  );
  // User 1 is among the receivers of call 3 but not of call 4, so one call is answered, though
  // both notices are reported as read.
  expect(responseCalls.mock.calls).toEqual(expected ? [[{ callIds: ['call 3'], status: 1 }]] : []);
  expect(Boolean(state.message.messageInfo.get('2')?.isReadByUI)).toBe(Boolean(expected));
  expect(window.__zxByMsgBoxSid).toBeUndefined();
});

test('what is drawn stays while others come, also an own message that gets its number', async () => {
  const { fill, state } = await start();
  const { Reading } = await import('./reading');
  vi.useFakeTimers();
  const all = (from: number, to: number) =>
    Array.from({ length: to - from + 1 }, (_, at) => said(String(from + at), HOUR));
  const reading = new Reading({ ...GROUP, mark: 0, maxServerId: '20' });
  const box = document.createElement('div');
  // jsdom does no layout and gives 0 here, which `isHidden` of the place would take for a list
  // that isn't shown.
  Object.defineProperty(box, 'clientHeight', { value: 480 });
  reading.place.setBox(box);
  const stop = reading.start();
  const waiting = () => reading.rows.filter((row) => row.isWaiting).map(({ id }) => Number(id));

  // The newest, what was written before it, and a few more.
  for (const window of [all(20, 20), all(1, 20), all(1, 26)]) {
    fill(window);
    expect(waiting()).toEqual([]);
  }
  fill(all(1, 40));
  // Of the 14 new messages 27 to 40, the last ten are drawn at once and the four above them wait.
  // In the next step 41 to 60 arrive: 51 to 60 are drawn, and 41 to 50 wait too. The first 200 ms
  // then free 41 to 50, the next 200 ms free 27 to 30.
  expect(waiting()).toEqual([27, 28, 29, 30]);
  fill(all(5, 60));
  expect(waiting()).toEqual([27, 28, 29, 30, ...Array.from({ length: 10 }, (_, at) => 41 + at)]);
  vi.advanceTimersByTime(200);
  expect(waiting()).toEqual([27, 28, 29, 30]);
  vi.advanceTimersByTime(200);
  expect(waiting()).toEqual([]);

  reading.place.isFollowing = false;
  const window = state.message.messageList.get(GROUP.id) ?? [];
  // Both calls start from the same `window`, so the second puts `61` in the place of `own` instead
  // of adding to it. The shared `clientId` marks them as one message, which must not be counted
  // twice.
  const renamed = (id: string, order: number) =>
    runInAction(() =>
      state.message.messageList.set(GROUP.id, [
        ...window,
        { id, clientId: 'own', time: HOUR, order },
      ]),
    );
  renamed('own', 60);
  const counted = reading.bottomUnread;
  renamed('61', 61);
  expect(reading.bottomUnread).toBe(counted);
  stop();
});

test.each([
  ['has gone', undefined],
  ['was destroyed', said('7', HOUR, tip('adminDestroyMsg'))],
])('the words of a refused edit whose message %s come to the editor', async (_how, left) => {
  const { fill, state, bus } = await start();
  const { messageJumps } = await import('./jumps');
  fill(left ? [left] : []);
  const { msg } = said('my own words', HOUR);
  const place = { id: '7', sessionId: GROUP.id, type: GROUP.type };
  runInAction(() =>
    state.message.edits.set('7', { ...place, msg, replaces: [], stage: 'refused' }),
  );
  // Nothing is drawn, so `place` is never used and can be an empty object. For a message that has
  // gone, `jump` asks `around` and gets false; for a destroyed one `obstacle` already gives the
  // reason, and `around` isn't called.
  const jumps = messageJumps({
    items: new Map(),
    place: Object(undefined),
    pages: Object({ around: async () => false }),
  });
  // Here nobody writes: the words stay where they are.
  await jumps.jump('7');
  expect(state.message.edits.size).toBe(1);

  // The edit is dropped by `onTaken`, which the listener has to call; emitting the event alone
  // leaves it in place, as the first jump showed.
  const take = vi.fn(({ onTaken }: RichInput) => onTaken?.());
  bus.listen({ msgReedit: take });
  await jumps.jump('7');
  expect(take.mock.calls).toMatchObject([[{ dt: msg.dt }]]);
  expect(state.message.edits.size).toBe(0);
});
