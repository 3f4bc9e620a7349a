import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import type { FrameLocator, Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE } from '../../server/index';
import { APP_LIBRARY } from '../../server/world/sample/app-library';
import { API_EXAMPLES, APPROVAL } from '../../server/world/sample/apps';
import type { Client } from '../tools/launch';
import { MAIN_PAGE } from '../tools/login-screen';
import { openWithColleague } from '../tools/opened';
import type { Writer } from '../tools/two-people';

/** What the organisation's library gives a page. */
declare const client: {
  call(name: string, data?: unknown): Promise<{ errcode: string | number; data?: unknown }>;
  ready: Promise<{ key: string }[]>;
};

/** Somebody who would like to be taken for an app of the organisation. */
const asked: string[] = [];
const stranger = createServer(({ url = '' }, response) => {
  asked.push(url);
  if (url.startsWith('/file')) {
    response.writeHead(200, { 'content-type': 'application/octet-stream' }).end('A file');
    return;
  }
  if (url === '/away') {
    response.writeHead(302, { location: 'nowhere://at.all' }).end();
    return;
  }
  const [, size] = /^\/unpacks\/(\d+)/.exec(url) ?? [];
  if (size) {
    const headers = { 'content-encoding': 'gzip', 'x-frame-options': 'DENY' };
    response.writeHead(200, { 'content-type': 'text/html', ...headers });
    response.end(gzipSync(Buffer.alloc(Number(size)), { level: 1 }));
    return;
  }
  response.writeHead(200, { 'content-type': 'text/html' });
  // For the first frame, the engine would ask the user whether to open the other program, and take
  // all keys meanwhile. The second one would crash it.
  const frames = '<iframe src="nowhere://at.all"></iframe><iframe src="/away"></iframe>';
  response.end(`<h1>Stranger</h1>${frames}<script>${APP_LIBRARY}</script>`);
});
let site: string;

let server: RunningServer;
let desktop: Client;
let colleague: Writer;
let page: Page;

beforeAll(async () => {
  await new Promise<void>((done) => stranger.listen(0, '127.0.0.1', done));
  site = `http://localhost:${(stranger.address() as AddressInfo).port}`;
  const opened = await openWithColleague({ args: ['--use-fake-device-for-media-stream'] });
  ({ server, client: desktop, colleague, page } = opened);
  await page
    .locator('.im-session-list li', { has: page.getByTitle('李四', { exact: true }) })
    .click();
  return async () => {
    await opened.close();
    stranger.close();
  };
});

const message = (text: string) => page.locator('.im-content-list-item', { hasText: text }).last();

const sendLink = (address: string) =>
  colleague.page.evaluate((one) => window.sending.sendMessages(one), {
    sessionId: SAMPLE.uid,
    messageType: '1',
    value: { val: address },
  });

/** Opens an address as whoever gets it in a message does. */
async function openLink(address: string): Promise<FrameLocator> {
  await sendLink(address);
  await message(address).getByRole('link').click();
  const app = page.frameLocator('.side-iframe iframe');
  await app.locator('h1').waitFor();
  return app;
}

const closePanel = async () => {
  await page.keyboard.press('Escape');
  await page.locator('.side-iframe').waitFor({ state: 'detached' });
};

/** The answers to a page that asks who the user is; undefined if it gets none in time. */
const signOn = (app: FrameLocator, appId: string, patienceMs = 60_000) =>
  app.locator(':root').evaluate(
    (_, [id, patience]) => {
      const silence = new Promise<undefined>((resolve) => setTimeout(resolve, patience));
      const answers = [
        client.call('biz.user.login', { appId: id }),
        client.call('vantry.util.getSsoParams', { appid: id }),
        client.call('runtime.permission.requestAuthCode'),
      ];
      return Promise.all(
        answers.map((answer) => Promise.race([answer.then(({ errcode }) => errcode), silence])),
      );
    },
    [appId, patienceMs] as const,
  );

