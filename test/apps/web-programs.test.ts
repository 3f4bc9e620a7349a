/*
 * Opens web programs as apps in the client and checks what they may do there: keep cookies, take
 * the focus, share the screen, forbid frames, save files, run workers and open sockets. `program`
 * and `other` serve apps, while `stranger` serves pages outside that no app is registered for. A
 * test puts pages on these servers, leads a frame or window to them, and reads from the recorded
 * `visits` which requests came with which cookies. Cookies and visits outlast a test, so the order
 * counts: several tests need the session of an earlier login, and the last one ends it.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { FrameLocator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startServer } from '../../server/index';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { logIn, logOut, startLoggedIn } from '../tools/login-screen';
import { rowOf } from '../tools/opened';
import { addApp, openApp, startProgram, type WebProgram } from '../tools/web-program';

/**
 * In alphabetical order, because whole lists are compared with what `sorted` returns.
 */
const SESSION = ['lax=1', 'none=1', 'plain=1', 'strict=1'];

/**
 * Matches the heading of the browser's own error page, which names the host whose page it didn't
 * show in the frame.
 */
const REFUSED = expect.stringContaining('wiki.localhost');

let program: WebProgram;
let other: WebProgram;
let stranger: WebProgram;
let client: Client;
let page: Page;

beforeAll(async () => {
  const server = await startServer();
  program = await startProgram();
  other = await startProgram('other');
  stranger = await startProgram('stranger');
  addApp(server, '百科', `${program.address}/`);
  addApp(server, '报表', `${program.address}/first`);
  for (const id of ['autofocus', 'focuses', 'alone', 'tries', 'office'])
    addApp(server, id, `${program.address}/${id}`);
  addApp(server, 'other', `${other.address}/`);
  // Chromium then takes a made-up source and agrees by itself, so sharing the screen needs nobody
  // to choose one.
  const args = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];
  const opened = await startLoggedIn(server, { args });
  ({ client, page } = opened);
  return async () => {
    await client.close();
    await Promise.all([program, other, stranger, server].map((one) => one.close()));
  };
});

/**
 * "b=2; a=1" becomes ["a=1", "b=2"]. Splitting an empty text leaves one empty piece, which the
 * filter drops, so no cookies give an empty list.
 */
const sorted = (cookies = '') => cookies.split('; ').filter(Boolean).sort();

/** Waits for a visit that has this in its address, and tells which cookies it brought. */
async function cookiesAt(path: string): Promise<string[]> {
  // Takes the first visit that fits, and visits pile up over all tests. A path that has been asked
  // for before would give the old visit, so each check needs an address of its own.
  const visit = () => program.visits.find((one) => one.path.includes(path));
  await expect.poll(visit).toBeDefined();
  return sorted(visit()?.cookies);
}

const headIn = (frame: FrameLocator) => frame.locator('h1').first().textContent();

async function open(name: string): Promise<FrameLocator> {
  const app = await openApp(page, name);
  await untilDrawn(page, app);
  return app;
}

/**
 * Leads the frame on from within, as a link or script of the page would. It doesn't wait for the
 * new page; callers look for something on it.
 */
const goTo = (app: FrameLocator, address: string) =>
  app.locator(':root').evaluate((_, url) => void location.assign(url), address);

/** A page that posts a form to the program as soon as it is there, and calls it by a script. */
const postsTo = (path: string) => `<h1>Stranger</h1>
<script>fetch('${program.address}/called-${path}', { method: 'POST', mode: 'no-cors', credentials: 'include' })</script>
<iframe name="inner"></iframe>
<form method="post" target="inner" action="${program.address}/posted-${path}"></form>
<script>document.forms[0].submit()</script>`;

