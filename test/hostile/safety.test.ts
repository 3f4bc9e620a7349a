import { existsSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { MAIN_PAGE, startLoggedIn, untilLoggedIn } from '../tools/login-screen';

/** Other people's pages: each path holds one. */
const PAGES: Record<string, string> = {
  '/elsewhere': '<title>Elsewhere</title>Elsewhere',
  '/links': `<a href="/elsewhere" target="_top">Top</a>
    <button onclick="top.location = location.origin + '/elsewhere'">Script</button>`,
  '/programs': `<script>location.href = 'program:unasked'</script>
    <a href="mailto:a@b.example">Write</a>
    <button onclick="location.href = 'program:asked'">Start</button>`,
};
const strangers = createServer(({ url = '' }, response) => {
  if (url === '/file') response.setHeader('content-disposition', 'attachment; filename=sent.sh');
  response.writeHead(200, { 'content-type': 'text/html' }).end(PAGES[url]);
});
let site: string;

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  await new Promise<void>((done) => strangers.listen(0, '127.0.0.1', done));
  // Another name than the test server's, so that its frames have a process of their own.
  site = `http://localhost:${(strangers.address() as AddressInfo).port}`;
  server = await startServer();
  ({ client, page } = await startLoggedIn(server, { system: 'windows 10.0.19045' }));
});

afterAll(async () => {
  await client?.close();
  await server?.close();
  strangers.close();
});

/** Every way in which markup could run something, had a message brought it into the page. */
function hostileMarkup(): string {
  const steal = 'top.stolen = true';
  const file = (name: string, content: string): string => {
    writeFileSync(join(client.home, name), content);
    return pathToFileURL(join(client.home, name)).href;
  };
  const script = file('sent.js', steal);
  const sentPage = file('sent.html', `<script>${steal}</script>`);
  return `<img src="nowhere:" onerror="${steal}">
    <svg onload="${steal}"></svg>
    <iframe src="javascript:${steal}"></iframe>
    <iframe src="${sentPage}"></iframe>
    <iframe srcdoc="<script>${steal}</script><script src='${script}'></script>"></iframe>`;
}

test('markup that gets into one of our pages runs nothing', async () => {
  await page.evaluate(() => window.zxBridge?.send('openPicPreview', { datas: {} }));
  await client.movePointer(1212, 788);
  await client.fireTray('mouse-move');
  for (const address of [MAIN_PAGE, 'pic-preview', 'msgbox']) {
    const ours = await client.page(address);
    const isStolen = await ours.evaluate(async (markup) => {
      document.body.insertAdjacentHTML('beforeend', `<div id="sent">${markup}</div>`);
      await new Promise((resolve) => setTimeout(resolve, 500));
      document.getElementById('sent')?.remove();
      return Reflect.has(window, 'stolen');
    }, hostileMarkup());
    expect([address, isStolen]).toEqual([address, false]);
  }
});

/** Opens an address in a window of its own. */
async function openWindow(address: string): Promise<Page> {
  await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), address);
  return client.page(address);
}

test('an app of the workbench may use the camera in its own window before anybody has seen the workbench', async () => {
  const home = `${server.address}/workbench/api`.replace('127.0.0.1', 'localhost');
  const camera = async () => {
    const own = await openWindow(home);
    const name = 'camera' as PermissionName;
    const state = await own.evaluate(
      async (wanted) => (await navigator.permissions.query({ name: wanted })).state,
      name,
    );
    await own.close();
    return state;
  };
  await expect.poll(camera).toBe('granted');
});

test('a page with a policy of its own calls the host as often as it likes', async () => {
  const policy = `<meta http-equiv="Content-Security-Policy" content="default-src 'self'">`;
  PAGES['/strict'] = `${policy}<h1>Strict</h1>`;
  const own = await openWindow(`${site}/strict`);
  await own.locator('h1').waitFor();
  const answers = await own.evaluate(() => {
    const ask = () => window.zxBridge?.clearBeforeClose();
    return Promise.all(Array.from({ length: 500 }, ask));
  });
  expect(answers).toHaveLength(500);
  await own.close();
});

