/*
 * Drives the picture viewer of a launched client from its main page, then checks how a part of
 * that page is cropped into a picture. A local HTTP server hands out drawings of known sizes, and
 * `OPENER`, run inside the main page, sends them to the viewer one at a time and notes in
 * `window.heard` what comes back. The tests share one client and one viewer window, and run in
 * order: each goes on from the state in which the one before left the viewer, the noted events and
 * the main page.
 */
import { readFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Client, launch } from '../tools/launch';
import { openPlainPage } from '../tools/plain-page';

/**
 * Width and height of each picture; its place in the list is also its path on the server. The
 * first fits into the viewer as it is, the second is too wide and the third too high.
 */
const SIZES = [
  [600, 400],
  [2000, 500],
  [300, 900],
];

/**
 * The server sends this text and the saving test compares the saved file with it, so the same size
 * must give the same text each time.
 */
const drawing = ([width, height]: number[]) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="50%" height="100%" fill="teal"/></svg>`;

/** Does what the main page's picture opener does: keeps the list, and answers each turn of the page. */
const OPENER = `(pictures) => {
  const { send, hostChannel } = window.zxBridge;
  let current = 0;
  const record = () => ({
    url: pictures[current],
    status: 'done',
    isMultiple: true,
    isFirstImg: current === 0,
    isLastImg: current === pictures.length - 1,
  });
  window.heard = [];
  hostChannel.on('pic-preview-evt', (_event, { action, data }) => {
    window.heard.push(data ?? action);
    if (action !== 'turnThePage') return;
    current += data === 'up' ? -1 : 1;
    send('openPicPreview', { datas: record(), tag: 'turnThePage' });
  });
  window.openPictures = (width, height) => {
    current = 0;
    return send('openPicPreview', { datas: record(), width, height });
  };
}`;

let server: Server;
let client: Client;
let main: Page;

beforeAll(async () => {
  server = createServer(({ url = '' }, response) => {
    // The path "/2" finds the third size, while "/3" or "/x" finds none and ends as a 404 with an
    // empty body.
    const size = SIZES[Number(url.slice(1))];
    response.setHeader('Access-Control-Allow-Origin', '*');
    response.setHeader('Content-Type', 'image/svg+xml');
    response.statusCode = size ? 200 : 404;
    response.end(size && drawing(size));
  });
  // With port 0 the system picks a free port, so the addresses of the pictures can only be built
  // after this.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  client = await launch({ system: 'windows 10.0.19045' });
  main = await openPlainPage(client);
  const pictures = SIZES.map((_, index) => `http://127.0.0.1:${port}/${index}`);
  await main.evaluate(`(${OPENER})(${JSON.stringify(pictures)})`);
});
afterAll(async () => {
  // If the setup fails halfway, one of these may not exist yet, and an error here would only add
  // to the real one.
  await client?.close();
  server?.close();
});

/**
 * Emptying the list while reading it gives each caller just what came since the last call. Polling
 * this suits a single expected event only, as a failed attempt has already taken away what it saw.
 */
const heard = () => main.evaluate('window.heard.splice(0)');

async function viewerWindow() {
  // There may be one viewer window at most, however often a picture is opened. Without one the
  // result is undefined, hence the `?.` where it is used.
  const [viewer, ...others] = (await client.windows()).filter(({ url }) =>
    url.includes('pic-preview'),
  );
  expect(others).toEqual([]);
  return viewer;
}

/** The size in which a picture shows, once it does. */
async function shown(viewer: Page, picture: number): Promise<number[]> {
  // The address ends in the picture's number, so this waits for that very picture and not for the
  // one shown before. Client sizes leave CSS transforms out of account: a turned picture keeps its
  // two numbers in the same order.
  const image = viewer.locator(`.picture img[src$="/${picture}"]`);
  await image.waitFor();
  return image.evaluate((element) => [element.clientWidth, element.clientHeight]);
}