/** An app whose users log in at another server, which leads them back by a form. */
function addLogin(): void {
  // The way round: /office finds no `signed=1`, sets `way=1` and leads to the other server's
  // /sign-on. Its button posts to /check, which sets `known=1` and leads to /return. That page
  // posts a form back to /signed-on, where `signed=1` is set, and /office then shows "Signed on".
  const login = stranger;
  program.pages['/office'] = ({ cookies }) =>
    cookies.includes('signed=1')
      ? '<h1>Signed on</h1>'
      : {
          status: 302,
          headers: { location: `${login.address}/sign-on`, 'set-cookie': 'way=1; Path=/signed-on' },
        };
  login.pages['/sign-on'] = '<form method="post" action="/check"><button>Sign on</button></form>';
  login.pages['/check'] = {
    status: 303,
    headers: { location: '/return', 'set-cookie': 'known=1; HttpOnly' },
  };
  login.pages['/return'] = ({ cookies }) => `<h1>${cookies}</h1>
    <form method="post" action="${program.address}/signed-on"></form>
    <script>document.forms[0].submit()</script>`;
  // `way` was set without SameSite, and the form that has to bring it back is posted from another
  // site. If it is missing, the status is 403 and nothing leads back to /office.
  program.pages['/signed-on'] = ({ cookies }) => ({
    status: cookies.includes('way=1') ? 303 : 403,
    headers: { location: '/office', 'set-cookie': 'signed=1; HttpOnly; SameSite=Lax' },
  });
}

test('a login at another server comes back to a window of its own before any app was open', async () => {
  addLogin();
  const address = `${program.address}/office`;
  await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), address);
  const own = await client.page('/sign-on');
  await own.getByRole('button', { name: 'Sign on' }).click();
  await own.getByRole('heading', { name: 'Signed on' }).waitFor();
  // A `signed=1` left behind would let the later test of the same login see "Signed on" at once,
  // without any login.
  await own.context().clearCookies();
  await own.close();
});

test('what an app’s first page has set comes back with its login', async () => {
  // The cookie is Lax, which a browser neither stores nor sends in a frame below a page of another
  // site. Its path covers /first/in, where the form goes.
  program.pages['/first'] = {
    headers: { 'set-cookie': 'token=1; Path=/first; SameSite=Lax' },
    body: '<h1>First</h1><form method="post" action="/first/in"><button>Log in</button></form>',
  };
  const app = await open('报表');
  await app.locator('button').click();
  expect(await cookiesAt('/first/in')).toEqual(['token=1']);
});

test('who has logged in to an app stays logged in, from click to click', async () => {
  const app = await open('百科');
  const session = async () => sorted((await app.locator('#session').textContent()) ?? '');
  await app.locator('#login button').click();
  await expect.poll(session).toEqual(SESSION);
  await app.locator('#next').click();
  await app.locator('#save input').fill('A text');
  await app.locator('#save button').click();
  // The plus sign is how a form encodes the space in "A text".
  await expect.poll(() => program.visits.at(-1)?.body).toBe('text=A+text');
  expect(sorted(program.visits.at(-1)?.cookies)).toEqual(SESSION);
});

test('a page that scripts log in to knows them with the next request', async () => {
  const app = await open('百科');
  program.pages['/api/login'] = { headers: { 'set-cookie': 'api=1; Path=/api; SameSite=Strict' } };
  program.pages['/api/me'] = ({ cookies }) => cookies;
  const me = await app.locator(':root').evaluate(async () => {
    // The same as an assignment to `document.cookie`. The requests follow at once, so a cookie
    // that became known only a little later would be missing from the answer.
    Reflect.set(document, 'cookie', 'chosen=1; Path=/api; SameSite=Strict');
    await fetch('/api/login', { method: 'POST' });
    return (await fetch('/api/me')).text();
  });
  expect(sorted(me)).toEqual(expect.arrayContaining(['api=1', 'chosen=1']));
});

const FIELD = '<h1>Field</h1><input><a href="/focuses">On</a>';

