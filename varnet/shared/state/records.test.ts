/*
 * Checks that a record map freezes what it is given, that `patch` replaces a record by a merged
 * copy, and that readers are woken only by a real change to the entry they read.
 */
import { autorun, runInAction } from 'mobx';
import { expect, test } from 'vitest';
import { patch, recordMap } from './records';

interface Message {
  text: string;
  read: boolean;
  at?: { uid: string }[];
}

test('a record is replaced whole, inside actions, and nobody changes it in place', () => {
  const messages = recordMap<Message>();
  const first: Message = { text: 'a', read: false, at: [{ uid: '1' }] };
  expect(() => messages.set('1', first)).toThrow('State changes only inside actions');

  runInAction(() => messages.set('1', first));
  // `set` has frozen the very object that was passed in, down to its inner list.
  expect(() => {
    first.at?.push({ uid: '2' });
  }).toThrow();
  expect(() => patch(messages, '1', { read: true })).toThrow('State changes only inside actions');
  runInAction(() => patch(messages, '1', { read: true }));
  expect(messages.get('1')).toEqual({ text: 'a', read: true, at: [{ uid: '1' }] });
  expect(first.read).toBe(false);
});

test('a reader hears of its own record alone, and of no change that changes nothing', () => {
  const messages = recordMap<Message>();
  runInAction(() => {
    messages.set('1', { text: 'a', read: false });
    messages.set('2', { text: 'b', read: false });
  });
  const seen: unknown[] = [];
  const stop = autorun(() => seen.push(messages.get('1')?.text));
  // Of three patches one reaches the reader: the first is for another id, the second finds "a"
  // equal to "a" and sets nothing, the third turns "a" into "d".
  runInAction(() => patch(messages, '2', { text: 'c' }));
  runInAction(() => patch(messages, '1', { text: 'a' }));
  runInAction(() => patch(messages, '1', { text: 'd' }));
  stop();
  expect(seen).toEqual(['a', 'd']);
});
