/*
 * Checks that an answer of `fromHere` or `choosePlace` turns false once the place or the user
 * changes, whichever copy of the module made the change.
 */
import { expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import { choosePlace, fromHere } from './here';

test('every module of the page asks about the same place', async () => {
  const isStillHere = fromHere();
  // Makes the import below run the module anew, as a second copy. Both find the one token on
  // `globalThis`.
  vi.resetModules();
  const otherModule = await import('./here');
  expect(isStillHere()).toBe(true);
  const isThere = otherModule.choosePlace();
  expect([isStillHere(), isThere()]).toEqual([false, true]);
  choosePlace();
  expect(isThere()).toBe(false);
});

test('another user is nowhere that this one has been', () => {
  fakePage({ login: { uid: '1' } });
  const isStillHere = fromHere();
  fakePage({ login: { uid: '2' } });
  expect(isStillHere()).toBe(false);
  clearPage();
});
