// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, NOW, startStore } from '../store.fake';

const GoPing = vi.fn(async (_room?: Rec) => answered());
const GoSetStatus = vi.fn(async (_report?: Rec) => answered());

/**
 * Fake timers come after the store's start, so whatever the start waits for still runs on real
 * time.
 */
async function start() {
  const page = await startStore({ io: { conference: { GoPing, GoSetStatus } } });
  const closed = vi.fn();
  page.bus.on('conferenceCloseIm', closed);
  vi.useFakeTimers();
  return { ...page.action.conference, state: page.state.conference, closed };
}

beforeEach(emptyDisk);
// Clearing forgets the calls but keeps implementations, so GoPing goes on with the codes of its
// last case until another is set.
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
  clearPage();
});

const user = (uid: string, status: string, room_id = 'r') => ({ uid, status, room_id });
const statuses = (users: readonly { uid: string; status?: string }[]) =>
  users.map(({ uid, status }) => `${uid}:${status}`).join(' ');

test('who is out of the meeting leaves the list after 3 s, in every meeting of the page', async () => {
  const { state, closed, updateState, withoutGone, destroy } = await start();
  // The second round shows that destroy leaves nothing behind, such as the memory of who was gone.
  for (const meeting of [1, 2]) {
    updateState({ roomId: 'r', newUsers: ['1', '2', '3'].map((uid) => user(uid, '2')) });
    updateState({ speakerUid: '2', speakerUidLock: true });
    updateState('users', [user('2', '6'), user('3', '3')]);
    // Person 3 returns 2 s after leaving, within the 3 s, and stays. At 4 s only person 2 has been
    // dropped, which also hands the speaker's place to person 1 and opens the lock.
    vi.advanceTimersByTime(2000);
    updateState('users', [user('3', '2')]);
    vi.advanceTimersByTime(2000);
    expect(statuses(state.users)).toBe('1:2 3:2');
    expect(state).toMatchObject({ speakerUid: '1', speakerUidLock: false });
    expect(closed).toHaveBeenCalledTimes(meeting - 1);
    // Late news that person 2 is out is filtered, as that person has left the list already; person
    // 3 is still listed and passes. News that person 2 is back passes too.
    expect(statuses(withoutGone([user('2', '6'), user('3', '6')]))).toBe('3:6');
    expect(statuses(withoutGone([user('2', '2')]))).toBe('2:2');
    // Status "2" doesn't help in another room: person 3 counts as gone from this one, and with one
    // person left the closing is announced.
    updateState('users', [user('3', '2', 'another')]);
    vi.advanceTimersByTime(3000);
    expect(statuses(state.users)).toBe('1:2');
    expect(closed).toHaveBeenCalledTimes(meeting);
    destroy();
    expect(state).toMatchObject({ roomId: null, users: [] });
  }
});

test('news of somebody adds to what is known; a new list replaces it', async () => {
  const { state, updateState } = await start();
  updateState({ roomId: 'r', newUsers: [{ ...user('1', '2'), name: 'Li' }, user('2', '2')] });
  updateState('users', [{ ...user('1', '2'), mic: '1' }]);
  expect(state.users).toMatchObject([{ uid: '1', name: 'Li', mic: '1' }, { uid: '2' }]);
  updateState('newUsers', [user('3', '2')]);
  expect(statuses(state.users)).toBe('3:2');
});

const MINUTE = 60_000;

test.each([
  ['goes on while pings arrive again in time', ['1', '0', '0', '0', '0', '0', '0', '0'], undefined],
  ['is lost after two minutes without an answer', Array(9).fill('-1'), '心跳通讯超时'],
  ['is lost at once when the server says so', ['10004305'], '心跳通讯失败'],
])('a meeting %s', async (_what, codes, errMsg) => {
  const { heartbeatStart, heartbeatStop } = await start();
  let ping = 0;
  // Each ping takes the next code; past the end of the list the server answers "0".
  GoPing.mockImplementation(async () => answered({}, codes[ping++] ?? '0'));
  const lost = vi.fn();
  heartbeatStart('r', lost);
  // The async variant lets each ping's promise settle between timers. After 21 s only the server's
  // own verdict may have ended the meeting; the silent case needs the two minutes that follow.
  await vi.advanceTimersByTimeAsync(21_000);
  expect(lost).toHaveBeenCalledTimes(codes[0] === '10004305' ? 1 : 0);
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  // An empty array matches only an empty one, so this also proves that `lost` wasn't called, or
  // was called just once.
  expect(lost.mock.calls).toMatchObject(errMsg ? [[{ errCode: codes[0], errMsg }]] : []);
  heartbeatStop();
  GoPing.mockClear();
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(GoPing).not.toHaveBeenCalled();
});

test('an empty field is no news for the server, and "0" is', async () => {
  const { updateState, updateStatus } = await start();
  updateState('roomId', 'r');
  await updateStatus({ streamId: '', mic: '0', camera: '0' });
  expect(GoSetStatus).toHaveBeenCalledExactlyOnceWith({ room_id: 'r', mic: '0', camera: '0' });
});

test('a clock that is behind the start of the meeting counts from 0', async () => {
  const { state, updateState, startCountTime } = await start();
  updateState('startTime', NOW + 4);
  startCountTime();
  vi.advanceTimersByTime(1000);
  expect(state.durationSeconds).toBe(0);
  // The first tick found -4 s and fixed the correction at 4. Now -2 + 4 gives 2, so the count
  // moves on from 0 instead of waiting for the clock to catch up.
  Object.assign(globalThis.__mainIo__ ?? {}, { server_time: NOW + 2 });
  vi.advanceTimersByTime(1000);
  expect(state.durationSeconds).toBe(2);
});
