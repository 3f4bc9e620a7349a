/*
 * Runs one client beside a small local web server and checks it from outside: requests go in
 * through a page's bridge, and the results are read from window states, dialogs, files and
 * messages. The tests share that client, its main page and the server, and they depend on their
 * order. The app window opened in the third test is closed in the fourth, and the list of reports
 * filled by one download is read again for the next. The last test quits the client, so nothing
 * that needs it can come after.
 */
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { DownloadProgress, Envelope } from '../../host/channel';
import { type Client, launch } from '../tools/launch';

/**
 * A part of the main page's address. It serves both to get the page from the client and to find
 * its window, as windowAt looks for a piece of the address.
 */
const MAIN = 'dist/index.html';

/** Web pages and files outside the client. What is called "slow" comes in two parts. */
const web = createServer(({ url = '' }, response) => {
  // The redirect carries an fid and a filename of its own. The download test expects 42 and
  // report.pdf, which stand in the address it asked for, so the values given here must not win.
  if (url === '/moved') {
    response.writeHead(302, { location: '/slow#fid=9&filename=other.pdf' }).end();
    return;
  }
  // Other paths all get the same small page, so a test can make up names like /app or /editor. Its
  // paragraph is there to be clicked.
  if (!url.startsWith('/slow')) {
    response.writeHead(200, { 'content-type': 'text/html' }).end('<title>App</title><p>An app</p>');
    return;
  }
  // The length covers both parts, 6 bytes each. The 700 ms between them give a download time to
  // report that it is progressing before it completes.
  response.writeHead(200, { 'content-length': 12, 'content-type': 'application/pdf' });
  response.write('first ');
  setTimeout(() => response.end('second'), 700);
});

let site: string;
let client: Client;
let page: Page;

beforeAll(async () => {
  // Port 0 lets the system pick a free one, so the address can be read only after the server has
  // begun to listen.
  await new Promise<void>((done) => web.listen(0, '127.0.0.1', done));
  site = `http://127.0.0.1:${(web.address() as AddressInfo).port}`;
  client = await launch({ system: 'windows 10.0.19045' });
  page = await client.page(MAIN);
  // Waits until something stands inside #app-main, so that no test talks to a page that is still
  // starting.
  await page.waitForSelector('#app-main > *');
});

afterAll(async () => {
  await client.close();
  web.close();
});

/**
 * Calls send inside the given page and returns its answer. Name and value travel as one array
 * because evaluate passes a single argument. A page without a bridge gives undefined, so a null in
 * the tests comes from the bridge.
 */
const ask = (from: Page, type: string, data?: unknown): Promise<unknown> =>
  from.evaluate(([name, value]) => window.zxBridge?.send(name, value), [type, data] as const);

/**
 * Lists the windows anew at each call and takes the first whose address contains the text, or
 * undefined if none does. What it returns is a snapshot, so a change is seen only by asking again.
 */
const windowAt = async (address: string) =>
  (await client.windows()).find(({ url }) => url.includes(address));

/**
 * Repeats a check until it no longer throws, and fails with its last error when the time is up. A
 * window may change some time after the request that caused it was answered.
 */
const soon = (check: () => Promise<unknown>) => vi.waitFor(check);

/** Lets a page hold its window open. */
async function object(page: Page): Promise<void> {
  // Without a listener, Playwright would answer the dialog itself.
  page.on('dialog', () => {});
  // Chromium heeds this only once the user has done something in the page, which is why callers
  // click on a paragraph before they close the window.
  await page.evaluate(() => window.addEventListener('beforeunload', (e) => e.preventDefault()));
}

test('the client opens on its login window, and its close button only hides it', async () => {
  await soon(async () =>
    expect(await windowAt(MAIN)).toMatchObject({
      isVisible: true,
      isResizable: false,
      minimum: [800, 500],
      bounds: { width: 800, height: 500 },
    }),
  );
  // The window is hidden while its page lives on; later tests go on using the same page object.
  await ask(page, 'close');
  await soon(async () => expect(await windowAt(MAIN)).toMatchObject({ isVisible: false }));
  await client.activate();
  await soon(async () => expect(await windowAt(MAIN)).toMatchObject({ isVisible: true }));
});

