// @vitest-environment jsdom
import { act } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import { forwardMsg2H5App } from './to-app';

// The dialog isn't drawn by the tests themselves, so they empty the body by hand. Otherwise a
// search for a button or a text could find one from the test before.
afterEach(() => {
  clearPage();
  document.body.replaceChildren();
  globalThis._zxToasts = undefined;
});

// The test page has no layout.
Element.prototype.scrollIntoView = () => {};

const msg = { dt: [{ txt: { v: '好' } }], r: { type: '1' }, u: { uid: '5' } };
const app = (key: string, app_id?: string) => ({ key, app_id, title: `${key}组`, mark: 0 });
/**
 * The first has no app_id, so its key would serve as its id.
 */
const TEAMS = [app('团队'), app('设计', '7'), app('测试', '8')];

/**
 * The answer is a promise that stays open while the dialog waits, so a test with several apps has
 * to press keys before it awaits it.
 */
function start(navs: ReturnType<typeof app>[]) {
  const openH5AppById = vi.fn();
  const mainInfo = { getForwardNavsList: () => navs, openH5AppById };
  const page = fakePage({ action: { mainInfo } });
  return { ...page, answer: forwardMsg2H5App(msg), openH5AppById };
}

const button = (text: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === text);
/**
 * Sent from the body, as the list listens to the page and not to a field. The async act lets React
 * finish drawing, so the next key meets the new state.
 */
const press = (key: string) =>
  act(
    async () =>
      void document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })),
  );

test.each([
  ['a single app gets the message at once', [app('设计', '7')], '7', ''],
  ['nobody is asked where there is no app', [], undefined, '您暂时没有可以'],
  ['an app without a name of its own gets nothing', [app('')], undefined, '应用数据异常'],
])('%s', async (_name, navs, expected, told) => {
  const { answer, openH5AppById } = start(navs);
  expect(await answer).toBe(expected);
  await vi.waitFor(() => expect(document.body.textContent).toContain(told));
  const handed = { action: 'PELLIN_MSG_FORWARD', msg };
  // Comparing the whole list of calls also catches a second call, or any call at all where the
  // message is refused.
  expect(openH5AppById.mock.calls).toEqual(expected ? [[expected, handed]] : []);
});

test('of several apps one is chosen by the keys, and the last choice counts', async () => {
  const { answer, openH5AppById } = start(TEAMS);
  // The highlight is on the first row already and stays there, so the first Enter chooses that
  // one, the second takes it back and the third chooses it again.
  await press('ArrowUp');
  await press('Enter');
  expect(button('确定')?.disabled).toBe(false);
  await press('Enter');
  expect(button('确定')?.disabled).toBe(true);
  await press('Enter');
  // Three steps down from row 0 end at row 2, the last. Enter there replaces the earlier choice,
  // which leaves the id 8.
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter']) await press(key);
  await act(async () => button('确定')?.click());
  expect(await answer).toBe('8');
  expect(openH5AppById).toHaveBeenCalledOnce();
});

test.each([
  ['Esc', ({ esc }: ReturnType<typeof start>) => esc.press()],
  ['the end of the login', ({ bus }: ReturnType<typeof start>) => bus.emit('logout')],
])('%s forwards nothing', async (_name, leave) => {
  const page = start(TEAMS);
  // An app is chosen before leaving, to show that a choice without the confirming button counts
  // for nothing.
  await press('Enter');
  await act(async () => leave(page));
  expect(await page.answer).toBeUndefined();
  expect(page.openH5AppById).not.toHaveBeenCalled();
});