test.each([
  ['an attribute', 'autofocus', '<h1>Field</h1><input autofocus>'],
  ['a script', 'focuses', `${FIELD}<script>document.querySelector('input').focus()</script>`],
])(
  'the field for which %s asks has the keys once its app is open, and has them again after a chat',
  async (_, id, html) => {
    program.pages[`/${id}`] = html;
    const app = await open(id);
    const field = app.locator('input');
    const types = async (text: string, words: string) => {
      // Keys typed before the field has the focus would go elsewhere, and the text would lack
      // them.
      await expect.poll(() => field.evaluate((input) => input.matches(':focus'))).toBe(true);
      await page.keyboard.type(text);
      await expect.poll(() => field.inputValue()).toBe(words);
    };
    await types('a', 'a');
    await page.locator('.nav-item', { hasText: '聊天' }).click();
    await rowOf(page, '李四').click();
    const editor = page.getByRole('textbox', { name: '消息输入框' });
    await editor.fill('To a colleague');
    // The app, now out of sight, reaches for the focus while its user writes in the chat. The next
    // key has to land in the editor all the same.
    await field.evaluate((input) => input.focus());
    await page.keyboard.type('!');
    await expect.poll(() => editor.textContent()).toBe('To a colleague!');
    await editor.fill('');
    await page.locator('.nav-item', { hasText: '工作台' }).click();
    // "ab" holds the letter from before the chat, so the app has kept its page rather than loaded
    // it anew.
    await types('b', 'ab');
  },
);

test('an app copies a text and shares the screen, and a page outside to which it leads can’t', async () => {
  // `act` appends "done" or the name of the error, each with a space behind it, so the output
  // tells in one line how both buttons fared.
  const html = `<h1>Tools</h1>
<button onclick="act(() => navigator.clipboard.writeText('From ' + location.hostname))">Copy</button>
<button onclick="act(() => navigator.mediaDevices.getDisplayMedia())">Share</button><output></output>
<script>act = (run) => run().then(() => 'done', ({ name }) => name).then((text) => document.querySelector('output').append(text + ' '))</script>`;
  program.pages['/tools'] = html;
  stranger.pages['/tools'] = html;
  const app = await open('百科');
  const useBoth = async (place: string) => {
    await goTo(app, `${place}/tools`);
    await app.locator(':root', { hasText: 'Tools' }).waitFor();
    for (const name of ['Copy', 'Share']) await app.getByRole('button', { name }).click();
    const outcome = () => app.locator('output').textContent();
    // Two words, each followed by a space, mean that both attempts have ended, whatever came of
    // them.
    await expect.poll(outcome).toMatch(/\w+ \w+ /);
    return outcome();
  };
  expect(await useBoth(program.address)).toBe('done done ');
  expect(await useBoth(stranger.address)).toBe('NotAllowedError NotAllowedError ');
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await rowOf(page, '李四').click();
  const editor = page.getByRole('textbox', { name: '消息输入框' });
  await editor.press('Control+V');
  // The page outside tried to copy after the app did, so the app's host name also shows that the
  // later attempt changed nothing.
  await expect.poll(() => editor.textContent()).toBe('From wiki.localhost');
  await editor.fill('');
});