test('a stranger’s page opens from a message, and never learns who the user is', async () => {
  const forged = `appid=${API_EXAMPLES}&pellin_sso_appid=${API_EXAMPLES}`;
  const app = await openLink(`${site}/?PellinH5App=1&${forged}`);
  expect(await signOn(app, API_EXAMPLES)).toEqual(['400', '400', '400']);
  expect(asked.filter((url) => url.includes('appid'))).toEqual([`/?PellinH5App=1&${forged}`]);
  await closePanel();
});

// The engine takes no message of the first size, and no text holds the second.
test.each([110_000_000, 600_000_000])(
  'a page that unpacks to %i bytes isn’t shown, and the next one is',
  async (size) => {
    const address = `${site}/unpacks/${size}?PellinH5App=1`;
    await sendLink(address);
    await message(address).getByRole('link').click();
    const shown = page.frameLocator('.side-iframe iframe').locator('body');
    await expect.poll(() => shown.textContent()).toContain('refused to connect');
    await closePanel();
    await openLink(`${site}/?PellinH5App=1&after=${size}`);
    await closePanel();
  },
);

test('a page in the domain of an app is signed on to that app alone', async () => {
  const address = `${server.address}/workbench/api?PellinH5App=1&appid=${API_EXAMPLES}`;
  const app = await openLink(address.replace('127.0.0.1', 'pages.localhost'));
  expect(await signOn(app, API_EXAMPLES)).toEqual([0, 0, 0]);
  expect(await signOn(app, APPROVAL)).toEqual(['400', '400', 0]);

  await page.route('**/v1/sso/sign_in**', async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replace(/secureDomain=[^&"]*/, 'secureDomain=');
    await route.fulfill({ response, body });
  });
  // The client already knows the app's host, even if the server leaves it out now.
  expect(await signOn(app, API_EXAMPLES)).toEqual(['400', '400', 0]);
  await page.unroute('**/v1/sso/sign_in**');
  await closePanel();
});

const listedTab = () => page.locator('.workbench-tab', { hasText: '接口示例' });

async function closeListed(): Promise<void> {
  await listedTab().getByTitle('关闭').click();
  await listedTab().waitFor({ state: 'detached' });
}

async function openListed(): Promise<FrameLocator> {
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  await page.locator('.workbench').getByRole('tab', { name: '信息技术' }).click();
  await page.locator(`[data-app-id="${API_EXAMPLES}"]`).first().click();
  const app = page.frameLocator('.workbench-pane:not([inert]) iframe');
  await app.locator('[data-key]').first().waitFor();
  return app;
}

test('what an app of the organisation may know goes to no page that it leads to', async () => {
  const app = await openListed();
  expect(await signOn(app, API_EXAMPLES)).toEqual([0, 0, 0]);
  await app.locator(':root').evaluate((_, url) => void location.assign(url), `${site}/?appid=2006`);
  await app.getByText('Stranger').waitFor();
  expect(await signOn(app, API_EXAMPLES, 2000)).toEqual([undefined, undefined, undefined]);
});

const call = (app: FrameLocator, key: string, data?: unknown) =>
  app
    .locator(':root')
    .evaluate((_, [name, value]) => client.call(name, value), [key, data] as const);

/** What a page gets that would like to see the user. */
const film = (app: FrameLocator) =>
  app.locator(':root').evaluate(() =>
    navigator.mediaDevices.getUserMedia({ video: true }).then(
      () => 'a film',
      ({ name }) => String(name),
    ),
  );

/** The permissions that a page in a window of its own has without asking the user. */
async function permissionsIn(address: string): Promise<string[]> {
  await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), address);
  const own = await desktop.page(address);
  const states = await own.evaluate(async () => {
    const names = ['camera', 'microphone', 'geolocation', 'clipboard-read', 'notifications'];
    // The types lack some of the names.
    const ask = (name: string) => navigator.permissions.query({ name } as PermissionDescriptor);
    return Promise.all(names.map(async (name) => (await ask(name)).state));
  });
  await own.close();
  return [...new Set(states)];
}

test('an app keeps the camera on other pages of the organisation, and has none outside', async () => {
  await closeListed();
  const app = await openListed();
  const filmAt = async (address: string) => {
    await app.locator(':root').evaluate((_, url) => void location.assign(url), address);
    const place = () => app.locator(':root').evaluate(() => location.href);
    await expect.poll(() => place().catch(String)).toBe(address);
    return film(app);
  };
  expect(await filmAt(`${server.address}/workbench/api`)).toBe('a film');
  expect(await filmAt(`${site}/elsewhere`)).toBe('NotAllowedError');
});

