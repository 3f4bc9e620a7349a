import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import type { Client } from '../tools/launch';
import { openClient } from '../tools/opened';
import { addApp, openApp, startProgram, type Visit, type WebProgram } from '../tools/web-program';

// What a test evaluates in a page counts as a click there: these pages act by themselves, and by the mouse.

/** As programs are made whose menu lies in a frame: what the menu's entries do stands in the page around it. */
const OFFICE = `<!doctype html><title>Office</title>
<iframe name="menu" src="/entries" height="300"></iframe><iframe name="content" src="/content"></iframe>
<script>function report(name) { open('/report?' + name, '_blank'); }</script>`;

const ENTRIES = `<!doctype html><base target="content">
<a id="based" href="/content?based">Based</a>
<a id="self" href="/entries?self" target="_SELF">Self</a>
<a id="top" href="/office?top" target="_top">Top</a>
<a id="parent" href="/office?parent" target="_parent">Parent</a>
<button id="report" onclick="parent.report('one'); parent.report('two')">Report</button>
<button id="script" onclick="top.location = '/office?script'">Script</button>
<button id="empty" onclick="window.open(''); window.open('', 'later')">Empty</button>
<form target="_top" method="post" action="/office?form"><input name="text" value="kept"><button id="form">Send</button></form>
<button id="sent" onclick="document.forms[0].submit()">Send</button>`;

/** Sends its form to new windows: at once, by its button, and to one that a script has opened before. */
const SENDER = `<!doctype html>
<form accept-charset="gbk" method="post" target="_blank" action="/sent"><input name="text" value="\u4e2d"><button>Send</button></form>
<button id="later" onclick="sendLater()">Later</button>
<script>
  const [form] = document.forms;
  function sendLater() {
    window.open('', 'later');
    form.target = 'later';
    form.submit();
  }
  form.submit();
</script>`;

let client: Client;
let page: Page;
let program: WebProgram;

beforeAll(async () => {
  program = await startProgram();
  Object.assign(program.pages, {
    '/office': OFFICE,
    '/entries': ENTRIES,
    '/sender': { headers: { 'content-type': 'text/html; charset=utf-8' }, body: SENDER },
    '/sent': ({ body }: Visit) => `<h1>${body}</h1>`,
    '/expired': `<script>top.location.href = '/content?login';</script>`,
  });
  const opened = await openClient();
  ({ client, page } = opened);
  for (const name of ['frames', 'office', 'sender', 'expired']) {
    addApp(opened.server, name, `${program.address}/${name}`);
  }
  return async () => {
    await opened.close();
    await program.close();
  };
});

const visits = () => program.visits.map(({ path }) => path);
const outside = async () => (await client.opened()).map(({ target }) => target);
const mainWindow = async () => (await client.windows())[0];

test('a menu shows its pages in the frame beside it', async () => {
  const app = await openApp(page, 'frames');
  const menu = app.frameLocator('[name=menu]');
  const shown = app.frameLocator('[name=content]').locator('output');
  await menu.locator('#beside').click();
  await expect.poll(() => shown.textContent()).toBe('/content?beside');
  await menu.locator('#opens').click();
  await expect.poll(() => shown.textContent()).toBe('/content?opened');
  expect(await outside()).toEqual([]);
});

test('links, forms and scripts in an app have its own frame for the whole window, and its names for its own', async () => {
  const app = await openApp(page, 'office');
  const menu = app.frameLocator('[name=menu]');
  const shown = app.frameLocator('[name=content]').locator('output');
  await menu.locator('#based').click();
  await expect.poll(() => shown.textContent()).toBe('/content?based');
  await menu.locator('#self').click();
  await expect.poll(visits).toContain('/entries?self');
  for (const id of ['top', 'parent', 'script', 'form', 'sent']) {
    const before = visits().length;
    await menu.locator(`#${id}`).click();
    const address = `/office?${id === 'sent' ? 'form' : id}`;
    await expect.poll(() => visits().slice(before)).toContain(address);
    await shown.waitFor();
  }
  const sent = program.visits.filter(({ method }) => method === 'POST').map(({ body }) => body);
  expect(sent).toEqual(['text=kept', 'text=kept']);
  expect(await outside()).toEqual([]);
  expect(await mainWindow()).toMatchObject({ isVisible: true });
});

test('an app whose login has run out leads itself to the next one, though nobody has touched it', async () => {
  const asked = async () => (await client.asked()).length;
  const before = await asked();
  const app = await openApp(page, 'expired');
  await app.getByText('/content?login').waitFor();
  await client.pass(500);
  expect(await asked()).toBe(before);
});

test('each click opens its windows, also when the menu’s frame calls the page around it, and nothing else does', async () => {
  const app = await openApp(page, 'office');
  const menu = app.frameLocator('[name=menu]');
  const reports = async () => (await outside()).map((url) => url.replace(/.*\?/, ''));
  await menu.locator('#empty').click();
  const { x = 0, y = 0 } = (await menu.locator('#report').boundingBox()) ?? {};
  for (const clicks of [1, 2]) {
    // The locator's own click looks into the page behind it.
    await page.mouse.click(x + 5, y + 5);
    await expect.poll(reports).toEqual(Array(clicks).fill('one'));
    // Nobody means another window so soon.
    await page.waitForTimeout(300);
  }
});

test('a form opens its window in the client, with what was written in it, and only at a click', async () => {
  const before = (await outside()).length;
  const app = await openApp(page, 'sender');
  const sent = () => program.visits.filter(({ path }) => path === '/sent');
  for (const [times, id] of [
    [1, 'form button'],
    [2, '#later'],
  ] as const) {
    await app.locator(id).click();
    await expect.poll(() => sent().length).toBe(times);
    expect(sent().at(-1)).toMatchObject({ method: 'POST', body: 'text=%D6%D0' });
    const own = await client.page('/sent');
    await own.getByText('text=%D6%D0').waitFor();
    await own.close();
  }
  expect(await outside()).toHaveLength(before);
});