test('web servers know the client by a word', async () => {
  // Anchored at both ends: the usual beginning of a browser's name has to remain, and the word
  // must come last.
  expect(await page.evaluate(() => navigator.userAgent)).toMatch(/^Mozilla.* zelvox$/);
});

test('each kind of window gets its own part of the host', async () => {
  expect(await ask(page, 'pathsExists', [client.home, '/nowhere'])).toEqual([true, false]);
  // Rights differ by kind of window, and neither kind has them all: the main page may look for
  // paths but gets null here, while an app can be given this very request further down.
  expect(await ask(page, 'callAppSdk', { action: 'commonParams' })).toBeNull();
  expect(await ask(page, 'openBrowserWindow', { url: `${site}/app?pl_win_w=600` })).toBe(true);

  const app = await client.page(`${site}/app`);
  // The width is taken from pl_win_w=600 in the address, and it becomes the minimum width too.
  expect(await windowAt(site)).toMatchObject({ bounds: { width: 600 }, minimum: [600, 500] });
  expect(await ask(app, 'pathsExists', ['/'])).toBeNull();
  expect(await ask(app, 'relaunch')).toBeNull();
  // Only pages of the organisation may ask for the user's data.
  expect(await ask(app, 'callAppSdk', { action: 'commonParams' })).toBeNull();
  // Names the site of the organisation. The app page, already open, got null a moment ago and now
  // gets an object for the same request, so the right is decided at each request and not when the
  // window opens.
  await ask(page, 'setWebFedConf', site);
  expect(await ask(app, 'callAppSdk', { action: 'commonParams' })).toMatchObject({ errCode: 110 });
  // undefined is what an allowed request with nothing to return gives, as opposed to the null of
  // one that is turned down.
  expect(await ask(app, 'comeToFront')).toBeUndefined();

  await ask(page, 'openPicPreview', { datas: { url: `${site}/picture`, status: 'done' } });
  const viewer = await client.page('pic-preview');
  // The viewer has a bridge under another name, through which it reads the data handed to
  // openPicPreview. It gets that and no look at the disk.
  expect(await viewer.evaluate('picHost.send("readPicDatas")')).toMatchObject({ status: 'done' });
  expect(await viewer.evaluate('picHost.send("pathsExists", ["/"])')).toBeNull();
  await viewer.evaluate('window.close()');

  // Runs inside a page. The first entry tells whether the bridge offers file access, and after it
  // come the names of Node globals found on window. A list with one entry means that none of those
  // is there.
  const powers = () => [
    typeof window.zxBridge?.getStatByPath,
    ...['require', 'process', 'module', 'Buffer'].filter((name) => Reflect.get(window, name)),
  ];
  expect(await app.evaluate(powers)).toEqual(['undefined']);
  expect(await page.evaluate(powers)).toEqual(['function']);
});

test('a page holds its window open until it lets go', async () => {
  const app = await client.page(`${site}/app`);
  // Both are put on window because the later evaluate calls can't reach the variables of this one,
  // and offBeforeClose is given the same function that was registered.
  await app.evaluate(async () => {
    const told: number[] = [];
    const cbk = () => told.push(1);
    Object.assign(window, { told, cbk });
    await window.zxBridge?.onBeforeClose(cbk);
  });
  const { id } = (await windowAt(site)) ?? { id: 0 };
  // The first attempt only calls the page back and leaves the window open, so the page can still
  // take its callback away. After that the second attempt closes it.
  await client.closeWindow(id);
  await app.waitForFunction('told.length === 1');
  await app.evaluate('zxBridge.offBeforeClose(cbk)');
  await client.closeWindow(id);
  await soon(async () => expect(await windowAt(site)).toBeUndefined());
});