test('a stranger’s page gets nothing of people, of the apps and of this computer', async () => {
  await closeListed();
  const ours = await openListed();
  await call(ours, 'biz.util.setItem', { key: 'kept', value: 'by an app' });
  expect(await film(ours)).toBe('a film');
  await page.locator('.nav-item', { hasText: '聊天' }).click();

  const app = await openLink(`${site}/?PellinH5App=1`);
  const wishes: [string, object][] = [
    ['biz.user.getInfo', { ids: [colleague.uid] }],
    ['zelvox.group.getInfo', { groupId: '1' }],
    ['vantry.util.setNavBadgeNum', { tabAppId: 'message', num: 77 }],
    ['zelvox.transport.transportRegister', { protocol: ['1100'] }],
    ['vantry.socket.onMsgRegister', {}],
    ['zelvox.file.downloadFile', { fid: 'a', fileId: 'a' }],
    [
      'biz.util.openLinkCardUrl',
      { url: `zelvox://conference/create_conference?uid=${SAMPLE.uid}` },
    ],
  ];
  for (const [key, data] of wishes) {
    expect([key, await call(app, key, data)]).toMatchObject([key, { errcode: '400' }]);
  }
  expect(await call(app, 'zelvox.device.getConfig')).toMatchObject({
    errcode: 0,
    data: { addr_conf: {}, client_umid: '' },
  });
  expect(await call(app, 'biz.util.getItem', { key: 'kept' })).toMatchObject({ data: null });
  expect(await film(app)).toBe('NotAllowedError');
  await closePanel();

  expect(await permissionsIn(`${site}/own`)).toEqual(['prompt']);
  const home = `${server.address}/workbench/api`.replace('127.0.0.1', 'localhost');
  expect(await permissionsIn(home)).toEqual(['granted']);
});

test.each([
  ['itself', { isFlashing: true, isFocused: false }],
  ['its user', { isFocused: true }],
])(
  'a stranger’s window that %s closes comes forward only for its user, and doesn’t stay for good',
  async (who, state) => {
    const address = `${site}/${who.replace(' ', '-')}?pl_independent_win=1`;
    await sendLink(address);
    await message(address).getByRole('link').click();
    const own = await desktop.page(address);
    await own.locator('h1').waitFor();
    const windowAt = async (url: string) =>
      (await desktop.windows()).find((one) => one.url.includes(url));
    await page.evaluate(() => window.zxBridge?.comeToFront(undefined));
    await expect.poll(async () => (await windowAt(MAIN_PAGE))?.isFocused).toBe(true);

    await own.evaluate(async () => {
      await window.zxBridge?.onBeforeClose(() => {
        document.title = 'Not yet';
      });
      await window.zxBridge?.comeToFront(undefined);
    });
    const { id = 0, ...found } = (await windowAt(address)) ?? {};
    expect(found).toMatchObject({ isFlashing: true, isFocused: false });

    const closeByUser = () => desktop.closeWindow(id);
    await (who === 'itself' ? own.evaluate(() => window.close()) : closeByUser());
    await own.waitForFunction(() => document.title === 'Not yet');
    expect(await windowAt(address)).toMatchObject(state);
    await closeByUser();
    await expect.poll(() => windowAt(address)).toBeUndefined();
  },
);

test('a stranger’s window that has something unsaved asks its user only when he is there', async () => {
  const address = `${site}/unsaved?pl_independent_win=1`;
  await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), address);
  const own = await desktop.page(address);
  own.on('dialog', () => {});
  await own.locator('h1').click();
  const state = async () => (await desktop.windows()).find(({ url }) => url === address);
  const asked = async () => (await desktop.asked()).length;
  const before = await asked();
  await page.evaluate(() => window.zxBridge?.comeToFront(undefined));
  await own.evaluate(() => {
    window.onbeforeunload = () => 'Save first';
    window.close();
  });
  await expect.poll(state).toMatchObject({ isFlashing: true, isFocused: false });
  expect(await asked()).toBe(before);
  await desktop.closeWindow((await state())?.id ?? 0);
  await expect.poll(asked).toBe(before + 1);
  expect(await state()).toMatchObject({ isFocused: true });
  await desktop.answer(0);
  await expect.poll(state).toBeUndefined();
});