test('an app that forbids frames shows all the same, and within it its own word counts', async () => {
  const app = await open('百科');
  // Seven characters a million times make 7,000,000. The umlaut takes two bytes in UTF-8, so a
  // character torn apart or decoded wrongly would change the length that is compared below.
  const words = 'Wörter '.repeat(1_000_000);
  // These rules let only pages of the same origin frame this one, and forbid it pictures. The
  // first must not keep the client from showing it, while the second must still hold, so /picture
  // is never asked for.
  program.pages['/large'] = {
    headers: {
      'x-frame-options': 'SAMEORIGIN',
      'content-security-policy': "frame-ancestors 'self'; img-src 'none'",
      'content-type': 'text/html; charset=utf-8',
      'content-encoding': 'gzip',
      'set-cookie': 'large=1; Path=/large; SameSite=Lax',
    },
    body: gzipSync(`<h1>Large</h1><img src="/picture"><p>${words}</p>`),
  };
  // Here the frames lie within a page of the program itself. That is enough for /large, which
  // allows its own origin, but not for the other two.
  program.pages['/around'] = ['no-frames', 'no-ancestors', 'large']
    .map((path) => `<iframe src="/${path}"></iframe>`)
    .join('');
  for (const path of ['no-frames', 'no-ancestors', 'large']) {
    await goTo(app, `${program.address}/${path}`);
    await app.locator('h1').waitFor();
  }
  // A page so large is drawn before its end has come.
  const shown = () => app.locator('p').evaluate(({ textContent }) => textContent?.length);
  await expect.poll(shown).toBe(words.length);
  // The query makes this a second visit that can be told from the first, which had yet to receive
  // the cookie.
  await goTo(app, `${program.address}/large?again`);
  expect(await cookiesAt('/large?again')).toContain('large=1');
  expect(program.visits.some(({ path }) => path === '/picture')).toBe(false);

  await goTo(app, `${program.address}/around`);
  // The others show the browser's own words.
  const heads = () =>
    Promise.all([0, 1, 2].map((at) => headIn(app.frameLocator('iframe').nth(at))));
  await expect.poll(heads).toEqual([REFUSED, REFUSED, 'Large']);
});

test('a login at another server comes back to its app, which then knows the user', async () => {
  addLogin();
  const app = await open('office');
  await app.getByRole('button', { name: 'Sign on' }).click();
  await app.getByRole('heading', { name: 'Signed on' }).waitFor();
  // The other server's cookie was set on the redirect from /check, and had to be there again on
  // the very next request, inside the app's frame.
  expect(stranger.visits.find(({ path }) => path === '/return')?.cookies).toContain('known=1');
});

test('an app that breaks out of frames by its own script is offered in a window of its own', async () => {
  // In a frame the page stays hidden and tries to put itself in place of the whole window. Only as
  // the top page does it show itself.
  const script = 'if (top === self) document.body.hidden = false; else top.location = location';
  program.pages['/alone'] = `<body hidden><h1>Alone</h1><script>${script}</script>`;
  // Taken before /tries is opened, so a question about that app would turn up in the list as well
  // and fail the test.
  const before = (await client.asked()).length;
  // Many only try, and show themselves where they are.
  program.pages['/tries'] = '<h1>Tries</h1><script>top.location = location</script>';
  await (await open('tries')).locator('h1').waitFor();
  // Not by `open`, which waits until the app is drawn: in a frame the body of this one stays
  // hidden.
  await openApp(page, 'alone');
  const asked = async () => (await client.asked()).slice(before).map(({ options }) => options);
  // Who has gone on to a colleague meanwhile isn't interrupted there.
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await rowOf(page, '李四').click();
  await page.getByRole('textbox', { name: '消息输入框' }).click();
  // Gives a question that comes too early the time to show up.
  await page.waitForTimeout(2500);
  expect(await asked()).toEqual([]);
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  await expect.poll(asked).toMatchObject([{ buttons: ['单独打开', '取消'] }]);
  // Without an answer its tab is empty, and whoever refreshes it wants to see it.
  await client.answer('取消');
  await page.locator('.workbench').getByTitle('刷新', { exact: true }).first().click();
  await expect.poll(asked).toHaveLength(2);
  await client.answer('单独打开');
  expect(await asked()).toHaveLength(2);
  const own = await client.page('/alone');
  await own.getByText('Alone').waitFor();
  await own.close();
});

