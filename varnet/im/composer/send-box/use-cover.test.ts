// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startStore } from '../../store/store.fake';
import type { RichValue } from '../editor';

await startStore();
const { useCover } = await import('./use-cover');

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  window._msgInputCom = null;
});

const value: RichValue = { txt: 'a', msgs: [], at: [], quote: null, modifyInfo: { id: '7' } };

// The cover lasts 1000 ms. A refusal at 100 ms brings the words back, unless typing at 50 ms has
// ended the cover before. At 1100 ms the wait has already won the race, and the refusal is
// ignored.
test.each([
  ['is refused at once', true, 100, 0],
  ['is refused when the user has written on', false, 100, 50],
  ['is refused late', false, 1100, 0],
])('the words of an edit that %s come back: %s', async (_what, isBack, refusedAt, typedAt) => {
  const insertRichValue = vi.fn();
  // Focused and with no input method at work, so that only the timing decides whether the words
  // return.
  const editor = { state: {}, hasFocus: () => true, inputting: false, insertRichValue };
  Object.assign(window, { _msgInputCom: editor });
  const { result } = renderHook(useCover);
  const isSaved = new Promise<boolean>((done) => setTimeout(() => done(false), refusedAt));
  act(() => void result.current.cover({ value, isSaved }));
  expect(result.current.isCovered).toBe(true);
  if (typedAt) {
    await act(() => vi.advanceTimersByTimeAsync(typedAt));
    // Stands for the user writing on: the send box calls end() on each change in the editor.
    act(() => result.current.end());
    expect(result.current.isCovered).toBe(false);
  }
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(result.current.isCovered).toBe(false);
  expect(insertRichValue.mock.calls).toEqual(isBack ? [[value]] : []);
});
