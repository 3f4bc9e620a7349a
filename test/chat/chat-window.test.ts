/*
 * Drives the chat window in a real browser against a running server and checks group settings, the
 * member list, the pin switch, marked messages and what happens after removal from a group. One
 * server and one page, opened before the first test, serve them all, so the order of the tests
 * matters: the first renames the group to 桌面端, and the later tests that open it look for that
 * name. Where a failure is needed, the test prepares the server's answer first and then acts on
 * the page.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { RunningServer } from '../../server/index';
import { openInBrowser, rowOf } from '../tools/opened';

const GROUP = '桌面端项目组';

let server: RunningServer;
let page: Page;

beforeAll(async () => {
  const opened = await openInBrowser();
  ({ server, page } = opened);
  // Vitest calls a function that beforeAll returns once the tests are done, so this hands over the
  // teardown.
  return opened.close;
});

const row = (name: string) => rowOf(page, name);
const drawer = (name: string) => page.getByRole('complementary', { name, exact: true });
/**
 * The text matches as a substring and can occur in several messages; the last one on the page is
 * meant.
 */
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text }).last();
const button = (name: string) => page.getByRole('button', { name, exact: true });

/** A picture of the given size, as a file to be chosen. */
const picture = (width: number, height: number) =>
  page.evaluate(
    async ([wide, high]) => {
      // The picture is drawn inside the page, where a canvas and a PNG encoder are at hand.
      const canvas = new OffscreenCanvas(wide, high);
      const pen = canvas.getContext('2d');
      if (pen) pen.fillStyle = 'teal';
      pen?.fillRect(0, 0, wide, high);
      const data = await canvas.convertToBlob({ type: 'image/png' });
      // A plain array of numbers survives the way from the page to the test, where the caller
      // makes a Buffer of it.
      return [...new Uint8Array(await data.arrayBuffer())];
    },
    [width, height] as [number, number],
  );

test('a manager renames the group, gives it a picture and a notice, and finds who is outside', async () => {
  await row(GROUP).click();
  await page.getByTitle(`名称：${GROUP}`).click();
  const settings = drawer('设置');
  await settings.getByText('群主', { exact: true }).waitFor();

  await settings.getByRole('button', { name: '编辑群名称' }).click();
  // The old name is selected so that typing replaces it instead of adding to it.
  await page.keyboard.press('Control+a');
  await page.keyboard.type('桌面端');
  await page.keyboard.press('Enter');
  await row('桌面端').waitFor();
  await settings.getByTitle('桌面端', { exact: true }).waitFor();

  const buffer = Buffer.from(await picture(1200, 800));
  const file = { name: 'group.png', mimeType: 'image/png', buffer };
  await settings.getByLabel('编辑群头像').last().setInputFiles(file);
  await page.locator('.cropper-view-box').waitFor();
  await button('确定').click();
  // Fetches the picture that the title shows and decodes it, so the real pixels count and not the
  // size of the element. Until there is a picture the answer is an empty string, and the poll goes
  // on. The 1200x800 source has to come out as a 700x700 square.
  const uploaded = () =>
    page.evaluate(async () => {
      const shown = document.querySelector<HTMLImageElement>('.group-title img')?.src;
      if (!shown) return '';
      const data = await fetch(shown).then((answer) => answer.blob());
      const { width, height } = await createImageBitmap(data);
      return `${width}x${height}`;
    });
  await expect.poll(uploaded).toBe('700x700');

  await settings.getByRole('button', { name: '群聊公告' }).click();
  await button('编辑').click();
  expect(await button('发布').isDisabled()).toBe(true);
  await page.getByRole('textbox', { name: '请输入要发布的群公告内容' }).fill('周五不发版');
  await button('发布').click();
  await settings.getByTitle('周五不发版').waitFor();

  const members = settings.locator('.setting-group-detail-member-item');
  // The number before the search is what must come back once the search is cleared.
  const all = await members.count();
  await settings.getByRole('textbox', { name: '搜索联系人' }).fill('noah');
  await expect.poll(() => members.count()).toBe(1);
  await settings.getByRole('button', { name: '清空' }).click();
  await expect.poll(() => members.count()).toBe(all);
  await page.keyboard.press('Escape');
  await settings.waitFor({ state: 'detached' });
});

test('a window that grows shows more members at once', async () => {
  // The width stays at 950 in both sizes, so the height alone decides how many members fit.
  const [before, { width }] = [page.viewportSize(), { width: 950 }];
  await page.setViewportSize({ width, height: 500 });
  await row('全员公告').click();
  await page.getByTitle('名称：全员公告').click();
  const list = drawer('设置').locator('.member-list');
  const members = list.locator('.setting-group-detail-member-item');
  await members.first().waitFor();
  await page.setViewportSize({ width, height: 1600 });
  // `aria-setsize` states the length of the whole list, not the number of items present, so the
  // count of rendered items can be measured against it.
  const all = Number(await members.first().getAttribute('aria-setsize'));
  await expect.poll(() => members.count()).toBe(all);
  await page.keyboard.press('Escape');
  if (before) await page.setViewportSize(before);
});

test('a switch that the server refuses goes back', async () => {
  await row('李四').click();
  await button('聊天设置').click();
  const pinned = page.getByRole('switch', { name: '聊天置顶' });
  // One request is refused. The first click therefore ends at "false", while the second is
  // answered as usual and sticks.
  server.answerOnce('im/session/update', { err_code: '31' });
  await pinned.click();
  await expect.poll(() => pinned.getAttribute('aria-checked')).toBe('false');
  await pinned.click();
  await expect.poll(() => row('李四').getAttribute('class')).toContain('is-top');
  expect(await pinned.getAttribute('aria-checked')).toBe('true');
  // A press on the messages closes the drawer.
  await page.locator('.im-content-list').click({ position: { x: 5, y: 5 } });
  await drawer('设置').waitFor({ state: 'detached' });
});

test('marked messages are found again, and lose their mark for everybody', async () => {
  await row('桌面端').click();
  await button('标记信息').click();
  const marks = drawer('标记').getByRole('listitem');
  // One mark is taken away below and another is needed for the jump to its message, so there must
  // be at least two.
  await expect.poll(() => marks.count()).toBeGreaterThan(1);
  const before = await marks.count();
  await marks.last().getByRole('button', { name: '取消标记' }).click();
  await button('确定').click();
  await expect.poll(() => marks.count()).toBe(before - 1);

  // The text is read before the jump, because the drawer and its list go away with it.
  const text = await marks.last().locator('.msg-copy-el').innerText();
  await marks.last().getByRole('button', { name: '定位到消息所在位置' }).click();
  await drawer('标记').waitFor({ state: 'detached' });
  await message(text).waitFor();
});

test('somebody who was taken out of a group reads why, and its conversation goes', async () => {
  await row('李四').click();
  server.answerOnce('im/group/getMemberGroupInfo', { err_code: '10005001' });
  // Marks the stored details of all groups as requested long ago, so that opening the group asks
  // the server again and meets the refusal prepared above.
  await page.evaluate(() => {
    const { groupInfo } = globalThis.__zxImStore__?.state.group ?? {};
    const { mergeGroupInfo } = globalThis.__zxImStore__?.action.group ?? {};
    for (const id of groupInfo?.keys() ?? []) mergeGroupInfo?.(id, { reqTs: 1 });
  });
  await row('桌面端').click();
  await page.getByText('群聊桌面端已被解散').waitFor();
  await page.keyboard.press('Escape');
  await row('桌面端').waitFor({ state: 'detached' });
});