test('a file of an app that forbids frames is saved, whatever its size', async () => {
  // Random bytes can't repeat by chance, so a part that is lost, doubled or moved shows in the
  // comparison.
  const bytes = randomBytes(30_000_000);
  program.pages['/report.zip'] = {
    headers: { 'x-frame-options': 'DENY', 'content-type': 'application/zip' },
    body: bytes,
  };
  const app = await open('百科');
  await goTo(app, `${program.address}/report.zip`);
  const place = join(client.home, 'saved.zip');
  await expect
    .poll(async () => (await client.asked()).at(-1)?.options)
    .toMatchObject({ defaultPath: 'report.zip' });
  await client.answer(place);
  // The file may be missing or only half written at first. Reading a missing one would throw,
  // hence the check before it.
  await expect.poll(() => existsSync(place) && readFileSync(place).equals(bytes)).toBe(true);
});

test('an app whose own worker answers for its pages shows them, too, and all its requests name the client', async () => {
  const script = (body: string) => ({ headers: { 'content-type': 'text/javascript' }, body });
  // The worker passes every request on to the network itself. By `claim` it takes over the page
  // that is already open, which fires `controllerchange` and completes the heading the test waits
  // for.
  program.pages['/worker.js'] = script(`fetch('/from-worker');
    addEventListener('fetch', (event) => event.respondWith(fetch(event.request)));
    addEventListener('activate', (event) => event.waitUntil(clients.claim()));`);
  program.pages['/shared.js'] = script(`fetch('/from-shared')`);
  program.pages['/workers'] = `<h1>Workers</h1><script>
    new SharedWorker('/shared.js');
    navigator.serviceWorker.register('/worker.js');
    navigator.serviceWorker.oncontrollerchange = () => document.querySelector('h1').append(' are here');
  </script>`;
  // Forbids frames and sets a Lax cookie, and is fetched by the worker rather than by the page, so
  // both have to work on that way, too.
  program.pages['/behind'] = {
    headers: { 'x-frame-options': 'DENY', 'set-cookie': 'behind=1; SameSite=Lax' },
    body: '<h1>Behind</h1><script>fetch("/from-behind")</script>',
  };
  const app = await open('百科');
  await goTo(app, `${program.address}/workers`);
  await app.getByText('Workers are here').waitFor();
  await goTo(app, `${program.address}/behind`);
  expect(await cookiesAt('/from-behind')).toContain('behind=1');
  // Only waits: without the shared worker's request the comparison below could pass without it.
  await cookiesAt('/from-shared');
  const agents = program.visits
    .filter(({ path }) => path.startsWith('/from-'))
    .map(({ agent }) => agent);
  // The set on the left has a single member only if page and workers all name the same agent, that
  // of the very first visit.
  expect(new Set(agents)).toEqual(new Set([program.visits[0]?.agent]));
  // Nothing may stand between the program and the tests that follow.
  await app.locator(':root').evaluate(async () => {
    for (const one of await navigator.serviceWorker.getRegistrations()) await one.unregister();
  });
});

test('a stranger’s page can’t act in the user’s name', async () => {
  stranger.pages['/'] = postsTo('from-link');
  const app = await open('百科');
  await goTo(app, stranger.address);
  // As in a browser: a login may come back by a form, for which programs set the first of these and new ones.
  expect(await cookiesAt('posted-from-link')).toEqual(['none=1', 'plain=1']);
  // A script's request from another site gets less than a posted form: `plain=1` stays behind.
  expect(await cookiesAt('called-from-link')).toEqual(['none=1']);

  // Another path in the addresses keeps these visits apart from those above.
  stranger.pages['/'] = postsTo('from-message');
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await rowOf(page, '李四').click();
  const link = `${stranger.address}/?PellinH5App=1`;
  await page.getByRole('textbox', { name: '消息输入框' }).fill(link);
  await page.keyboard.press('Enter');
  await page.locator('.im-content-list-item').getByRole('link', { name: link }).click();
  // Opened from a message, the same page gets no cookies at all, not even `none=1`.
  expect(await cookiesAt('called-from-message')).toEqual([]);
  expect(await cookiesAt('posted-from-message')).toEqual([]);
  await page.keyboard.press('Escape');
  await page.locator('.side-iframe').waitFor({ state: 'detached' });
});

