/*
 * Checks which of a user's cookies the client sends along when pages shown in it turn to other
 * servers. Four small servers take part: one for logging in, two apps that send their users there,
 * and a stranger; only the two apps are made known to the test server. A test puts pages on these
 * servers, leads a frame to them and reads from the recorded visits which cookies came along. The
 * client is shared, so the cookies from the sign-on in the first test are what the later tests
 * look for, and that test has to run first.
 */
import type { FrameLocator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { startServer } from '../../server/index';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';
import { rowOf } from '../tools/opened';
import { addApp, openApp, startProgram, type WebProgram } from '../tools/web-program';

let login: WebProgram;
let wiki: WebProgram;
let tracker: WebProgram;
let stranger: WebProgram;
let client: Client;
let page: Page;

/** Its users log in at a server that is no app, and come back with a code. */
function useLogin(program: WebProgram): void {
  // With its session cookie the app greets; without it, the user is sent to the login server,
  // which learns from the query where to send him back.
  program.pages['/'] = ({ cookies }) =>
    cookies.includes('in=1')
      ? '<h1>Signed on</h1>'
      : { status: 302, headers: { location: `${login.address}/authorize?${program.address}` } };
  // Sets the session cookie and returns to the start page, which now finds it. The code is not
  // looked at.
  program.pages['/back'] = {
    status: 302,
    headers: { location: '/', 'set-cookie': 'in=1; HttpOnly; SameSite=Lax' },
  };
}

/** It guards its form and its sessions as frameworks do unless told otherwise. */
function guardLogin(): void {
  // Both cookies are needed, and they differ in strictness: one is Lax, the other Strict. `way=1`
  // is also found inside `__Host-way=1`.
  const isOwn = (cookies: string) => cookies.includes('way=1') && cookies.includes('token=1');
  const appOf = (path: string) => path.replace(/.*\?/, '');
  // A known user goes straight back to the app. Anybody else gets two cookies and a form whose
  // button is made only after a POST to /words, so the button's text tells whether a script's
  // request carried them.
  login.pages['/authorize'] = ({ cookies, path }) =>
    cookies.includes('known=1')
      ? { status: 302, headers: { location: `${appOf(path)}/back?code=1` } }
      : {
          headers: {
            'set-cookie': [
              '__Host-way=1; Path=/; Secure; HttpOnly; SameSite=Lax',
              'token=1; SameSite=Strict',
            ],
            'referrer-policy': 'no-referrer',
          },
          body: `<form method="post" action="/check?${appOf(path)}"></form><script>
            fetch('/words', { method: 'POST' }).then((answer) => answer.text()).then((words) => {
              document.forms[0].innerHTML = '<button>' + words + '</button>';
            });
          </script>`,
        };
  login.pages['/words'] = ({ cookies }) => (isOwn(cookies) ? 'Sign on' : 'Expired');
  // The form's own POST must bring both cookies as well. It then leads back to /authorize, which
  // now knows the user and sends him on to the app.
  login.pages['/check'] = ({ cookies, path }) =>
    isOwn(cookies)
      ? {
          status: 302,
          headers: {
            location: `/authorize?${appOf(path)}`,
            'set-cookie': 'known=1; HttpOnly; SameSite=Lax',
          },
        }
      : { status: 403, body: '<h1>Forbidden</h1>' };
}

beforeAll(async () => {
  const server = await startServer();
  const names = ['login', 'wiki', 'tracker', 'stranger'];
  const programs = await Promise.all(names.map((name) => startProgram(name)));
  // The order must be that of `names`. The cast is needed because the type of a mapped array
  // doesn't tell its length.
  [login, wiki, tracker, stranger] = programs as [WebProgram, WebProgram, WebProgram, WebProgram];
  guardLogin();
  // The login server and the stranger are left out on purpose: the tests are about servers that
  // the client doesn't know as apps.
  for (const program of [wiki, tracker]) {
    useLogin(program);
    addApp(server, program.address, `${program.address}/`);
  }
  ({ client, page } = await startLoggedIn(server));
  return async () => {
    await client.close();
    // The servers go last, so that the client never runs without them.
    await Promise.all([...programs, server].map((one) => one.close()));
  };
});

async function open({ address }: WebProgram): Promise<FrameLocator> {
  const app = await openApp(page, address);
  await untilDrawn(page, app);
  return app;
}

/**
 * The page in the frame navigates itself, so the browser takes that page for the origin of the
 * request. This decides whether cookies count as sent from elsewhere.
 */
const goTo = (app: FrameLocator, address: string) =>
  app.locator(':root').evaluate((_, url) => void location.assign(url), address);

async function openLink(link: string): Promise<void> {
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await rowOf(page, '李四').click();
  await page.getByRole('textbox', { name: '消息输入框' }).fill(link);
  await page.keyboard.press('Enter');
  // The link is pressed in the sent message, as a reader of the chat would do it.
  await page.locator('.im-content-list-item').getByRole('link', { name: link }).click();
}

async function closeLink(): Promise<void> {
  await page.keyboard.press('Escape');
  // Waits until the frame is gone, so that a later test doesn't start with the old page in front.
  await page.locator('.side-iframe').waitFor({ state: 'detached' });
}

/** Waits for a visit, and tells which cookies it brought. */
async function cookiesAt({ visits }: WebProgram, path: string): Promise<string[]> {
  // Takes the first visit with exactly this path, query included. Each test therefore needs paths
  // of its own, or it would read the visit of an earlier one.
  const visit = () => visits.find((one) => one.path === path);
  // An empty result thus means that a request came without cookies, and not that none came.
  await expect.poll(visit).toBeDefined();
  // Sorted, so that tests can compare lists whatever order the browser sends. The filter turns a
  // missing header into an empty list.
  return (visit()?.cookies ?? '').split('; ').filter(Boolean).sort();
}

/** Asks a server for things by all means that need no click, and leads its own frame there with a form. */
const asks = ({ address }: WebProgram, name: string) => `<!doctype html><h1>Asks</h1>
<meta name="referrer" content="no-referrer"><img src="${address}/${name}-picture">
<iframe src="${address}/${name}-frame"></iframe>
<form method="post" action="${address}/${name}-form"></form>
<script>
  const call = { method: 'POST', mode: 'no-cors', credentials: 'include' };
  fetch('${address}/${name}-call', call).finally(() => setTimeout(() => document.forms[0].submit(), 300));
</script>`;

/**
 * These are the endings of the paths in `asks`: with the name "outside", the form goes to
 * `/outside-form`. A way added to one has to be added to the other.
 */
const WAYS = ['picture', 'frame', 'call', 'form'];

/** Which of the user's cookies came along, and by which way. */
async function broughtBy(program: WebProgram, name: string): Promise<string[]> {
  const brought = WAYS.map(async (way) => {
    // All four ways are awaited, so a request that is blocked altogether fails the test just as
    // one that brings a cookie.
    const cookies = await cookiesAt(program, `/${name}-${way}`);
    return cookies.map((cookie) => `${way}: ${cookie}`);
  });
  return (await Promise.all(brought)).flat();
}

test('who signs on at a server that is no app is known to each app that asks there', async () => {
  const app = await open(wiki);
  // The button says this only if the script's request brought both cookies; otherwise it would
  // read "Expired".
  await app.getByRole('button', { name: 'Sign on' }).click();
  await app.getByRole('heading', { name: 'Signed on' }).waitFor();
  // The second app needs no click: the login server recognises the user by the cookie from the
  // first sign-on.
  await (await open(tracker)).getByRole('heading', { name: 'Signed on' }).waitFor();
});

test('a link to that server knows its user, and nothing else that a page elsewhere asks of it', async () => {
  const app = await open(wiki);
  // The beacon is sent as the page is left, which covers a request made while the frame is already
  // on its way elsewhere.
  stranger.pages['/asks'] = `${asks(login, 'outside')}
    <script>onpagehide = () => navigator.sendBeacon('${login.address}/last-words')</script>`;
  await goTo(app, `${stranger.address}/asks`);
  expect(await broughtBy(login, 'outside')).toEqual([]);
  expect(await cookiesAt(login, '/last-words')).toEqual([]);
  stranger.pages['/links'] = '<h1>Links</h1>';
  await goTo(app, `${stranger.address}/links`);
  // Without this wait, the next step could still run in the page before, and the navigation would
  // have another origin.
  await app.getByText('Links').waitFor();
  await goTo(app, `${login.address}/link`);
  // Following a link brings the Lax cookies, but not `token=1`, which is Strict and stays behind
  // when the way leads from another site.
  expect(await cookiesAt(login, '/link')).toEqual(['__Host-way=1', 'known=1']);
});

test('nor does an app within its page, or a page behind a link in a chat', async () => {
  const app = await open(wiki);
  // Here the login page is a frame inside the app's page, and not the page that the app's own
  // frame has gone to.
  wiki.pages['/within'] = `<iframe src="${login.address}/within"></iframe>`;
  await goTo(app, `${wiki.address}/within`);
  expect(await cookiesAt(login, '/within')).toEqual([]);
  stranger.pages['/asks'] = asks(login, 'chat');
  await openLink(`${stranger.address}/asks?PellinH5App=1`);
  expect(await broughtBy(login, 'chat')).toEqual([]);
  await closeLink();
});

test('a link to an app that leads on to a stranger gives him nothing of the user’s', async () => {
  // The link names an app that is known, but the answer redirects to the stranger, whose page then
  // asks things of the app.
  wiki.pages['/leads'] = { status: 302, headers: { location: `${stranger.address}/led` } };
  stranger.pages['/led'] = asks(wiki, 'led');
  await openLink(`${wiki.address}/leads?PellinH5App=1`);
  // The visit to the app itself does bring the session, so the empty list below isn't due to a
  // user who was never signed on.
  expect(await cookiesAt(wiki, '/leads?PellinH5App=1')).toEqual(['in=1']);
  expect(await broughtBy(wiki, 'led')).toEqual([]);
  await closeLink();
});

test('what a colleague has sent to an app acts for nobody if the app’s server keeps it apart', async () => {
  const app = await open(wiki);
  // A sandbox without `allow-same-origin` gives the page an origin of its own, so even requests to
  // the server it came from count as foreign.
  const headers = { 'content-security-policy': 'sandbox allow-scripts allow-forms' };
  wiki.pages['/sent'] = { headers, body: asks(wiki, 'sent') };
  await goTo(app, `${wiki.address}/sent`);
  // Opening the page is the user's own act and brings his session; what the page then asks for
  // does not.
  expect(await cookiesAt(wiki, '/sent')).toEqual(['in=1']);
  expect(await broughtBy(wiki, 'sent')).toEqual([]);
  wiki.pages['/sent-within'] = { headers, body: asks(wiki, 'inner') };
  // The same holds when an ordinary page of the app shows the sent one in a frame.
  wiki.pages['/shows'] = '<h1>Shows</h1><iframe src="/sent-within"></iframe>';
  await goTo(app, `${wiki.address}/shows`);
  expect(await broughtBy(wiki, 'inner')).toEqual([]);
});

test('no page sets cookies for other servers', async () => {
  const app = await open(wiki);
  // Each of these cookies names the host of another server as its domain, which a browser has to
  // refuse.
  const forAll = [login, wiki, tracker].map(
    ({ address }) => `session=his; Domain=${new URL(address).hostname}; SameSite=Lax`,
  );
  const body = '<h1>Sets</h1>';
  stranger.pages['/sets'] = { headers: { 'set-cookie': ['his=1; SameSite=Lax', ...forAll] }, body };
  await goTo(app, `${stranger.address}/sets`);
  await app.getByText('Sets').waitFor();
  await goTo(app, `${stranger.address}/own`);
  // The stranger's own cookie was accepted, so the header was read and the others were turned down
  // one by one.
  expect(await cookiesAt(stranger, '/own')).toEqual(['his=1']);
  for (const program of [login, wiki, tracker]) {
    await goTo(app, `${program.address}/unset`);
    // The servers have cookies of their own that may come along, so only the foreign one is ruled
    // out.
    expect(await cookiesAt(program, '/unset')).not.toContain('session=his');
  }
});
