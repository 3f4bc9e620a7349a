// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import { emptyDisk, startStore } from '../store/store.fake';

/**
 * Vitest moves `vi.mock` above the imports, so the mock must be hoisted as well or its factory
 * would find it uninitialised.
 */
const sendMessages = vi.hoisted(() => vi.fn());
vi.mock(import('../send'), () => ({ sendMessages }));

beforeEach(emptyDisk);
afterEach(() => {
  clearPage();
  document.body.replaceChildren();
});

/**
 * Starts the store before listening, because `bus()?.listen` does nothing while there is no bus.
 * `scrolled` gathers the ids that the handler asks to scroll to, and `next` plays the event that
 * another module would send.
 */
async function start(dbclkMsgNavOpenSes = false) {
  const page = await startStore({ mainInfo: { locaIdxDb: false, dbclkMsgNavOpenSes } });
  const { listenToModules } = await import('.');
  listenToModules();
  for (const id of ['4', '5', '6']) {
    page.action.session.update({ key: id, value: { id, type: '1', sortWeight: 9 } });
  }
  const scrolled: unknown[] = [];
  page.bus.on('scrollToSession', (id) => scrolled.push(id));
  return { ...page, scrolled, next: () => page.bus.emit('goFristSeesionIm') };
}

/** The list with a badge for each row: a number, a dot or none. */
const draw = (rows: Record<string, 'num' | 'dot' | ''>) => {
  // Keys that look like integers are enumerated in ascending order, so the rows stand as 4, 5, 6
  // however the object is written.
  const items = Object.entries(rows).map(
    ([id, mark]) => `<li data-sid="${id}">${mark && `<i class="ses-mark-${mark}"></i>`}</li>`,
  );
  document.body.innerHTML = `<ul class="im-session-list">${items.join('')}</ul>`;
};

// In the first case 4 and 6 have numbers, so the position runs 0, 1 and back to 0, and the dot of
// 5 is passed over. In the other two a single id is left to choose from, so each step lands on it
// again.
test.each([
  ['from number to number', { 4: 'num', 5: 'dot', 6: 'num' }, ['4', '6', '4']],
  ['to the dots when there is no number', { 4: '', 5: 'dot', 6: '' }, ['5', '5', '5']],
  ['to the first when nothing is unread', { 4: '', 5: '', 6: '' }, ['4', '4', '4']],
] as const)('the way through unread conversations goes %s', async (_, rows, expected) => {
  const { next, scrolled } = await start();
  draw(rows);
  for (let step = 0; step < 3; step += 1) next();
  expect(scrolled).toEqual(expected);
});

test('for users who want them opened, the first unread conversation opens that isn’t open yet', async () => {
  const { next, state } = await start(true);
  draw({ 4: 'num', 5: 'num' });
  // The second step must wait for the first: the handler doesn't await the opening, and it passes
  // over 4 only once 4 is the current conversation.
  for (const expected of ['4', '5']) {
    next();
    await expect.poll(() => state.session.current).toBe(expected);
  }
});

test('an open conversation says that its account has ended, any other stays quiet', async () => {
  const { action, bus } = await start();
  await action.session.setCurrent('4');
  // The first event concerns a conversation that isn't open, and status 1 of the second has no
  // tip. Just the third leads to a message, and `toMatchObject` also fails if there are more calls
  // than expected.
  for (const [uid, status] of [['5', '2'] as const, ['4', '1'] as const, ['4', '0'] as const]) {
    bus.emit('userDisableIm', { uid, status });
  }
  expect(sendMessages.mock.calls).toMatchObject([
    [{ sessionId: '4', messageType: '11', value: { event: 'accountDisable' } }],
  ]);
});