/**
 * The ampersand goes first. The other way round, a quotation mark would become &quot; and then
 * &amp;quot;, and the frame would get broken markup.
 */
const quoted = (html: string) => html.replaceAll('&', '&amp;').replaceAll('"', '&quot;');

// Both give the page an opaque origin: the sandbox lacks `allow-same-origin`, and a data address
// has no origin of its own. Its requests therefore can't be told by the stranger's address.
test.each([
  [
    'sandbox',
    (html: string) => `<iframe sandbox="allow-scripts" srcdoc="${quoted(html)}"></iframe>`,
  ],
  [
    'nowhere',
    (html: string) => `<script>location = 'data:text/html,${encodeURIComponent(html)}'</script>`,
  ],
])('nor can a page in a frame of its, or one that it leads to: %s', async (name, hide) => {
  const address = `${program.address}/${name}`;
  program.pages[`/${name}-settings`] = {
    headers: { 'x-frame-options': 'SAMEORIGIN' },
    body: '<h1>Settings</h1>',
  };
  stranger.pages[`/${name}`] = hide(`<img src="${address}-picture">
    <script>fetch("${address}-call", { method: "POST", mode: "no-cors", credentials: "include" })</script>
    <iframe src="${address}-settings"></iframe>`);
  program.pages[`/${name}`] = `<h1>Host</h1><iframe src="${stranger.address}/${name}"></iframe>`;
  const app = await open('百科');
  await goTo(app, address);
  for (const part of ['picture', 'call', 'settings'])
    expect(await cookiesAt(`${name}-${part}`)).toEqual(['none=1']);
  // The settings allow only frames of their own origin, and a stranger's page lies between. Asking
  // for a parent leaves out the main page.
  const refused = () =>
    page.frames().some((frame) => frame.url().startsWith('chrome-error:') && frame.parentFrame());
  await expect.poll(refused).toBe(true);
});

test('a page outside opens sockets to its own server, and none to an app that knows the user', async () => {
  // Makes a script that tries a socket and reports to the stranger's server when that fails,
  // whether the constructor throws or an error comes later. The socket goes to `program` unless
  // another server is given.
  const tries = (name: string, { address } = program) => `{
    const tell = () => fetch('${stranger.address}/tried-${name}');
    try { new WebSocket('${address.replace('https', 'wss')}/socket-${name}').onerror = tell; }
    catch { tell(); }
  }`;
  const script = (body: string) => ({ headers: { 'content-type': 'text/javascript' }, body });
  stranger.pages['/worker.js'] = script(`${tries('worker')} new Worker('/nested.js')`);
  stranger.pages['/nested.js'] = script(tries('nested') + tries('own-nested', stranger));
  stranger.pages['/shared.js'] = script(tries('shared') + tries('own-shared', stranger));
  stranger.pages['/sockets'] = `<h1>Sockets</h1><script>${tries('page')} ${tries('own', stranger)}
    new Worker('/worker.js'); new SharedWorker('/shared.js');</script>`;
  const app = await open('百科');
  await goTo(app, `${stranger.address}/sockets`);
  const tried = () => stranger.visits.filter(({ path }) => path.startsWith('/tried-')).length;
  // One report for each of page, own, worker, nested, own-nested, shared and own-shared. The
  // stranger's own sockets report an error, too, but have reached their server by then.
  await expect.poll(tried).toBe(7);
  const opened = () =>
    [...program.visits, ...stranger.visits]
      .map(({ path }) => path)
      .filter((path) => path.startsWith('/socket-'))
      .sort();
  const own = ['/socket-own', '/socket-own-nested', '/socket-own-shared'];
  expect(opened()).toEqual(own);
  // Back from a login elsewhere, for instance.
  program.pages['/back'] = `<h1>Back</h1><script>${tries('back')}</script>`;
  await goTo(app, `${program.address}/back`);
  // The same try made by the app's own page does get through, and sorts before the others.
  await expect.poll(opened).toEqual(['/socket-back', ...own]);
});

