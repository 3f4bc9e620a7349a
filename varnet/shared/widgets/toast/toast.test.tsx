// @vitest-environment jsdom
import { act } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isResSuccess, requestTip } from '../request-tip';
import { toast } from './index';

// React looks for this flag before it accepts `act`; without it, updates log warnings.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });

beforeEach(() => vi.useFakeTimers());
// The box lives on `globalThis`, so it outlasts a test. Clearing the variable after `destroy`
// makes the next toast build a new box; otherwise it would go into the one that was unmounted.
afterEach(() => {
  act(() => globalThis._zxToasts?.box.destroy());
  globalThis._zxToasts = undefined;
  vi.useRealTimers();
});

/**
 * Leaves out notices in their closing animation: they are still in the document for 300 ms but no
 * longer count as shown.
 */
const shown = () =>
  [...document.querySelectorAll('.message-notice-wrap:not(.message-notice-closed)')].map(
    (notice) => notice.textContent,
  );
const later = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
/**
 * The async form of `act` also waits for the effects that start the timers.
 */
const doing = (action: () => void) => act(async () => action());

test('a third toast pushes the oldest out at once', async () => {
  await doing(() => {
    toast.info({ content: 'a' });
    toast.error({ content: 'b', animate: true });
    toast.success({ content: 'c' });
  });
  // `add` keeps the last one of the list and appends the new one: [a], [a, b], [b, c]. The oldest
  // skips the closing animation.
  expect(shown()).toEqual(['b', 'c']);
  expect(document.querySelectorAll('.message-notice-wrap')).toHaveLength(2);
});

test('a toast closes after its seconds and then leaves', async () => {
  await doing(() => toast.info({ content: 'a', duration: 3 }));
  await later(2999);
  expect(shown()).toEqual(['a']);
  // 2999 + 1 ms make up the 3 seconds; the element itself goes 300 ms later.
  await later(1);
  expect(shown()).toEqual([]);
  expect(document.querySelector('.message-notice-closed')).not.toBeNull();
  await later(300);
  expect(document.querySelector('.message-notice-wrap')).toBeNull();
});

test('without seconds it stays until its closer or its button', async () => {
  let close = () => {};
  await doing(() => {
    close = toast.loading({ content: 'a' });
    toast.info({ content: 'b', closable: true, animate: true });
  });
  await later(60_000);
  expect(shown()).toEqual(['a', 'b']);
  // The second call finds no notice with that key and changes nothing, so a closer may be called
  // twice.
  await doing(() => {
    close();
    close();
  });
  expect(document.querySelectorAll('.message-notice-wrap')).toHaveLength(1);
  // This toast has `animate`, so its button only marks it as closed and the element stays for now.
  await doing(() => document.querySelector<HTMLElement>('.btn-close')?.click());
  expect(document.querySelector('.message-notice-closed')).not.toBeNull();
});

/**
 * "message-notice message-notice-error" splits into "message-notice " and "error", and the second
 * part is the kind.
 */
const kind = () => document.querySelector('.message-notice')?.className.split('message-notice-')[1];

// A numeric 0 counts as success here, unlike in `isResSuccess`, which the last test pins down.
test.each([
  [{ errMsg: 'x', errCode: '0' }, 'success', 'x'],
  [{ errMsg: 'x', errCode: 0 }, 'success', 'x'],
  [{ errMsg: 'x', errCode: '5', subMsg: 'why' }, 'error', 'x（why） '],
  [{ errMsg: 'x', errStatus: 'warning' }, 'warning', 'x'],
  [{ errType: 'setAtAll', errCode: '5' }, 'error', '“@所有人”权限修改失败'],
] as const)('the result %j', async (options, status, text) => {
  await doing(() => requestTip.show(options));
  expect(kind()).toBe(status);
  expect(shown()).toEqual([text]);
  await later(3300);
  expect(shown()).toEqual([]);
});

test('a result replaces the last one, unless both are wanted', async () => {
  await doing(() => requestTip.show({ errMsg: 'a', keep: true }));
  await later(60_000);
  await doing(() => requestTip.show({ errType: 'createGroup', errCode: '0' }));
  expect(shown()).toEqual([]); // the last one goes, and a success without a text shows nothing
  await later(300);
  await doing(() => {
    requestTip.show({ errMsg: 'b' });
    requestTip.show({ errMsg: 'c', once: false });
  });
  expect(shown()).toEqual(['b', 'c']);
  // Without an argument it takes away the last result, "c"; "b" is no longer tracked and stays.
  await doing(() => requestTip.setRequest());
  expect(shown()).toEqual(['b']);
  expect(requestTip.getRequest()).toBeUndefined();
});

// A second argument names a further code that counts as success.
test('only the text "0" is a success', () => {
  expect(isResSuccess({ res: { err_code: '0' } })).toBe(true);
  expect(isResSuccess({ err_code: 0 })).toBe(false);
  expect(isResSuccess(undefined)).toBe(false);
  expect(isResSuccess({ err_code: '10005009' }, '10005009')).toBe(true);
});
