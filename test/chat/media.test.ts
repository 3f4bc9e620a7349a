/*
 * Checks sound, film and reactions by what really changes in the page, not merely by a control
 * being there. Each test opens the conversation it needs, so none relies on where the one before
 * it stopped. Only the reaction needs the colleague's page, where the same message must show the
 * same name.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { openWithColleague, rowOf } from '../tools/opened';
import type { Writer } from '../tools/two-people';

let colleague: Writer;
let page: Page;

beforeAll(async () => {
  const opened = await openWithColleague();
  ({ colleague, page } = opened);
  // Handed to Vitest to be called when the tests are over.
  return opened.close;
});

const open = (name: string) => rowOf(page, name).click();

test('what a phone has recorded plays to its end', async () => {
  await open('李四');
  const phone = page.locator('.msg-audio').first();
  // Voice messages are only loaded when they are in view.
  await phone.scrollIntoViewIfNeeded();
  await phone.getByTitle('播放').click();
  // The button changes its title while the voice plays, so finding this one means that playing has
  // begun.
  await phone.getByTitle('暂停').waitFor();
  // Shows that the time moves on as well. It has to be seen while the voice is still playing,
  // hence the polling.
  await expect.poll(() => phone.locator('small').textContent()).toBe('00:01');
  // It lasts three seconds, and then shows its length again.
  await phone.getByTitle('播放').waitFor();
  await expect.poll(() => phone.locator('small').textContent()).toBe('00:03');
});

test('a film plays over the window until Esc', async () => {
  await open('王小明');
  await page.locator('.msg-video-box').last().click();
  const film = page.locator('.video-player video');
  // A film that is loaded but stands still stays at 0, so only a time above that proves it plays.
  await expect
    .poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(0);
  await page.keyboard.press('Escape');
  await film.waitFor({ state: 'detached' });
});

test('both sides see a reaction at once', async () => {
  await open('李四');
  const text = '评审改到 302 会议室，三点开始';
  const message = page.locator('.im-content-list-item', { hasText: text });
  await message.hover();
  await message.getByTitle('表情回复').click();
  await page.locator('.emoji-reply-panel').getByTitle('收到').first().click();
  await message.locator('.inc-me', { hasText: '张三' }).waitFor();
  // The colleague's list names this conversation by the uid of the person on the other side, which
  // is known only to the page of that person.
  const own = await page.evaluate(() =>
    globalThis.__zxMainStore__?.state.loginInfo.loginInfo.get('uid'),
  );
  await colleague.page.locator(`.im-session-list li[data-sid="${own}"]`).click();
  const theirs = colleague.page.locator('.im-content-list-item', { hasText: text });
  await theirs.locator('.emoji-reply-item', { hasText: '张三' }).waitFor();
});