test('a page that cannot load says why, and one that wants to stay makes us ask', async () => {
  const nowhere = 'http://127.0.0.1:9/nowhere';
  await ask(page, 'openBrowserWindow', { url: nowhere });
  await soon(async () => expect(await windowAt(nowhere)).toBeDefined());
  // The window keeps the address that was asked for, while the page in it is the browser's own
  // error page and has to be looked up as such.
  const failed = await client.page('chrome-error');
  await failed.waitForFunction(() => document.body?.textContent.includes('无法载入页面'));

  await ask(page, 'openBrowserWindow', { url: `${site}/editor` });
  const editor = await client.page(`${site}/editor`);
  await object(editor);
  await editor.click('p');
  const { id } = (await windowAt('/editor')) ?? { id: 0 };
  await client.closeWindow(id);
  // The page's objection turns into a question by the host, which is the latest in the list of
  // those asked. The window goes only after the answer that confirms it.
  await soon(async () =>
    expect((await client.asked()).at(-1)).toMatchObject({ options: { message: '确定要关闭吗？' } }),
  );
  await client.answer('确定');
  await soon(async () => expect(await windowAt('/editor')).toBeUndefined());
});

test('the menu speaks to the main page, and zooms the window in front', async () => {
  await page.evaluate(() => {
    // The listener has to stand before the menu is clicked. The value comes as the text 'true',
    // not as a boolean, and is compared as such below.
    window.zxBridge?.hostChannel.on('setting', (_event, value) =>
      Object.assign(window, { wantsSettings: value }),
    );
  });
  await client.clickMenu('Pellin', '偏好设置');
  await page.waitForFunction(() => Reflect.get(window, 'wantsSettings') === 'true');

  await client.clickMenu('窗口', '内容放大');
  expect(await ask(page, 'getZoomFactor')).toBeCloseTo(1.12);
  // Twenty steps are more than the range allows: whether each takes off 0.12 or divides by 1.12,
  // they would lead from 1.12 to below 0.25. The exact value therefore shows a lower bound.
  for (let click = 0; click < 20; click += 1) await client.clickMenu('窗口', '内容缩小');
  expect(await ask(page, 'getZoomFactor')).toBe(0.25);
  await client.clickMenu('窗口', '内容复原');
  expect(await ask(page, 'getZoomFactor')).toBe(1);
});

test('links of pages go where they belong, never into a window of the engine', async () => {
  // Earlier tests may have left windows open, so the number is compared with the one before and
  // not with a fixed one.
  const before = (await client.windows()).length;
  // The two addresses that must be dropped come first. Had one been passed on to the system, it
  // would stand in the list of opened links, which is compared as a whole.
  await page.evaluate((address) => {
    window.open('file:///etc/passwd');
    window.open('javascript:alert(1)');
    window.open(address);
  }, `${site}/outside`);
  await soon(async () =>
    expect(await client.opened()).toEqual([{ action: 'openExternal', target: `${site}/outside` }]),
  );
  expect(await client.windows()).toHaveLength(before);
});

test('a download reports its progress, finds a free name and is remembered, wherever the file lies', async () => {
  const folder = join(client.home, 'Downloads');
  mkdirSync(folder, { recursive: true });
  // Takes the name beforehand, so the download has to move on to report(1).pdf.
  writeFileSync(join(folder, 'report.pdf'), 'older');
  await page.evaluate(() => {
    // Listening begins before the download does, or the first report, checked below as told[0],
    // could be missed.
    const told: unknown[] = [];
    Object.assign(window, { told });
    window.zxBridge?.hostChannel.on('downloadFile', (_event, progress) => told.push(progress));
  });
  expect(await ask(page, 'getDownloadPath', '7')).toBe(folder);
  // The host's instructions travel in the fragment, which isn't sent to the server. The folder is
  // encoded so that no character in it can be taken for a separator.
  const link = `${site}/moved#fid=42&filename=report.pdf&path=${encodeURIComponent(folder)}`;
  expect(await ask(page, 'downloadURL', link)).toBe(true);
  const downloads = () => page.evaluate<DownloadProgress[]>('told');
  await soon(async () => expect((await downloads()).at(-1)).toMatchObject({ type: 'done' }));

  const told = await downloads();
  const savePath = join(folder, 'report(1).pdf');
  // The free name is settled by the first report already, not only when the file is complete.
  expect(told[0]).toMatchObject({ type: 'updated', state: 'progressing', fid: '42', savePath });
  expect(told.at(-1)).toMatchObject({ state: 'completed', savePath, receivedBytes: 12 });
  expect(readFileSync(savePath, 'utf8')).toBe('first second');
  // The record is filed under the fid and has the same ts as the first report. Comparing the whole
  // object also shows that nothing else has been recorded.
  expect(await ask(page, 'getDownloadInfos')).toEqual({
    42: { path: savePath, size: 12, ts: told[0]?.ts },
  });
});

