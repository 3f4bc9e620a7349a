// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import type { MessageSender } from '../../shared/types';
import { answered, startStore } from '../store/store.fake';

// The refresh of senders waits before it asks the server. With fake timers a test can skip that
// wait, and can also see that nothing is asked before it ends.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

/** Somebody with a name and a picture, and an app. */
async function start() {
  const getNames = vi.fn(async (_: string[]) => answered());
  const getUserInfo = vi.fn();
  const update = vi.fn();
  // Person 5 is the only one known from the start: a message that says 李四 and a5 brings nothing
  // new, any other name or picture does.
  const page = await startStore({
    users: { 5: { uid: '5', name: '李四', avatar: 'a5' } },
    action: { userInfo: { getNames, getUserInfo, update } },
  });
  // The type '3' leads messages from 31 into the branch for apps, where name and picture are taken
  // over without a question to the server.
  page.action.session.update({ key: '31', value: { id: '31', type: '3', title: 'News' } });
  // Loaded only after startStore has run: a static import at the top would evaluate the module,
  // and the store it uses, before the page is set up.
  const { refreshSenders } = await import('./senders');
  // The sender's uid stands both in fromId and in the body, because refreshSenders skips a message
  // in which the two differ.
  const write = (u: MessageSender) =>
    refreshSenders([{ fromId: u.uid, type: '1', msg: { r: { type: '1' }, u } }]);
  return { ...page, getNames, getUserInfo, update, write };
}

const HALF_A_MINUTE = 30_000;
const TEN_MINUTES = 600_000;

// The number in each row is how many times getNames is expected to be called once the wait is
// over. A name or picture that the message leaves out doesn't count as a difference.
test.each<[string, MessageSender, number]>([
  ['nobody whose message says what is known', { uid: '5', n: '李四', a: 'a5' }, 0],
  ['somebody who says nothing of himself', { uid: '5' }, 0],
  ['who calls himself otherwise', { uid: '5', n: '王总', a: 'a5' }, 1],
  ['who shows another picture', { uid: '5', n: '李四', a: 'a9' }, 1],
  ['somebody unknown', { uid: '6', n: '王总' }, 1],
])('the server is asked for %s', async (_who, sender, times) => {
  const { write, getNames, update } = await start();
  write(sender);
  expect(getNames).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(HALF_A_MINUTE);
  expect(getNames).toHaveBeenCalledTimes(times);
  // The name that a message claims for its sender is stored nowhere.
  expect(update).not.toHaveBeenCalled();
});

// Three messages within the first wait lead to one request for ['5'], though the names differ. The
// one written after 30 seconds leads to none. After ten more minutes the same name is asked about
// again, which makes two requests.
test('one person is asked for once in ten minutes, whatever he writes', async () => {
  const { write, getNames } = await start();
  for (const n of ['王总', '王董', '王总']) write({ uid: '5', n });
  await vi.advanceTimersByTimeAsync(HALF_A_MINUTE);
  write({ uid: '5', n: '王总' });
  await vi.advanceTimersByTimeAsync(HALF_A_MINUTE);
  expect(getNames.mock.calls).toEqual([[['5']]]);
  await vi.advanceTimersByTimeAsync(TEN_MINUTES);
  write({ uid: '5', n: '王总' });
  await vi.advanceTimersByTimeAsync(HALF_A_MINUTE);
  expect(getNames).toHaveBeenCalledTimes(2);
});

// The first request gets the error -6, so 6 and 7 are asked for again in the second half minute.
// The user's own uid 1 goes to getUserInfo instead, and just once.
test('all who write within one wait are asked for together, and again when nobody answers', async () => {
  const { write, getNames, getUserInfo } = await start();
  getNames.mockResolvedValueOnce(answered({}, '-6'));
  for (const uid of ['6', '7', '1']) write({ uid, n: '王总' });
  await vi.advanceTimersByTimeAsync(2 * HALF_A_MINUTE);
  expect(getNames.mock.calls).toEqual([[['6', '7']], [['6', '7']]]);
  // The user's own record is fetched whole.
  expect(getUserInfo.mock.calls).toEqual([[['1']]]);
});

// The stored title 'News' differs from 'Good news', which is enough for refreshApp to merge both
// title and avatar into the conversation.
test('an app is called as it calls itself', async () => {
  const { write, getNames, state } = await start();
  write({ uid: '31', n: 'Good news', a: 'a31' });
  await vi.advanceTimersByTimeAsync(HALF_A_MINUTE);
  expect(state.session.sessionInfo.get('31')).toMatchObject({ title: 'Good news', avatar: 'a31' });
  expect(getNames).not.toHaveBeenCalled();
});