test('the client keeps to its own policy', async () => {
  const refused: string[] = [];
  page.on('console', (message) => {
    if (message.text().includes('Content Security Policy')) refused.push(message.text());
  });
  await page.reload();
  await untilLoggedIn(page);
  await page.waitForTimeout(500);
  expect(refused).toEqual([]);
});

/** Shows somebody's page in a frame, as a web app's is. */
async function frame(path: string): Promise<FrameLocator> {
  await page.evaluate((src) => {
    document.getElementById('stranger')?.remove();
    const frame = Object.assign(document.createElement('iframe'), { id: 'stranger', src });
    frame.style.cssText = 'position:fixed;inset:50px;z-index:9999;background:white';
    document.body.append(frame);
  }, site + path);
  const stranger = page.frameLocator('#stranger');
  await untilDrawn(page, stranger);
  return stranger;
}

test('no click in a frame, and no dropped file, replaces the main page', async () => {
  await page.evaluate('window.isSame = true');
  for (const name of ['Top', 'Script']) {
    const stranger = await frame('/links');
    await stranger.getByText(name).click();
    await stranger.getByText('Elsewhere').waitFor();
  }
  await page.evaluate((file) => void location.assign(file), pathToFileURL(client.home).href);
  await page.waitForTimeout(300);
  expect(await page.evaluate('window.isSame')).toBe(true);
});

test('a web app starts other programs after a click alone, and stays where it is', async () => {
  const before = (await client.opened()).length;
  const app = await frame('/programs');
  const opened = async () => (await client.opened()).slice(before).map(({ target }) => target);
  await app.getByText('Write').click();
  await expect.poll(opened).toEqual(['mailto:a@b.example']);
  // Nobody clicks twice as quickly as a test.
  await page.waitForTimeout(300);
  await app.getByText('Start').click();
  await expect.poll(opened).toEqual(['mailto:a@b.example', 'program:asked']);
  await app.getByText('Start').waitFor();
});

test('a frame saves no file without asking', async () => {
  const folder = await page.evaluate(() => window.zxBridge?.send('getDownloadPath', '7'));
  const link = `/file#fid=1&filename=sent.sh&path=${encodeURIComponent(String(folder))}`;
  PAGES['/saves'] = `<a href="${link}" download>Save</a>`;
  const asked = (await client.asked()).length;
  await (await frame('/saves')).getByText('Save').click();
  await expect.poll(async () => (await client.asked()).slice(asked)).toHaveLength(1);
  expect((await client.asked()).at(-1)).toMatchObject({ options: { title: '另存为' } });
  await client.answer(undefined);
  expect(existsSync(join(String(folder), 'sent.sh'))).toBe(false);
});

test('an app that saves several files has each asked for in turn, and what is too much is said', async () => {
  PAGES['/reports'] = `<button>Save all</button><script>
    document.querySelector('button').onclick = () => {
      for (let month = 1; month <= 7; month += 1) {
        const href = URL.createObjectURL(new Blob(['report']));
        Object.assign(document.createElement('a'), { href, download: month + '.txt' }).click();
        URL.revokeObjectURL(href);
      }
    };
  </script>`;
  const before = (await client.asked()).length;
  const asked = async () =>
    (await client.asked())
      .slice(before)
      .map(({ kind, options }) => ('defaultPath' in options ? options.defaultPath : kind));
  await (await frame('/reports')).getByText('Save all').click();
  await expect.poll(asked).toEqual(['1.txt', 'message']);
  await client.answer(undefined);
  const places = [1, 2, 3, 4, 5].map((month) => join(client.home, `${month}.txt`));
  for (const [index, place] of places.entries()) {
    await expect.poll(asked).toHaveLength(index + 2);
    await client.answer(place);
  }
  await expect.poll(() => places.every(existsSync)).toBe(true);
  expect(await asked()).toEqual(['1.txt', 'message', '2.txt', '3.txt', '4.txt', '5.txt']);
});
