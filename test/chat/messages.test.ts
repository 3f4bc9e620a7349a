/*
 * Drives one running client while a colleague writes to it from a second page, and checks what the
 * client shows, opens and saves. Messages go out through the colleague's page, appear in the
 * client's page, and whatever the client opens outside itself is read back through
 * client.opened(). The client, its page and the list of requests to the stranger are shared, so a
 * test starts with the conversation, downloads and records that the one before it left behind. The
 * second test, for one, writes into the chat that the first one opened.
 */
import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { SAMPLE } from '../../server/index';
import type { Client } from '../tools/launch';
import { openWithColleague, rowOf } from '../tools/opened';
import type { Writer } from '../tools/two-people';

/** A stranger's server, which would learn from requests who reads its messages. */
const asked: string[] = [];
/**
 * Notes the address of a request and answers with an empty response, so that a request doesn't
 * hang and the list alone tells whether one came.
 */
const stranger = createServer(({ url = '' }, response) => {
  asked.push(url);
  response.end();
});
let site: string;

let colleague: Writer;
let client: Client;
let page: Page;

beforeAll(async () => {
  // Port 0 lets the system pick a free one. The address can be read only once the server listens,
  // hence the promise around the callback.
  await new Promise<void>((done) => stranger.listen(0, '127.0.0.1', done));
  site = `http://localhost:${(stranger.address() as AddressInfo).port}`;
  const opened = await openWithColleague();
  ({ client, colleague, page } = opened);
  // Vitest runs a function returned from beforeAll after the last test of the file, so closing
  // stands next to opening.
  return async () => {
    await opened.close();
    stranger.close();
  };
});

const open = (name: string) => rowOf(page, name).click();
/**
 * Takes the newest match, as hasText also finds a text that is only part of a message.
 */
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text }).last();

/**
 * The session is the uid of the sample user, so the message lands in his chat with the colleague.
 * The values go into the page as an argument, since the evaluated function can't see variables of
 * the test.
 */
const send = (messageType: string, value: unknown) =>
  colleague.page.evaluate((one) => window.sending.sendMessages(one), {
    sessionId: SAMPLE.uid,
    messageType,
    value,
  });

test('a hostile message runs nothing, asks no stranger, and leads nowhere', async () => {
  const steal = 'top.stolen = 1';
  const markup = `<img src="${site}/markup" onerror="${steal}"><svg onload="${steal}">`;
  // Tries several ways out of the markup at once: mid would close an attribute and begin a tag,
  // url points to the stranger, and the height is below zero.
  const picture = {
    mid: '"><img src=x>',
    url: `${site}/picture`,
    width: 9,
    height: -9,
    ext: 'png',
  };
  await open('李四');
  await send('1', { val: markup });
  await send('4', picture);
  await send('19', [
    { key: 'txt', val: markup },
    { key: 'img', ...picture },
  ]);
  // The title is replaced when the card is sent, so that the card can be found by a plain text,
  // while its content keeps the markup.
  const card = { url: `javascript:${steal}`, icon: `${site}/icon`, title: markup, content: markup };
  await send('8', { ...card, title: '看这里' });
  await message('看这里').locator('.msg-card').click();
  // That something does not happen can't be polled for, so late requests and handlers get half a
  // second to show up.
  await page.waitForTimeout(500);
  expect(await page.evaluate(() => Reflect.has(window, 'stolen'))).toBe(false);
  // Compared as a pair, so that a failure shows both the requests made and the things opened.
  expect([asked, await client.opened()]).toEqual([[], []]);
  // Matches only if the markup stands there as readable text. Had it become elements, no message
  // would contain these characters.
  expect(await message(markup).count()).toBe(1);
});

test('a link opens outside the client', async () => {
  await send('1', { val: `说明在 ${site}/page 里` });
  await message('说明在').getByRole('link').click();
  await expect
    .poll(() => client.opened())
    .toContainEqual({ action: 'openExternal', target: `${site}/page` });
  // The list still covers the first test too: neither the message nor the click on its link made
  // the client fetch anything from the stranger itself.
  expect(asked).toEqual([]);
});

test('a picture opens large, and those before it follow', async () => {
  await open('桌面端项目组');
  const picture = page.locator('.msg-bubble-body-img .pic-frame').last();
  // Pictures are only loaded when they are in view.
  await picture.scrollIntoViewIfNeeded();
  // While the picture is a placeholder, a click only loads it.
  await expect.poll(() => picture.getAttribute('class')).not.toContain('img-placeholder');
  await picture.click();
  const viewer = await client.page('pic-preview');
  // Reads the address anew at each call, as the viewer changes the picture some time after the key
  // is pressed.
  const shown = () => viewer.locator('.picture img').getAttribute('src');
  await expect.poll(shown).toContain('fid=sample-venue');
  await viewer.keyboard.press('ArrowLeft');
  await expect.poll(shown).toContain('sample-photo');
  await viewer.keyboard.press('Escape');
});