test('a download into any other folder asks the user, who may think better of it', async () => {
  const asked = (await client.asked()).length;
  // Not awaited here: the request may stay open until the dialog is answered, which happens
  // further down.
  const waiting = ask(page, 'downloadURL', `${site}/slow#fid=43&path=%2Fetc`);
  await soon(async () => expect(await client.asked()).toHaveLength(asked + 1));
  expect((await client.asked()).at(-1)).toMatchObject({ options: { title: '另存为' } });
  await client.answer(undefined);
  // Giving up the dialog doesn't make the request fail, it still answers true. The outcome is
  // found in the last report, with an empty savePath since no file was chosen.
  expect(await waiting).toBe(true);
  await soon(async () =>
    expect(await page.evaluate('told.at(-1)')).toMatchObject({
      fid: '43',
      state: 'cancelled',
      savePath: '',
    }),
  );
});

test('a link from outside waits for the login', async () => {
  // Answers the host as the logged-in page does.
  await page.evaluate(() => {
    // Notes the type and data of each request, then replies on the channel that the request names
    // in callbackId. The listener stays for later tests, and the name in its reply is the one the
    // tray's tooltip shows there.
    const requests: unknown[] = [];
    Object.assign(window, { requests });
    window.zxBridge?.hostChannel.on('asynchronous-reply', (event, request: Envelope) => {
      requests.push([request.type, request.data]);
      event.sender.send(request.callbackId, { errCode: 0, data: { name: '张三' } });
    });
  });
  const requests = () => page.evaluate('requests');
  // The type given twice must not keep the link from being understood. Only chatId is checked in
  // what arrives.
  await client.visit('pellin.exe', 'zelvox://message/open_message?chatId=5&type=2&type=1');
  await client.visit('pellin.exe', 'zelvox://conference/create_conference?uid=9');
  // Both links came before the login and were held. Setting the login state lets the conference
  // through; the conversation must also wait for the session list, so at this point there is a
  // single request.
  await ask(page, 'setLoginState', true);
  await soon(async () => expect(await requests()).toEqual([['createConference', { uid: '9' }]]));
  await ask(page, 'sessionListReady');
  await soon(async () =>
    expect(await requests()).toContainEqual([
      'toConversation',
      expect.objectContaining({ chatId: '5' }),
    ]),
  );
});

test('links to nowhere, however many, bring one box at a time', async () => {
  const before = (await client.asked()).length;
  // No two of the addresses are equal, so dropping repeated ones would not be enough to pass.
  const links = Array.from({ length: 300 }, (_, count) => `zelvox://nowhere${count}`);
  // Each round hands over all 300 links at once and may add one question only. The second round
  // shows that an answered box makes room for a new one, and the last check that no further box
  // was queued.
  for (const round of [1, 2]) {
    await client.visit('pellin.exe', ...links);
    await soon(async () => expect(await client.asked()).toHaveLength(before + round));
    await client.answer('知道了');
  }
  expect(await client.asked()).toHaveLength(before + 2);
});

test('each user gets the window back as he left it', async () => {
  // The argument is the user's id. For 7 no size is stored yet, so the window goes from the
  // login's size to the default of 950 by 650.
  await ask(page, 'openResize', '7');
  await soon(async () => expect((await client.tray()).toolTip).toBe('Pellin - 张三'));
  expect(await windowAt(MAIN)).toMatchObject({ bounds: { width: 950, height: 650 } });
  await client.resizeWindow((await windowAt(MAIN))?.id ?? 0, 1100, 700);
  // Sizes are stored per user in a file named after the id. Waiting for it keeps the return to the
  // login from overtaking the saving.
  await soon(async () =>
    expect(readdirSync(join(client.home, '.config/pellin/Local Setting'))).toContain(
      'WindowSize_7.json',
    ),
  );

  await ask(page, 'backToLogin');
  await soon(async () => expect(await windowAt(MAIN)).toMatchObject({ isResizable: false }));
  expect(await windowAt(MAIN)).toMatchObject({ bounds: { width: 800, height: 500 } });
  // User 8 has no stored size and gets the default, not the 1100 by 700 of user 7. That 7 gets
  // those back afterwards shows that the login's 800 by 500 was not stored for him.
  await ask(page, 'openResize', '8');
  expect(await windowAt(MAIN)).toMatchObject({ bounds: { width: 950, height: 650 } });
  await ask(page, 'openResize', '7');
  expect(await windowAt(MAIN)).toMatchObject({ bounds: { width: 1100, height: 700 } });
});

