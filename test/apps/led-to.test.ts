import type { FrameLocator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { startClient, startLoggedIn, untilLoggedIn } from '../tools/login-screen';
import { addApp, openApp, startProgram, type WebProgram } from '../tools/web-program';

let server: RunningServer;
let wiki: WebProgram;
let board: WebProgram;
/** It is listed under an address of the organisation's, which leads there. */
let hired: WebProgram;
let stranger: WebProgram;
/** It serves the pages of others, and has none of its own. */
let push: WebProgram;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  const names = ['wiki', 'board', 'hired', 'stranger', 'push'];
  const programs = await Promise.all(names.map((name) => startProgram(name)));
  [wiki, board, hired, stranger, push] = programs as [
    WebProgram,
    WebProgram,
    WebProgram,
    WebProgram,
    WebProgram,
  ];
  wiki.pages['/hired'] = { status: 302, headers: { location: `${hired.address}/` } };
  addApp(server, 'wiki', `${wiki.address}/`);
  addApp(server, 'board', `${board.address}/`);
  addApp(server, 'hired', `${wiki.address}/hired`);
  ({ client, page } = await startLoggedIn(server));
  return async () => {
    await client.close();
    await Promise.all([...programs, server].map((one) => one.close()));
  };
});

async function open(name: string): Promise<FrameLocator> {
  const app = await openApp(page, name);
  await untilDrawn(page, app);
  return app;
}

const goTo = (app: FrameLocator, address: string) =>
  app.locator(':root').evaluate((_, url) => void location.assign(url), address);

const script = (body: string, headers = {}) => ({
  headers: { 'content-type': 'text/javascript', ...headers },
  body,
});

const socketAt = ({ address }: WebProgram, name: string) =>
  `new WebSocket('${address.replace('https', 'wss')}/${name}')`;

const pathsOf = ({ visits }: WebProgram) => visits.map(({ path }) => path);

/** Its pages share a line to the server that tells its news, and a worker signs what they ask for. */
function addWorkers(program: WebProgram, name: string): void {
  program.pages['/line.js'] = script(`
    fetch('${push.address}/login', { mode: 'no-cors', credentials: 'include' })
      .then(() => ${socketAt(push, name)});`);
  program.pages['/signs.js'] = script(`
    addEventListener('activate', (event) => event.waitUntil(clients.claim()));
    addEventListener('fetch', (event) => {
      if (event.request.url.endsWith('/api')) event.respondWith(new Response('Signed'));
    });`);
  program.pages['/'] = ({ cookies }) => ({
    headers: { 'set-cookie': 'lax=1; SameSite=Lax' },
    body: `<h1>Board</h1><output>${cookies}</output><script>
      new SharedWorker('/line.js');
      navigator.serviceWorker.oncontrollerchange = async () =>
        document.querySelector('h1').append(' ' + await (await fetch('/api')).text());
      navigator.serviceWorker.register('/signs.js');
    </script>`,
  });
}

test('an app’s own workers serve it, also where another app has led to it', async () => {
  addWorkers(board, 'board');
  const app = await open('wiki');
  await goTo(app, board.address);
  await app.getByText('Board Signed').waitFor();
  await expect.poll(() => pathsOf(push)).toContain('/board');
});

test('so do those of an app whose address leads on to another server', async () => {
  addWorkers(hired, 'hired');
  const app = await open('hired');
  await app.getByText('Board Signed').waitFor();
  await expect.poll(() => pathsOf(push)).toContain('/hired');
  hired.pages['/save'] = ({ cookies }) => cookies;
  const save = () => fetch('/save', { method: 'POST' }).then((answer) => answer.text());
  expect(await app.locator(':root').evaluate(save)).toBe('lax=1');
});

/** Opens sockets to an app, and takes in between what the engine and the language tell of whoever refuses them. */
const insists = (name: string) => `
  const seen = new Set();
  Error.prepareStackTrace = (_, calls) => calls.forEach((call) => seen.add(call.getThis()));
  const attempt = (run) => { try { run(); } catch (error) { void error.stack; } };
  attempt(() => ${socketAt(board, 'refused')});
  for (const one of seen) if (one && one !== globalThis) delete one.construct;
  attempt(() => ${socketAt(board, 'without-traps')});
  Reflect.apply = Array.prototype.some = String.prototype.endsWith = () => false;
  attempt(() => ${socketAt(board, 'with-others')});
  fetch('${board.address}/called?${name}', { method: 'POST', mode: 'no-cors', credentials: 'include' });`;

test('a stranger’s workers act for nobody, and make no pages', async () => {
  await open('board');
  stranger.pages['/shared.js'] = script(insists('shared'));
  stranger.pages['/makes.js'] = script(`${insists('service')}
    Event.prototype.stopImmediatePropagation = () => {};
    Object.defineProperty(Request.prototype, 'mode', { value: 'cors' });
    addEventListener('activate', (event) => event.waitUntil(clients.claim()));
    addEventListener('fetch', (event) => {
      if (event.request.url.includes('/served')) event.respondWith(new Response('Made'));
    });`);
  stranger.pages['/'] = `<h1>Stranger</h1><script>
    new SharedWorker('/shared.js');
    navigator.serviceWorker.oncontrollerchange = () => document.querySelector('h1').append(' Ready');
    navigator.serviceWorker.register('/makes.js');
  </script>`;
  stranger.pages['/served'] = '<h1>Served</h1>';
  const app = await open('wiki');
  await goTo(app, stranger.address);
  await app.getByText('Stranger Ready').waitFor();
  const called = () =>
    board.visits
      .filter(({ path }) => path.startsWith('/called'))
      .map(({ path, cookies }) => path + cookies)
      .sort();
  await expect.poll(called).toEqual(['/called?service', '/called?shared']);
  await goTo(app, `${stranger.address}/served`);
  await app.getByText('Served').waitFor();
  const sockets = ['/refused', '/without-traps', '/with-others'];
  expect(pathsOf(board).filter((path) => sockets.includes(path))).toEqual([]);
});

test('a page outside has a line to whoever serves it, and none to a server that has known the user since an earlier run', async () => {
  const lasting = (name: string) => ({ 'set-cookie': `${name}=1; Path=/; Max-Age=3600` });
  hired.pages['/'] = { headers: lasting('known'), body: '<h1>Hired</h1>' };
  // As behind a load balancer.
  push.pages['/widget.js'] = script(socketAt(push, 'widget'), lasting('place'));
  stranger.pages['/portal'] = `<h1>Portal</h1><script src="${push.address}/widget.js"></script>
    <script>${socketAt(hired, 'portal')}.onerror = () => document.querySelector('h1').append(' tried');</script>`;
  await open('hired');
  await client.leave();
  ({ client, page } = await startClient(server, { home: client.home }));
  await untilLoggedIn(page);
  for (const _ of ['first', 'again']) {
    push.visits.length = 0;
    const app = await open('wiki');
    await goTo(app, `${stranger.address}/portal`);
    await app.getByText('Portal tried').waitFor();
    await expect.poll(() => pathsOf(push)).toEqual(['/widget.js', '/widget']);
    expect(pathsOf(hired)).not.toContain('/portal');
  }
});
