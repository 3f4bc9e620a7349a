/*
 * Checks that pages of the client run no script that arrives as markup, and that loading the main
 * page brings no Content Security Policy message. One server and one logged-in client serve both
 * tests. The first puts snippets into three pages, each of which would set a property on the top
 * window, and then looks for that property; the second reloads the main page and gathers what the
 * console says.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../server/index';
import type { Client } from './launch';
import { FRAME, MAIN_PAGE, startLoggedIn } from './login-screen';

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  ({ client, page } = await startLoggedIn(server, { system: 'windows 10.0.19045' }));
});

afterAll(async () => {
  await client?.close();
  await server?.close();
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
      // Loading and error events come later than the insertion, so a look at once would prove
      // nothing.
      await new Promise((resolve) => setTimeout(resolve, 500));
      document.getElementById('sent')?.remove();
      return Reflect.has(window, 'stolen');
    }, hostileMarkup());
    // The address stands on both sides so that a failure names the page.
    expect([address, isStolen]).toEqual([address, false]);
  }
});

test('the client keeps to its own policy', async () => {
  const refused: string[] = [];
  page.on('console', (message) => {
    if (message.text().includes('Content Security Policy')) refused.push(message.text());
  });
  // The listener is already in place here, or messages from the loading would be missed.
  await page.reload();
  await page.waitForSelector(FRAME);
  await page.waitForTimeout(500);
  expect(refused).toEqual([]);
});