test('a page outside comes from its server, whatever its own worker would answer', async () => {
  stranger.pages['/answers.js'] = {
    headers: { 'content-type': 'text/javascript' },
    body: `addEventListener('fetch', (event) => event.respondWith(new Response('Made')));`,
  };
  // This worker doesn't claim pages that are already open, so it could answer only for one loaded
  // later. That is why a second page follows once it is ready.
  stranger.pages['/installs'] = `<h1>Installs</h1><script>
    navigator.serviceWorker.register('/answers.js');
    navigator.serviceWorker.ready.then(() => document.querySelector('h1').append(' it'));
  </script>`;
  stranger.pages['/served'] = '<h1>Served</h1>';
  const app = await open('百科');
  await goTo(app, `${stranger.address}/installs`);
  await app.getByText('Installs it').waitFor();
  await goTo(app, `${stranger.address}/served`);
  // "Served" comes from the server alone; the worker would have answered "Made".
  await app.getByText('Served').waitFor();
  await app.locator(':root').evaluate(async () => {
    for (const one of await navigator.serviceWorker.getRegistrations()) await one.unregister();
  });
});

test('a form in a new window brings the session of its own app, and none to another', async () => {
  // Ends inside the open attribute, so that each page can add a query and close it. By ?own and
  // ?other the two visits are told apart.
  const form = `<form method="post" target="_blank" action="${program.address}/new-window`;
  program.pages['/new-window'] = '<h1>Posted</h1>';
  program.pages['/posts'] = `${form}?own"><button>Post</button></form>`;
  other.pages['/'] = `<h1>Other</h1>${form}?other"><button>Post</button></form>`;
  const post = async (app: FrameLocator, name: string) => {
    await app.getByRole('button', { name: 'Post' }).click();
    const cookies = await cookiesAt(`/new-window?${name}`);
    await (await client.page(`/new-window?${name}`)).close();
    return cookies;
  };
  const own = await open('百科');
  await goTo(own, `${program.address}/posts`);
  expect(await post(own, 'own')).toEqual(expect.arrayContaining(SESSION));
  // The post comes from another app's site, so the Lax cookie must stay behind although the user
  // is signed on.
  expect(await post(await open('other'), 'other')).not.toContain('lax=1');
});

test('a stranger’s window that hides who it is posts nothing in the user’s name', async () => {
  const form = `<meta name="referrer" content="no-referrer">
    <form method="post" action="${program.address}/hidden"></form>`;
  // The form is sent from a blob page with `no-referrer`, for which the browser gives the origin
  // of a post as null. The closing script tag is cut in two, because the HTML parser would
  // otherwise end the outer script there.
  stranger.pages['/hides'] = `<script>
    const page = new Blob([${JSON.stringify(form)}, '<script>document.forms[0].submit()</', 'script>'], { type: 'text/html' });
    location = URL.createObjectURL(page);
  </script>`;
  program.pages['/hidden'] = '<h1>Hidden</h1>';
  const address = `${stranger.address}/hides`;
  await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), address);
  expect(await cookiesAt('/hidden')).not.toContain('lax=1');
  await (await client.page('/hidden')).close();
});

test('the apps know nothing of the next user at the same computer', async () => {
  const known = async () => {
    const app = await open('百科');
    await goTo(app, `${program.address}/?known`);
    return sorted((await app.locator('#session').textContent()) ?? '');
  };
  // Shows first that there is a session to lose. Otherwise the empty list below could also mean
  // that there had been none.
  expect(await known()).toEqual(expect.arrayContaining(SESSION));
  await logOut(page);
  await logIn(page, 'lisi');
  expect(await known()).toEqual([]);
});