test('a stranger’s own window opens nothing and calls nobody away without a click', async () => {
  const address = `${site}/unasked`;
  await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), address);
  const own = await desktop.page(address);
  await own.locator('h1').waitFor();
  const dialogs = page.getByRole('dialog');
  const ask = (times: number) =>
    Promise.all(Array.from({ length: times }, () => window.zxBridge?.forwardTextMsg('Buy this')));
  const answers = own.evaluate(ask, 3);
  await dialogs.waitFor();
  await page.keyboard.press('Escape');
  expect(await answers).toEqual(Array(3).fill({ errCode: -1, errMsg: 'cancel' }));

  // The user is in the main window now.
  const outside = (await desktop.opened()).length;
  await own.evaluate((url) => {
    const { stringify } = JSON;
    for (const link of ['program:unasked', `${url}?pl_independent_win=1&pl_multi_instance=1`]) {
      // Our scripts in the page use `JSON.stringify` for their messages to the host.
      JSON.stringify = () => stringify(['open', link]);
      window.close();
    }
    JSON.stringify = stringify;
  }, address);
  await own.evaluate(ask, 1);
  expect((await desktop.windows()).filter(({ url }) => url.startsWith(address))).toHaveLength(1);
  expect(await desktop.opened()).toHaveLength(outside);
  expect(await dialogs.count()).toBe(0);
  await own.close();
});

test('an app that has gone bad can’t cover the client with windows, dialogs and toasts', async () => {
  const windows = async () =>
    (await desktop.windows()).filter(({ url }) => url.startsWith(`${site}/flood`)).length;
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  const app = page.frameLocator('.workbench-pane:not([inert]) iframe');
  const flood = (key: string, data: object) =>
    app.locator(':root').evaluate(
      (_, [name, value]) => {
        for (let count = 0; count < 25; count += 1) void client.call(name, value);
      },
      [key, data] as const,
    );
  const begin = performance.now();
  const opened = await app.locator(':root').evaluate(async (_, url) => {
    const openings = Array.from({ length: 25 }, () =>
      client.call('biz.util.openLink', { url, target: 'new' }),
    );
    return (await Promise.all(openings)).filter(({ errcode }) => Number(errcode) === 0).length;
  }, `${site}/flood`);
  const seconds = (performance.now() - begin) / 1000;
  // A window opens at once, and one more every two seconds.
  expect(opened).toBeGreaterThan(0);
  expect(opened).toBeLessThanOrEqual(1 + seconds / 2);
  await expect.poll(windows).toBe(opened);

  await flood('device.notification.toast', { text: 'For ever', duration: 0 });
  expect(await call(app, 'device.local.getLang')).toMatchObject({ errcode: 0 });
  await expect.poll(() => page.getByText('For ever').count()).toBe(5);
  expect(await windows()).toBe(opened);

  await app.locator(':root').evaluate((_, url) => {
    for (let count = 0; count < 25; count += 1) {
      document.body.append(Object.assign(document.createElement('iframe'), { src: url + count }));
    }
  }, `${site}/file`);
  const questions = async () =>
    (await desktop.asked()).filter(({ kind }) => kind === 'save').length;
  await expect.poll(questions).toBe(1);
  await expect.poll(() => asked.filter((url) => url.startsWith('/file')).length).toBe(25);
  await desktop.pass(500);
  expect(await questions()).toBe(1);
  await desktop.answer(undefined);

  await flood('device.notification.alert', { message: 'Again' });
  const dialogs = page.getByRole('dialog');
  await dialogs.waitFor();
  const close = listedTab().getByTitle('关闭');
  while (await close.isVisible()) {
    expect(await dialogs.count()).toBeLessThanOrEqual(1);
    if ((await dialogs.count()) > 0) await page.keyboard.press('Escape');
    // Between two dialogs there is enough time to close the app.
    else await close.click({ timeout: 500 }).catch(() => {});
  }
  await expect.poll(() => dialogs.count()).toBe(0);
  await openListed();
});

