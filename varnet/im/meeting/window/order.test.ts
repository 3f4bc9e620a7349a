// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import { inOrder, pageOf } from './order';

// Makes 'self' the user who is logged in, whom the order treats apart from the others.
beforeEach(() => void fakePage({ login: { uid: 'self' } }));
// The last test sets the global switch, which would otherwise reach into whatever runs after it.
afterEach(() => {
  clearPage();
  globalThis._cfc_closeSpeakerMode = false;
});

/**
 * The speaker is locked here; tests that need it otherwise override single fields.
 */
const who = { creatorInfo: { uid: 'creator' }, speakerUid: 'speaker', speakerUidLock: true };
const user = (uid: string, status = '2') => ({ uid, status });
/**
 * Writes a list as one string, with a dash for each empty place.
 */
const uids = (list: readonly ({ uid: string } | 'empty')[]) =>
  list.map((one) => (one === 'empty' ? '-' : one.uid)).join(' ');

test('participants come first, then those being called, then those who have left', () => {
  const users = [
    user('gone', '3'),
    user('a'),
    user('speaker', '1'),
    user('busy', '101'),
    user('b'),
    user('creator'),
    user('self', '10'),
    user('called', '1'),
  ];
  // The creator leads a and b though he was given after them. Being the user doesn't lift 'self'
  // above those being called, as his status is '10'.
  expect(uids(inOrder(users, who))).toBe('creator a b speaker called self gone busy');
});

test('among those in the meeting a chosen speaker leads, and one who only talks does not', () => {
  const users = ['a', 'creator', 'self', 'speaker'].map((uid) => user(uid));
  expect(uids(inOrder(users, who))).toBe('speaker self creator a');
  // Without the lock the speaker falls back to his given place, behind a.
  expect(uids(inOrder(users, { ...who, speakerUidLock: false }))).toBe('self creator a speaker');
});

/**
 * Ids are the positions, so the expected strings show directly which people a page holds.
 */
const many = (count: number) =>
  inOrder(
    Array.from({ length: count }, (_, index) => user(String(index))),
    { ...who, speakerUid: null },
  );

// Pages count from 0 when asked for and from 1 when shown. Ten people fill two pages of nine
// places, so 7 ends at the last page and -2 at the first.
test.each([
  [9, 0, '0 1 2 3 4 5 6 7 8', '1/1'],
  [10, 1, '9 - - - - - - - -', '2/2'],
  [10, 7, '9 - - - - - - - -', '2/2'],
  [10, -2, '0 1 2 3 4 5 6 7 8', '1/2'],
  [0, 0, '- - - - - - - - -', '1/0'],
])('%i people, page %i', (count, number, shown, indicator) => {
  const { list, pn, maxPn } = pageOf(many(count), null, number);
  expect([uids(list), `${pn}/${maxPn}`]).toEqual([shown, indicator]);
});

test('a speaker fills the window, or the first of all where nobody has his id', () => {
  expect(uids(pageOf(many(10), '5', 1).list)).toBe('5');
  expect(pageOf(many(10), 'gone', 0).list).toMatchObject([{ uid: '0', isSpeaker: true }]);
  // With the switch on, a speaker's id no longer narrows the page to one, and even a locked
  // speaker isn't marked.
  globalThis._cfc_closeSpeakerMode = true;
  expect(pageOf(many(10), '5', 0).list).toHaveLength(9);
  expect(inOrder([user('speaker')], who)).toMatchObject([{ isSpeaker: false }]);
});