test('the viewer pages through three pictures, changes and saves them', async () => {
  // Openings while the window is being made wait for it.
  await main.evaluate('Promise.all([openPictures(600, 400), openPictures(600, 400)])');
  const viewer = await client.page('pic-preview');
  expect(await shown(viewer, 0)).toEqual([600, 400]);
  expect(await viewerWindow()).toMatchObject({
    bounds: { width: 800, height: 600 },
    isVisible: true,
  });

  // There is nothing before the first picture.
  await viewer.keyboard.press('ArrowLeft');
  // Gives a wrongly sent "up" the time to arrive; the list of heard events below must hold two
  // "down" and nothing else.
  await viewer.waitForTimeout(200);
  await viewer.keyboard.press('ArrowRight');
  // 2000 by 500 is limited by the width of 800: a factor of 0.4 makes it 800 by 200.
  expect(await shown(viewer, 1)).toEqual([800, 200]);
  await viewer.waitForTimeout(200);
  await viewer.click('[title="下一张"]');
  // 300 by 900 is limited by the height: the window's 600 leave 558 for the picture, a factor of
  // 0.62, and 300 × 0.62 is 186.
  expect(await shown(viewer, 2)).toEqual([186, 558]);
  expect(await heard()).toEqual(['down', 'down']);
  expect(await viewer.isDisabled('[title="已经是最后一张了"]')).toBe(true);

  await viewer.click('[title="放大"]');
  expect((await shown(viewer, 2))[1]).toBe(Math.round(558 * 1.2));
  // Zooming keeps the point under the mouse in its place.
  const box = () =>
    viewer.locator('.picture').evaluate((element) => element.getBoundingClientRect().y);
  const before = await box();
  await viewer.mouse.move(400, 142);
  await viewer.mouse.wheel(0, -100);
  // A second step of 1.2 leads from 670 to about 804, so passing 800 means that the wheel has
  // taken effect.
  await expect.poll(async () => (await shown(viewer, 2))[1]).toBeGreaterThan(800);
  // The distance from the mouse to the top edge grows by 1.2 as well: an edge at 42, 100 above the
  // mouse, would move to 142 - 120 = 22. The precision of -1 allows a difference of less than 5
  // pixels.
  expect(await box()).toBeCloseTo(142 - (142 - before) * 1.2, -1);

  // Left and right are what the eye sees, also in a picture that lies on its side.
  await viewer.click('[title="顺时针旋转"]');
  await viewer.click('[title="左右翻转"]');
  const style = await viewer.locator('.picture img').getAttribute('style');
  // CSS scales before it rotates, so the scale works on the picture's own axes. After a quarter
  // turn, its own vertical axis is what the eye sees as left and right.
  expect(style).toContain('rotate: 90deg; scale: 1 -1');

  const file = join(client.home, 'saved.svg');
  await client.answer(file);
  await viewer.click('[title="保存"]');
  await viewer.click('text=打开所在位置');
  expect(readFileSync(file, 'utf8')).toBe(drawing(SIZES[2] ?? []));
  const revealed = { action: 'showItemInFolder', target: file };
  await vi.waitFor(async () => expect(await client.opened()).toContainEqual(revealed));
});

test('a picture that is opened again stands as at its first opening, however it was left', async () => {
  const viewer = await client.page('pic-preview');
  await main.evaluate('openPictures(600, 400)');
  await shown(viewer, 0);
  await viewer.waitForTimeout(200);
  await viewer.keyboard.press('ArrowRight');
  await shown(viewer, 1);
  await viewer.waitForTimeout(200);
  await viewer.keyboard.press('ArrowRight');
  await shown(viewer, 2);

  for (const tool of ['顺时针旋转', '上下翻转', '提取文字'])
    await viewer.click(`[title="${tool}"]`);
  await viewer.locator('.found-text').waitFor();
  // Behind the last picture there is no other: this one stays as it is.
  await main.evaluate(`zxBridge.send('openPicPreview', { datas: {}, tag: 'turnThePage' })`);
  const image = viewer.locator('.picture img');
  // The turn is 90 and not 180 degrees, so the one left by the test before hasn't been added to.
  expect(await image.getAttribute('style')).toContain('rotate: 90deg; scale: -1 1');

  // Without the tag, even empty data counts as a new opening: the picture stays, but its turn,
  // flip and size and the found text are reset.
  await main.evaluate(`zxBridge.send('openPicPreview', { datas: {}, width: 300, height: 900 })`);
  await expect.poll(() => image.getAttribute('style')).toContain('rotate: 0deg; scale: 1;');
  const [, height = 0] = await shown(viewer, 2);
  const area = await viewer.locator('.area').evaluate((element) => element.clientHeight);
  expect(height).toBeLessThanOrEqual(area);
  expect(await viewer.locator('.found-text').isVisible()).toBe(false);
  expect(await heard()).toEqual(['down', 'down']);
});

test('a closed viewer forgets its picture, and the next opening fits the window', async () => {
  const viewer = await client.page('pic-preview');
  await viewer.keyboard.press('Escape');
  // Closing only hides the window; its page lives on, and can still be asked for its pictures
  // below.
  await expect.poll(async () => (await viewerWindow())?.isVisible).toBe(false);
  await expect.poll(heard).toEqual(['closed']);
  expect(await viewer.locator('.picture img').count()).toBe(0);

  await main.evaluate('openPictures(1000, 700)');
  await shown(viewer, 0);
  // The height is the 700 asked for plus the same 42 that the picture lacked in the first test.
  expect(await viewerWindow()).toMatchObject({
    bounds: { width: 1000, height: 742 },
    isVisible: true,
  });
  // A reload of the main page takes the list of pictures with it.
  await main.reload();
  await expect.poll(async () => (await viewerWindow())?.isVisible).toBe(false);
});

test('a part of the main page becomes a picture', async () => {
  await main.waitForFunction('window.zxBridge');
  const crop = (area: object) =>
    main.evaluate(`zxBridge.send('cropMainPage2DataURL', ${JSON.stringify(area)})`);
  const picture = await crop({ x: 10.4, y: '0', width: 30, height: 20 });
  expect(picture).toMatchObject({ errCode: '0', errMsg: 'ok' });
  const { data } = picture as { data: string };
  // In a PNG the width stands at byte 16, after 8 bytes of signature and 4 each for the first
  // chunk's length and name.
  expect(Buffer.from(data.split(',')[1] ?? '', 'base64').readUInt32BE(16)).toBe(30);

  const outside = { errCode: '-1', errMsg: '指定区域错误或超出了UI范围' };
  // An area outside the page or without a width gets this answer; a missing height, below, counts
  // as a wrong parameter instead.
  expect(await crop({ x: 5000, y: 0, width: 30, height: 20 })).toEqual(outside);
  expect(await crop({ x: 0, y: 0, width: 0, height: 20 })).toEqual(outside);
  expect(await crop({ x: 0, y: 0, width: 30 })).toEqual({ errCode: '-1', errMsg: '参数错误' });
});
