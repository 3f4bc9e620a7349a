/*
 * Checks how `NoticeOn` keeps its listeners, by calling `trigger` without any connection. Both
 * tests share one event, so the first has to leave it empty with `offAll`.
 */
import { expect, it, vi } from 'vitest';
import { InitSockets } from '../../../entry';

const { ToReLogon: event } = new InitSockets();

it('calls listeners in order, and a "once" only once', () => {
  const heard: string[] = [];
  const keys = [
    event.on(() => heard.push('a')),
    event.once(() => heard.push('once')),
    event.on(() => heard.push('b')),
  ];
  expect(new Set(keys.map((key) => key.replace(/^key-\d+-\d+$/, ''))).size).toBe(1);
  event.trigger({});
  event.trigger({});
  expect(heard).toEqual(['a', 'once', 'b', 'a', 'b']);
  expect([keys[1], keys[0], 5].map((key) => event.off(key))).toEqual([false, true, false]);
  expect(event.offAll()).toBe(true);
});

it('lets a pass go on after offAll, but not for a listener that was taken off', () => {
  const [late, gone, last] = [vi.fn(), vi.fn(), vi.fn()];
  event.on(() => {
    event.on(late);
    event.off(goneKey);
    event.offAll();
  });
  const goneKey = event.on(gone);
  event.on(last);
  event.trigger({});
  event.trigger({});
  // `trigger` listed its keys before `late` was added, `gone` was deleted from the map it reads,
  // and `last` is still in there. The second pass finds the new, empty map.
  expect([late, gone, last].map(({ mock }) => mock.calls.length)).toEqual([0, 0, 1]);
});