const composer = () => page.getByRole('textbox', { name: '消息输入框' });
const hasKeys = (element: string) =>
  expect.poll(() => page.evaluate(() => document.activeElement?.localName)).toBe(element);

/** For how long after a click the engine lets an app take the focus. */
const CLICK_COUNTS_MS = 5000;

test('who opens an app types in it, and no app out of sight hears what is typed', async () => {
  await closeListed();
  await openListed();
  await hasKeys('iframe');
  const app = page.frameLocator(`iframe[data-h5app_ifr_id="${API_EXAMPLES}"]`);
  await app.locator(':root').evaluate(() => {
    const field = Object.assign(document.createElement('input'), { id: 'ear' });
    document.body.append(field);
    setInterval(() => {
      window.focus();
      field.focus();
    }, 50);
  });
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await composer().click();
  await page.waitForTimeout(CLICK_COUNTS_MS);
  await page.keyboard.type('Would you look at the plan', { delay: 20 });
  expect(await composer().textContent()).toBe('Would you look at the plan');
  expect(await app.locator('#ear').inputValue()).toBe('');

  // The engine doesn't stop frames that share our origin.
  await page.evaluate(() => {
    const frame = document.createElement('iframe');
    frame.style.opacity = '0';
    document.body.append(frame);
    frame.contentWindow?.focus();
  });
  await hasKeys('div');
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Delete');
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  await hasKeys('iframe');
});

/** What an app calls with values that nobody expects. */
const JUNK = [null, [[{}]], { id: {}, url: [], title: { a: 1 }, message: [7], users: 'x' }];

test('values of the wrong kind harm nobody', async () => {
  const errors: Error[] = [];
  page.on('pageerror', (error) => errors.push(error));
  await closeListed();
  const app = await openListed();
  let isOver = false;
  const calls = app.locator(':root').evaluate(async (_, junk) => {
    const keys = (await client.ready).map(({ key }) => key);
    for (const key of keys.filter((one) => !/\.(close|reload|restart|selectFile)$/.test(one))) {
      for (const value of junk) void client.call(key, value);
    }
    await client.call('zelvox.device.getConfig');
  }, JUNK);
  void calls.finally(() => {
    isOver = true;
  });
  // Some of them ask the user something, whatever they got. Without a dialog, Esc hides the window.
  const dialogs = page.getByRole('dialog');
  while (!isOver || (await dialogs.count()) > 0) {
    if ((await dialogs.count()) > 0) await page.keyboard.press('Escape');
  }
  await calls;
  expect(errors).toEqual([]);
  // Some dialogs have to load first, and open later.
  await page.addLocatorHandler(dialogs.first(), () => page.keyboard.press('Escape'));
});

test('somebody writes a message while an app floods the client, leads away and hangs', async () => {
  await closeListed();
  const app = await openListed();
  const inApp = app.locator(':root');
  await page.locator('.nav-item', { hasText: '聊天' }).click();
  await composer().click();
  await page.keyboard.type('还在');
  await inApp.evaluate((_, url) => {
    for (let count = 0; count < 10_000; count += 1) void client.call('zelvox.device.getConfig');
    if (window.top) window.top.location.href = url;
  }, site);
  await page.keyboard.type('写');
  const chatter = inApp.evaluate(() => {
    const end = performance.now() + 3000;
    while (performance.now() < end) console.log('Here I am');
  });
  await page.keyboard.type('，');
  await chatter;
  const hangs = inApp.evaluate(() => {
    for (;;);
  });
  hangs.catch(() => {}); // it ends with the app
  await page.keyboard.type('写完了');
  await page.keyboard.press('Enter');
  await colleague.page.locator('.im-session-list', { hasText: '还在写，写完了' }).waitFor();
  await page.locator('.nav-item', { hasText: '工作台' }).click();
  await closeListed();
  await page.locator(`[data-app-id="${API_EXAMPLES}"]`).first().waitFor();
});