test('a picture in a text has its room when nobody has said how large it is', async () => {
  await open('李四');
  await send('19', [
    { key: 'txt', val: '没有尺寸' },
    { key: 'img', mid: 'sample-photo', ext: 'png' },
    { key: 'img', mid: 'nowhere', ext: 'png' },
  ]);
  const frames = message('没有尺寸').locator('.mixed-img-item');
  // Measured again at each try, because the first frame gets its final width only when its picture
  // has loaded. The second keeps 120 pixels.
  const widths = () =>
    frames.evaluateAll((all) => all.map((frame) => frame.getBoundingClientRect().width));
  // One as large as a large picture may be, one that never comes.
  await expect.poll(widths).toEqual([320, 120]);
});

test('a file is fetched, opened from the disk, and fetched again once it is gone there', async () => {
  await open('李四');
  const file = page.locator('.msg-file', { hasText: '测试用例与排期' });
  await file.getByText('下载', { exact: true }).click();
  await file.getByText('打开文件', { exact: true }).click();
  // Gives undefined until a file has been opened, which toMatchObject rejects, so the poll goes
  // on.
  const opened = async () => (await client.opened()).find(({ action }) => action === 'openPath');
  await expect.poll(opened).toMatchObject({ target: expect.stringContaining('测试用例') });
  // Removes the file behind the client's back. The next click on 打开文件 must then bring back 下载, and
  // waitFor fails the test if it doesn't.
  rmSync(String((await opened())?.target));
  await file.getByText('打开文件', { exact: true }).click();
  await file.getByText('下载', { exact: true }).waitFor();
});

test('the files of several messages are saved into one folder', async () => {
  await open('桌面端项目组');
  const picture = page.locator('.msg-bubble-body-img .pic-frame').last();
  const file = page.locator('.msg-file').last();
  await file.click({ button: 'right', position: { x: 5, y: 5 } });
  await page.getByRole('menuitem', { name: '多选', exact: true }).click();
  // A locator given as has is looked up within each message, so any message with a picture fits.
  // The last() after it picks the newest of them.
  await page
    .locator('.im-content-list-item', { has: picture })
    .last()
    .getByTitle('点击选择本条消息')
    .click();
  // The folder has to exist and be handed over as the answer before saving begins. It starts
  // empty, so the two entries at the end are the picture and the file.
  const folder = join(client.home, 'several');
  mkdirSync(folder);
  await client.answer([folder]);
  await page.locator('.multi-buttons').getByRole('button', { name: '更多' }).click();
  await page.getByTitle('保存选中消息中的文件').click();
  await page.getByText('批量保存完毕。').waitFor();
  expect(readdirSync(folder)).toHaveLength(2);
});

test('the list of downloads opens what is there, and says what is gone', async () => {
  await open('李四');
  const file = page.locator('.msg-file', { hasText: '测试用例与排期' });
  // The button says 下载 again because the earlier test deleted its download from the disk.
  await file.getByText('下载', { exact: true }).click();
  await file.getByText('打开文件', { exact: true }).waitFor();
  await page.getByRole('button', { name: '设置', exact: true }).click();
  await page.getByRole('menuitem', { name: '偏好设置' }).click();
  await page.getByRole('button', { name: '下载记录' }).click();
  const record = page.locator('.download-records li', { hasText: '测试用例与排期' });
  await record.getByRole('button', { name: '打开文件', exact: true }).click();
  // Looks from the end, since the list may still hold an openPath from an earlier test.
  const opened = async () =>
    (await client.opened()).findLast(({ action }) => action === 'openPath');
  // The record shows the full path, which serves both as the expected target and as the file to
  // delete.
  const path = await record.locator('.download-file small').textContent();
  await expect.poll(opened).toMatchObject({ target: path });
  rmSync(String(path));
  await record.getByRole('button', { name: '打开文件夹' }).click();
  await record.getByText('文件已被移动或删除').waitFor();
  await record.getByRole('button', { name: '删除记录' }).click();
  await record.waitFor({ state: 'detached' });
  // The list of downloads was opened from the preferences, so it is closed first.
  for (const dialog of ['下载记录', '偏好设置']) {
    await page.getByRole('dialog', { name: dialog }).getByRole('button', { name: '关闭' }).click();
  }
});

test('answers that all say the same fold into the first, and open again', async () => {
  await open('李四');
  // Sent one by one to keep their order: 好的 comes first and stays, and the other two fold into it,
  // hence the 2 in the names of both buttons.
  for (const val of ['好的', '收到', '收到！']) await send('1', { val });
  await page.getByRole('button', { name: '展开折叠的2条消息' }).click();
  await message('收到！').waitFor();
  await page.getByRole('button', { name: '折叠相似的2条消息' }).click();
  await message('收到！').waitFor({ state: 'hidden' });
  await message('好的').waitFor();
});