test('files and secrets reach the main page', async () => {
  // The two characters are six bytes in UTF-8, so the text comes out right only if the page
  // receives the bytes unchanged. A missing file would be decoded as an empty text and fail the
  // comparison.
  writeFileSync(join(client.home, 'a.txt'), '你好');
  const text = await page.evaluate(
    async (path) => {
      const file = await window.zxBridge?.getStatByPath?.(path);
      return new TextDecoder().decode(file?.data);
    },
    join(client.home, 'a.txt'),
  );
  expect(text).toBe('你好');

  await page.evaluate(() => window.zxBridge?.secrets?.keep('password', 'hunter2'));
  expect(await page.evaluate(() => window.zxBridge?.secrets?.read('password'))).toBe('hunter2');
  // The page reads the word back as it was, yet the file must not show it, so it has to be stored
  // in another form.
  const stored = join(client.home, '.config/pellin/Local Setting/Secrets.json');
  expect(readFileSync(stored, 'utf8')).not.toMatch(/hunter2|aHVudGVyM/);
});

// Each row holds a request, its data and the answer. Names that aren't served give null, among
// them '__proto__', which a plain lookup in an object would find. The other requests exist but get
// data of the wrong kind or out of bounds, and must answer rather than throw.
test.each<[string, unknown, unknown]>([
  ['formatDisk', undefined, null],
  ['__proto__', undefined, null],
  ['openFile', { path: '/etc/passwd' }, false],
  ['pathsExists', 'no list', []],
  ['setHotkeysConf', 5, false],
  ['getDownloadPath', '../../../escaped', expect.stringMatching(/Downloads$/)],
  ['setZoomFactor', 'wide', undefined],
  ['addDownloadInfo', null, []],
  ['unzip', { zipPath: '--help', targetPath: '/' }, expect.stringContaining('cannot find')],
])('a page that asks for %s with %j gets a clear answer', async (type, data, answer) => {
  // toEqual accepts matchers in place of values, which the table uses where a path or message
  // isn't fixed. An id full of '../' still leads to Downloads, and '--help' is looked for as a
  // file instead of being read as an option.
  expect(await ask(page, type, data)).toEqual(answer);
});

test('a second start shows the running client and ends', async () => {
  await ask(page, 'close');
  await soon(async () => expect(await windowAt(MAIN)).toMatchObject({ isVisible: false }));
  // Started with the home of the running client, so that the two belong together. The window was
  // hidden first because only then can one see that the second start brings it back.
  const second = await launch({ home: client.home });
  await once(second.process, 'exit');
  await soon(async () => expect(await windowAt(MAIN)).toMatchObject({ isVisible: true }));
});

test('a page that holds a quit up keeps the main window, until the user lets it go', async () => {
  await ask(page, 'openBrowserWindow', { url: `${site}/draft` });
  const draft = await client.page(`${site}/draft`);
  await object(draft);
  await draft.click('p');
  const questions = async () => (await client.asked()).length;
  const before = await questions();

  await client.clickMenu('Pellin', '退出');
  await soon(async () => expect(await questions()).toBe(before + 1));
  await client.answer('取消');
  // After a cancelled quit the close button must merely hide the window again. If the client still
  // believed it was quitting, the main window would be lost here.
  await ask(page, 'close');
  await soon(async () => expect(await windowAt(MAIN)).toMatchObject({ isVisible: false }));
  await client.activate();

  await client.clickMenu('Pellin', '退出');
  await soon(async () => expect(await questions()).toBe(before + 2));
  await client.answer('确定');
  await once(client.process, 'exit');
  // A regular end gives 0; a crash gives another code, and a process ended by a signal has null
  // here.
  expect(client.process.exitCode).toBe(0);
});
