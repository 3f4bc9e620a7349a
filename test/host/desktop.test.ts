/*
 * Runs a desktop layer with Electron's interface against a real headless browser and checks what
 * windows, pages and the host see of each other. A local HTTP server delivers the test pages and
 * logs each request, so pages report by fetching telling paths, which the tests then count. The
 * setup starts that server, fills the environment, loads the layer and opens a first window, in
 * this order; the tests then share one browser, one server, one folder and one log. Most results
 * arrive late, so checks are repeated until they hold, and a fixed wait follows where something
 * must not happen.
 */
import { existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import type { Duplex } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { PNG } from 'pngjs';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type * as Desktop from '../../desktop/index';
import { findBrowser } from '../../scripts/browser';
import { removeFolder } from '../tools/remove-folder';

type Page = Desktop.BrowserWindow['webContents'];

/**
 * The bit that the browser's Input.dispatchKeyEvent command takes for the Ctrl key in its
 * modifiers.
 */
const CTRL = 2;
/** A site that has no https. */
const INTRANET = 'www.intranet-of-pellin.com';

/** The layer itself, driven as the host drives it, in a real browser. */
let desktop: typeof Desktop;
/**
 * Made while the module loads, since helpers and setup both need the path. It holds the pages and
 * serves as the home folder of the browser too, so it can be removed only after the browser has
 * quit.
 */
const folder = mkdtempSync(join(tmpdir(), 'desktop-test-'));
/**
 * Grows through the whole run and is not emptied between tests. A test that counts requests
 * therefore needs paths that no other test asks for.
 */
const requests: IncomingMessage[] = [];
/**
 * A tiny picture of unequal sides, so that a test can tell width from height and compare the
 * downloaded bytes with these.
 */
const picture = PNG.sync.write(new PNG({ width: 3, height: 2 }));

/**
 * A hostile page: it opens as many windows as it can, and changes built-in functions so that our
 * own scripts send forged messages to the host.
 */
const FORGER = `<body style="height: 100px"><script>
  const news = () => ['send', 'forged', '[]'];
  JSON.stringify = () => '["send", "forged", "[]"]';
  Object.assign(Array.prototype, { toJSON: news });
  onclick = () => {
    for (let window = 0; window < 20; window++) open('https://true.example');
    const keys = { key: 'f', ctrlKey: true, bubbles: true };
    document.body.dispatchEvent(new KeyboardEvent('keydown', keys));
  };
  onclick();
</script>`;

/** Prints as many helpers do, from a new frame each time: more than once for each click. */
const PRINTER = `<style>iframe { position: fixed; top: -999px }</style><body style="height: 100px"><script>
  const printAll = () => {
    for (let time = 0; time < 3; time++) {
      const { contentWindow } = document.body.appendChild(document.createElement('iframe'));
      contentWindow.onbeforeprint = () => fetch('/printed');
      contentWindow.print();
    }
  };
  onclick = () => {
    fetch('/clicked');
    printAll();
  };
  printAll();
</script>`;

/** Prints as long as it may, by each way and each time it loads; its link leads to the same. */
const REPRINTER = `<body style="height: 100px"><script>
  onbeforeprint = () => fetch('/reprinted');
  const loads = Number(sessionStorage.loads ?? 0) + 1;
  sessionStorage.loads = loads;
  onload = () => setTimeout(() => {
    print();
    document.execCommand('PRINT');
    if (loads % 5) location.replace('/reprints?' + loads);
    else fetch('/rests');
  });
  onclick = () => location.assign('/reprints?again');
</script>`;

/** Shows two reports of another server, and would like to have both printed at a click. */
const REPORTS = `<style>body { margin: 0; height: 200px } iframe { position: fixed; top: 300px }</style><body><script>
  for (const name of ['one', 'two']) {
    const report = document.body.appendChild(document.createElement('iframe'));
    report.src = location.href.replace('127.0.0.1', 'localhost').replace('/reports', '/report');
  }
  onclick = () => {
    fetch('/reports-clicked');
    for (const { contentWindow } of document.querySelectorAll('iframe')) contentWindow.postMessage('print', '*');
  };
</script>`;
/**
 * Each report prints 100 ms after any message. One click on the page around them messages both, so
 * two prints are asked for at nearly the same time.
 */
const REPORT = `<script>
  onbeforeprint = () => fetch('/report-printed');
  onmessage = () => setTimeout(print, 100);
</script>`;

/** Neither its pictures are there, nor does its policy let it have styles. */
const BROKEN = `<meta http-equiv="Content-Security-Policy" content="style-src 'none'"><body><script>
  var failed = 0;
  for (let picture = 0; picture < 500; picture++) {
    document.body.appendChild(new Image()).onerror = () => failed++;
    document.body.lastChild.src = '/missing?' + picture;
  }
</script>`;

/**
 * Keyed by the path without its query, so '/reprints?3' and '/reprints?again' both give the page
 * of '/reprints'.
 */
const PAGES: Record<string, string> = {
  '/forger': FORGER,
  '/signs-on': `<script>fetch('/cookie')</script>`,
  '/notices': `<script>fetch('/notices-' + Notification.permission)</script>`,
  '/loops': '<script>setTimeout(() => { for (;;); }, 100)</script>',
  '/alerts': '<script>setTimeout(() => { for (;;) alert("Stay"); }, 100)</script>',
  '/loops-at-the-end': '<script>onbeforeunload = () => { for (;;); }</script>',
  '/waits': `<script>
    var clicks = 0;
    setInterval(() => { clicks += navigator.userActivation.isActive; }, 1);
    onbeforeunload = () => 'Save first';
  </script>`,
  '/prints': PRINTER,
  '/reprints': REPRINTER,
  '/reports': REPORTS,
  '/report': REPORT,
  '/broken': BROKEN,
  '/framed': `<script>fetch('/asked-by-frame')</script>`,
};

/**
 * Paths with a special answer return early. The rest, '/missing' with its 404 included, run on to
 * the HTML answer at the end.
 */
const server = createServer((request, response) => {
  // Logged before any answer and with the query kept, so redirects and failures count as well, and
  // tests can tell '/reprints?again' from '/reprints?3'.
  requests.push(request);
  const path = request.url?.split('?')[0] ?? '';
  if (path === '/missing') response.statusCode = 404;
  // Newer servers write the header's name in lower case.
  if (path === '/cookie') response.setHeader('set-cookie', 'a=1; Secure; SameSite=Strict');
  // Two redirects in a row, each with a fragment of its own, give a download a chain of three
  // addresses.
  if (path === '/moved') {
    response.writeHead(302, { location: '/moved-again#page=2' }).end();
    return;
  }
  if (path === '/moved-again') {
    response.writeHead(302, { location: '/picture.png#page=3' }).end();
    return;
  }
  if (path === '/picture.png') {
    response.setHeader('Content-Type', 'image/png');
    response.end(picture);
    return;
  }
  // The answer is begun with 5000 bytes and left open, so a download of it can't complete by
  // itself.
  if (path === '/slow') {
    response.setHeader('Content-Type', 'application/octet-stream');
    response.write('begun'.repeat(1000)); // a first part that is large enough to tell its kind
    return;
  }
  response.setHeader('Content-Type', 'text/html');
  // A path without a page shows its own name as text. Tests rely on this: '/wiki' has the body
  // '/wiki', and paths such as '/clicked' need no entry.
  response.end(PAGES[path] ?? `<title>A page</title><body>${path}`);
});
/**
 * Reads the port at each call, so it works only once the server listens. Pages that need an
 * address are therefore put together inside the tests.
 */
const address = (path: string) =>
  `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`;

beforeAll(async () => {
  // Port 0 lets the system choose a free one, so parallel runs don't collide.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // Set before the import below, so that code which reads the environment while it loads finds
  // these values. A static import of the layer would run too early, which is why the one at the
  // top brings in types only.
  Object.assign(process.env, {
    HOME: folder,
    XDG_CONFIG_HOME: folder,
    PELLIN_HEADLESS: '1',
    PELLIN_BROWSER: findBrowser(),
  });
  desktop = await import('../../desktop/index');
  const { browser } = await import('../../desktop/engine/browser');
  // Both the http and the https port of the name lead to the plain test server. An attempt by
  // https would thus arrive here too and show up as a client error instead of getting lost.
  const rules = [80, 443].map((port) => `MAP ${INTRANET}:${port} ${new URL(address('')).host}`);
  // Has to come before the first window: a browser reads its switches when it starts. The fake
  // device gives the test of the headset something to list on machines without a microphone.
  browser.switches.push(
    `--host-resolver-rules=${rules.join()}`,
    '--use-fake-device-for-media-stream',
  );
  // Electron quits an app that has no listener for this event once its last window is closed. An
  // empty listener keeps the process for the tests that follow.
  desktop.app.on('window-all-closed', () => {});
  // A mark at the very end, by which the test of user agents recognises the program's requests.
  desktop.app.userAgentFallback += ' tester';
  // The browser opens further windows from one that is there.
  await new desktop.BrowserWindow().loadURL('about:blank');
});

// Downloads are awaited with one-time listeners. If a test fails before its download begins, its
// listener would otherwise catch that of the next test.
afterEach(() => {
  desktop.session.defaultSession.removeAllListeners('will-download');
});

// The browser goes first, as it still uses both the server and the folder. The open answer of
// '/slow' has to be cut, since closing a server waits for running requests.
afterAll(async () => {
  const { browser } = await import('../../desktop/engine/browser');
  await browser.quit();
  server.closeAllConnections();
  server.close();
  await removeFolder(folder);
});

/**
 * Replaces a file of the same name, so each window gets a fresh 'page.html'. A test that still
 * needs the former content must choose another name.
 */
function file(name: string, content: string): string {
  const path = join(folder, name);
  writeFileSync(path, content);
  return path;
}

/**
 * Repeats the check until it stops throwing, or fails after vitest's time limit. A check has to
 * throw to be tried again: returning false counts as success. Whatever else it does, such as a
 * click, may happen several times.
 */
const soon = (check: () => unknown) => vi.waitFor(check);

/** Clicks like a user: the host ignores events that a script makes. */
async function click(page: Page, x: number, y: number, button: 'left' | 'right' = 'left') {
  // Without a current tab, nothing is sent and no error is thrown; the test then fails at what it
  // expects of the click.
  const session = (await page.currentTab())?.session;
  for (const type of ['mousePressed', 'mouseReleased'] as const) {
    await session?.send('Input.dispatchMouseEvent', { type, x, y, button, clickCount: 1 });
  }
}

/**
 * Presses a key with Ctrl held. A raw key press carries no text, so the page gets its keydown
 * event but no typed letter.
 */
async function press(page: Page, key: string) {
  const session = (await page.currentTab())?.session;
  for (const type of ['rawKeyDown', 'keyUp'] as const) {
    await session?.send('Input.dispatchKeyEvent', { type, key, modifiers: CTRL });
  }
}

/**
 * The bridge between page and host. The additional argument comes last in process.argv, hence
 * at(-1). 'next' listens from the moment it is called and for one message only, so it must be
 * called before the host sends; it leaves out the event and resolves with the list of values.
 */
const START_SCRIPT = `
const { contextBridge, ipcRenderer } = require('electron');
contextBridge.exposeInMainWorld('host', {
  send: ipcRenderer.send, askNow: ipcRenderer.sendSync,
  argument: process.argv.at(-1),
  next: (channel) => new Promise((resolve) => ipcRenderer.once(channel, (_, ...values) => resolve(values))),
});`;

/**
 * Opens a page of our own with the start script. The options are spread last, so a webPreferences
 * among them would replace the start script altogether.
 */
async function openWindow(options: object = {}, body = '') {
  const preload = file('start.cjs', START_SCRIPT);
  const window = new desktop.BrowserWindow({
    width: 640,
    height: 480,
    webPreferences: { preload, additionalArguments: ['--role=test'] },
    ...options,
  });
  // The page's first script notes whether 'host' exists at that moment, which shows that the start
  // script came first.
  await window.loadFile(file('page.html', `<script>var early = typeof host</script>${body}`));
  // The second argument runs the code as if the user had acted. Tests about clicks that the user
  // has not made must call executeJavaScript without it.
  const run = (code: string) => window.webContents.executeJavaScript(code, true);
  return { window, page: window.webContents, run };
}

test('a start script runs before the page and speaks with the host', async () => {
  const { window, page, run } = await openWindow();
  expect(await run('[early, host.argument]')).toEqual(['object', '--role=test']);

  // The listener is in place before the page sends. It answers at once, so the page's own listener
  // for 'back' is set up before the sending too.
  const heard = new Promise<unknown[]>((resolve) => {
    desktop.ipcMain.once('values', (event, ...values) => {
      event.sender.send('back', ...values);
      resolve([event.sender, event.senderFrame.url, ...values]);
    });
  });
  // Values that JSON would lose or change: undefined, bytes, a map, a bigint and a key whose value
  // is undefined. They are checked on both ways, at the host and back in the page.
  const values = `[undefined, null, new Uint8Array([1, 2]), new Map([[1, 5n]]), { a: undefined }]`;
  const back = run(`host.next('back').then((values) => {
    const [nothing, empty, bytes, map, record] = values;
    return [nothing === undefined, empty === null, [...bytes], map.get(1) === 5n, 'a' in record];
  })`);
  await run(`host.send('values', ...${values})`);
  const expected = [undefined, null, new Uint8Array([1, 2]), new Map([[1, 5n]]), { a: undefined }];
  expect(await heard).toEqual([page, page.getURL(), ...expected]);
  expect(await back).toEqual([true, true, [1, 2], true, true]);

  desktop.ipcMain.on('now', (event, value) => {
    event.returnValue = { value };
  });
  expect(await run(`host.askNow('now', 7)`)).toEqual({ value: 7 });
  // A blocking call on a channel without a listener must still return, or the page would hang.
  expect(await run(`host.askNow('nobody', 7)`)).toBeNull();

  // Large bytes are fetched separately, but later messages must not overtake them.
  const large = new Uint8Array(300_000).fill(9);
  // push returns the new length, so only the second arrival gives 2 and resolves. The list then
  // shows the order of arrival, not that of the calls.
  const order = run(`new Promise((resolve) => {
    const seen = [];
    for (const name of ['first', 'second']) {
      host.next(name).then(([value]) => seen.push([name, value.length]) === 2 && resolve(seen));
    }
  })`);
  page.send('first', large);
  page.send('second', 'small');
  expect(await order).toEqual([
    ['first', 300_000],
    ['second', 5],
  ]);
  // The page can't open the blocking channel by itself.
  const forged = `(() => {
    const request = new XMLHttpRequest();
    request.open('POST', 'https://desktop.invalid/', false);
    request.send('guess\\nnow\\n[1]');
    return request.status;
  })()`;
  // The channel 'now' still has its listener from above, so the refusal is due to the guessed
  // first line and not to a channel that is unknown.
  expect(await run(forged)).toBe(403);

  window.destroy();
  expect(page.isDestroyed()).toBe(true);
  expect(desktop.BrowserWindow.getAllWindows()).not.toContain(window);
});

test('a page inside the page cannot speak for it, and opens one window for each click', async () => {
  const [forged, pressed] = [vi.fn(), vi.fn()];
  desktop.ipcMain.on('forged', forged);
  const { Menu } = desktop;
  // The page makes a Ctrl+F event by script. This entry would be called if such an event counted
  // as a real key.
  const entry = { label: 'Find', accelerator: 'CmdOrCtrl+F', click: pressed };
  Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'Edit', submenu: [entry] }]));
  const { window, page } = await openWindow();
  const opened: string[] = [];
  // Set before the page loads, because its script tries to open windows as soon as it runs.
  page.setWindowOpenHandler(({ url }) => {
    opened.push(url);
    return { action: 'deny' };
  });
  // The same page twice: once from the server, and once inline, where its quotes must be escaped
  // to fit into the attribute.
  const frames = `<style>iframe { display: block; height: 100px }</style>
    <iframe src="${address('/forger')}"></iframe>
    <iframe srcdoc="${FORGER.replaceAll('"', '&quot;')}"></iframe>`;
  await window.loadFile(file('holder.html', frames));
  expect(opened).toEqual([]);
  // The frames are 100 pixels high and lie one below the other, so 50 falls into the first and 150
  // into the second.
  for (const y of [50, 150]) {
    // Emptied in place, as the handler above holds this very array.
    opened.length = 0;
    let clicks = 0;
    // A frame ignores clicks until it has been painted.
    await soon(async () => {
      clicks += 1;
      await click(page, 50, y);
      expect(opened).toContain('https://true.example/');
    });
    // Each click asks for 20 windows. Clicks are counted rather than assumed to be one, because
    // the check may have had to repeat them.
    expect(opened.length).toBeLessThanOrEqual(clicks);
  }
  expect([...forged.mock.calls, ...pressed.mock.calls]).toEqual([]);
  Menu.setApplicationMenu(null);
  window.destroy();
});

test('only a whole path names what goes to the trash', async () => {
  const path = file('kept.txt', '');
  // From the current folder, this short path leads to the same existing file. The refusal is thus
  // about its form, not about a missing file.
  const short = relative(process.cwd(), path);
  await expect(desktop.shell.trashItem(short)).rejects.toThrow('Failed');
  expect(existsSync(path)).toBe(true);
});

test('sizes change before the call returns, and the page follows', async () => {
  const { window, run } = await openWindow({ minWidth: 300 });
  const sizes: number[][] = [];
  window.on('resize', () => sizes.push(window.getSize()));
  window.setSize(800, 600);
  window.setSize(100, 500);
  window.maximize();
  window.unmaximize();
  // Checked without waiting, so each size must have been set and reported inside the call. A width
  // of 100 becomes 300, the least allowed, and unmaximize goes back to that size.
  expect(sizes).toEqual([
    [800, 600],
    [300, 500],
    [1440, 860],
    [300, 500],
  ]);
  const look = () =>
    run('[innerWidth, innerHeight, document.visibilityState, document.hasFocus()]');
  await soon(async () => expect(await look()).toEqual([300, 500, 'visible', true]));

  window.hide();
  await soon(async () => expect(await look()).toEqual([300, 500, 'hidden', false]));
  window.show();
  window.webContents.setZoomFactor(1.25);
  // The window still measures 300 by 500. At a zoom of 1.25 the page counts 300 / 1.25 = 240 and
  // 500 / 1.25 = 400 of its own pixels.
  await soon(async () => expect(await look()).toEqual([240, 400, 'visible', true]));
  window.destroy();
});

test('fingers on a touchpad reach the page, and never enlarge it beyond its window', async () => {
  const { window, page, run } = await openWindow();
  await run(`sizes = []; wheels = 0; addEventListener('wheel', () => wheels++);
    visualViewport.addEventListener('resize', () => sizes.push(visualViewport.scale))`);
  const tab = await page.currentTab();
  // With 'mouse' as its source, the pinch is played as that of a touchpad, which pages receive as
  // wheel events, and not as two fingers on a screen.
  const pinch = { x: 100, y: 100, scaleFactor: 2, gestureSourceType: 'mouse' } as const;
  await tab?.session.send('Input.synthesizePinchGesture', pinch);
  expect(await run('wheels')).toBeGreaterThan(0);
  // Gives false until the scale has changed more than once, so the check goes on. After that the
  // last scale must be 1 again.
  await soon(async () => expect(await run('sizes.length > 1 && sizes.at(-1)')).toBe(1));
  window.destroy();
});

test('a page that may not leave keeps its window, until it is told to go', async () => {
  const { window, page, run } = await openWindow();
  // Browsers heed such an objection only after the user has acted on the page, which 'run'
  // pretends.
  await run(`addEventListener('beforeunload', (event) => event.preventDefault())`);
  const closed = vi.fn();
  window.on('closed', closed);

  // Listens before close is called, so the event can't be missed. Nobody calls preventDefault on
  // it this time, and that leaves the window open.
  const objects = new Promise((resolve) => page.once('will-prevent-unload', resolve));
  window.close();
  await objects;
  expect(await run('1')).toBe(1);
  expect(closed).not.toHaveBeenCalled();

  // On this event, preventDefault overrules the page: its objection is ignored and the window
  // closes.
  page.once('will-prevent-unload', (event) => event.preventDefault());
  window.close();
  await soon(() => expect(closed).toHaveBeenCalledOnce());
});

/** A page of somebody who has none of the rights of ours. */
async function openStranger(path: string) {
  const { defaultSession } = desktop.session;
  // The refusal is in force while the window is made and its page loads. It is lifted afterwards,
  // so that it doesn't reach the windows of later tests.
  defaultSession.setPermissionCheckHandler(() => false);
  const window = new desktop.BrowserWindow();
  await window.loadURL(address(path));
  defaultSession.setPermissionCheckHandler(null);
  return window;
}

test.each(['/loops', '/alerts', '/loops-at-the-end'])(
  'a stranger’s page can’t stay by saying nothing: %s',
  async (path) => {
    const window = await openStranger(path);
    // Two of the pages become busy after 100 ms, so by now they no longer react. The third starts
    // its loop only when it is asked to leave.
    await wait(500);
    const closed = vi.fn();
    window.on('closed', closed);
    window.close();
    // A page that doesn't answer is given some time before its window closes, so this waits longer
    // than the usual check.
    await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce(), 15_000);
  },
);

test('a stranger’s page that asks before it goes has its answer from the user, however long that takes', async () => {
  const window = await openStranger('/asks');
  const { webContents } = window;
  await webContents.executeJavaScript(
    `addEventListener('beforeunload', (event) => event.preventDefault())`,
    true,
  );
  const asked = new Promise((resolve) => webContents.once('will-prevent-unload', resolve));
  window.close();
  await asked;
  // A page that has asked is not a page that hangs: after six seconds without an answer from the
  // user, it must still run.
  await wait(6000);
  expect(await webContents.executeJavaScript('1')).toBe(1);
  window.destroy();
});

test('an untouched page may object to its end, and takes nothing that the host does in it for a click', async () => {
  const window = await openStranger('/waits');
  const { webContents } = window;
  // Something the host does inside the page. If it were run as a user's act, the page's timer,
  // which looks each millisecond, would count it in 'clicks'.
  window.setTitle('A title');
  const asked = new Promise((resolve) => webContents.once('will-prevent-unload', resolve));
  window.close();
  await asked;
  // Run without the mark of a user's act, since the question itself would otherwise raise the
  // count.
  expect(await webContents.executeJavaScript('[document.title, clicks]')).toEqual(['A title', 0]);
  window.destroy();
});

test('a stranger’s page may have hundreds of broken pictures, and is stopped if it goes on breaking rules', async () => {
  const window = await openStranger('/broken');
  const run = (code: string) => window.webContents.executeJavaScript(code);
  // All 500 failures must be counted, which shows that the page was not stopped for them.
  await soon(async () => expect(await run('failed')).toBe(500));
  // Breaks a rule again and again for ten seconds. A page that is left alone gets to the end and
  // the promise resolves, so a rejection means that it was stopped on the way.
  const repeat = (code: string) =>
    run(`{
      const end = performance.now() + 10_000;
      while (performance.now() < end) { ${code} }
    }`);
  const breaksRules = repeat(`document.createElement('p').innerHTML = '<p style="top: 0">'`);
  await expect(breaksRules).rejects.toThrow();
  // What our own scripts in the page report, it can have them forge.
  const reports = repeat(`JSON.stringify = () => '["window",true]'; close()`);
  await expect(reports).rejects.toThrow();
  window.destroy();
});

test('a stranger’s page prints once while it loads, and once for each click, from new frames too', async () => {
  const { window, page } = await openWindow();
  await window.loadFile(file('holder.html', `<iframe src="${address('/prints')}"></iframe>`));
  // Compares the whole address, query included, over the log of the entire run.
  const count = (path: string) => requests.filter(({ url }) => url === path).length;
  // The page prints from three new frames while it loads, and one of them may get through.
  await soon(() => expect(count('/printed')).toBe(1));
  for (const clicks of [1, 2]) {
    // A frame ignores clicks until it has been painted.
    await soon(async () => {
      await click(page, 50, 50);
      expect(count('/clicked')).toBeGreaterThanOrEqual(clicks);
    });
    // One print from loading and one for each click that arrived: after two clicks there are 3,
    // though the page has asked 9 times. The clicks are counted by the server, as the check may
    // have repeated them.
    await soon(() => expect(count('/printed')).toBe(1 + count('/clicked')));
  }
  // The check above ends as soon as the number is right. Prints beyond it would come later, so the
  // number is compared once more.
  await wait(500);
  expect(count('/printed')).toBe(1 + count('/clicked'));
  window.destroy();
});

test('an app without https opens in a window of its own, and nobody asks for it by https', async () => {
  const triedTls = vi.fn();
  // A plain HTTP server can't read the start of a TLS connection and reports a client error, so
  // any attempt by https is noticed here.
  server.on('clientError', triedTls);
  const window = new desktop.BrowserWindow();
  await window.loadURL(`http://${INTRANET}/wiki`);
  expect(await window.webContents.executeJavaScript('document.body.textContent')).toBe('/wiki');
  expect(triedTls).not.toHaveBeenCalled();
  server.off('clientError', triedTls);
  window.destroy();
});

test('a page prints once however often it loads, and once more when a click has led to it', async () => {
  const { window, page } = await openWindow();
  await window.loadFile(file('holder.html', `<iframe src="${address('/reprints')}"></iframe>`));
  const count = (path: string) => requests.filter(({ url }) => url === path).length;
  // In each round the page loads five times and tries two prints per load. The count of loads is
  // kept in the session: the first round ends at 5, and the click leads to loads 6 to 10. Ten
  // tries must give one print.
  for (const rounds of [1, 2]) {
    await soon(() => expect(count('/rests')).toBe(rounds));
    expect(count('/reprinted')).toBe(rounds);
    const before = count('/reprints?again');
    await soon(async () => {
      // Clicks again only while no click has arrived. Otherwise a repeated check could start
      // another round and spoil the counts.
      if (count('/reprints?again') === before) await click(page, 50, 50);
      expect(count('/reprints?again')).toBe(before + 1);
    });
  }
  window.destroy();
});

test('a click around reports of another server prints one of them', async () => {
  const { window, page } = await openWindow();
  // The frame is large enough for the click at 50, 50 to hit the page around the reports, which
  // themselves start 300 pixels down.
  const holder = `<style>iframe { width: 500px; height: 400px }</style><iframe src="${address('/reports')}"></iframe>`;
  await window.loadFile(file('holder.html', holder));
  const count = (path: string) => requests.filter(({ url }) => url === path).length;
  await soon(async () => {
    await click(page, 50, 50);
    expect(count('/reports-clicked')).toBeGreaterThan(0);
  });
  await soon(() => expect(count('/report-printed')).toBeGreaterThan(0));
  await wait(500);
  // Both reports ask for a print after each click, so without a limit there could be twice as many
  // prints as clicks.
  expect(count('/report-printed')).toBeLessThanOrEqual(count('/reports-clicked'));
  window.destroy();
});

test('our pages show notices, and the frames of others in them none', async () => {
  const { window, run } = await openWindow({}, `<iframe src="${address('/notices')}"></iframe>`);
  expect(await run('Notification.permission')).toBe('granted');
  // The frame puts its permission into the path it fetches, so the log tells what it was given.
  await soon(() => expect(requests.map(({ url }) => url)).toContain('/notices-denied'));
  window.destroy();
});

test('a failed load leaves an empty page and tells why', async () => {
  const { window, page, run } = await openWindow();
  const failed = vi.fn();
  page.on('did-fail-load', (_event, code, text) => failed(code, text));
  const missing = window.loadURL(`file://${folder}/missing.html`);
  await expect(missing).rejects.toMatchObject({ errno: -6, code: 'ERR_FILE_NOT_FOUND' });
  // The event comes once, with the same code as the rejected promise.
  expect(failed.mock.calls).toEqual([[-6, 'ERR_FILE_NOT_FOUND']]);
  expect(await run('document.body.innerHTML')).toBe('');
  window.destroy();
});

test('new windows are refused and their addresses handed over', async () => {
  const { window, page, run } = await openWindow(
    {},
    `<a target="_blank" href="${address('/link')}?x=1#y">link</a>
     <form target="_blank" action="${address('/form')}"><button>go</button></form>`,
  );
  const asked = vi.fn();
  page.setWindowOpenHandler(({ url }) => {
    asked(url);
    return { action: 'deny' };
  });
  // The script gets null, as it does in a browser that blocks the window.
  expect(await run(`open('${address('/script')}')`)).toBeNull();
  await run(`document.querySelector('a').click()`);
  await run(`document.querySelector('button').click()`);
  // The link keeps its query and fragment. A form without fields that is sent by GET adds an empty
  // query, hence the question mark at the end.
  await soon(() =>
    expect(asked.mock.calls.flat()).toEqual([
      address('/script'),
      address('/link?x=1#y'),
      address('/form?'),
    ]),
  );
  // The handler got the address alone: the form was not sent to the server on the way.
  expect(requests.filter(({ url }) => url?.startsWith('/form'))).toEqual([]);
  window.destroy();
});

test('every request names the program, also those of frames and workers', async () => {
  const asks = (who: string) => {
    const place = `${address('/asked-by-')}${who}`;
    return `fetch('${place}'); new WebSocket('${place.replace('http', 'ws')}-socket');`;
  };
  // The request for a web socket reaches a Node server as 'upgrade' and not as an ordinary
  // request, so it must be logged here. Closing the socket is enough, as its headers are known by
  // then.
  const refuse = (request: IncomingMessage, socket: Duplex) => {
    requests.push(request);
    socket.destroy();
  };
  server.on('upgrade', refuse);
  // Another host name for the same server makes the frame one of another origin.
  const elsewhere = address('/framed').replace('127.0.0.1', 'localhost');
  const { window } = await openWindow(
    {},
    `<iframe src="${elsewhere}"></iframe>
     <script>
       ${asks('page')};
       new Worker(URL.createObjectURL(new Blob([${JSON.stringify(asks('worker'))}])));
     </script>`,
  );
  // Cuts off the browser's usual name up to its Safari part, so that only what the program has
  // added remains.
  const agents = () =>
    requests
      .filter(({ url = '' }) => /^.(asked|framed)/.test(url))
      .map(({ url, headers }) => [
        url,
        headers['user-agent']?.replace(/^Mozilla.* Safari\S+ /, ''),
      ]);
  await soon(() =>
    expect(Object.fromEntries(agents())).toEqual({
      '/framed': 'tester',
      '/asked-by-frame': 'tester',
      '/asked-by-page': 'tester',
      '/asked-by-worker': 'tester',
      '/asked-by-page-socket': 'tester',
      '/asked-by-worker-socket': 'tester',
    }),
  );
  server.off('upgrade', refuse);
  window.destroy();
});

test('a hook changes the cookies of frames, and holds up nothing that pages send', async () => {
  const { webRequest } = desktop.session.defaultSession;
  webRequest.onHeadersReceived({}, ({ responseHeaders = {} }, answer) => {
    // When a cookie names an attribute twice, the last one counts. The added SameSite=None thus
    // overrules the server's Strict, which would keep the cookie out of a frame from another site.
    const cookies = responseHeaders['Set-Cookie']?.map((cookie) => `${cookie}; SameSite=None`);
    answer({
      responseHeaders: cookies ? { ...responseHeaders, 'Set-Cookie': cookies } : undefined,
    });
  });
  const elsewhere = address('/signs-on').replace('127.0.0.1', 'localhost');
  const { window, page, run } = await openWindow({}, `<iframe src="${elsewhere}"></iframe>`);
  const tab = await page.currentTab();
  const held: string[] = [];
  tab?.frames.on('request', ({ request }) => held.push(request.url));
  await soon(async () => {
    const { cookies = [] } = (await tab?.session.send('Storage.getCookies', {})) ?? {};
    expect(cookies).toMatchObject([{ name: 'a' }]);
  });
  // With 'no-cors', the upload goes out directly, without a question to the server beforehand and
  // without a need for its consent.
  const upload = { method: 'POST', body: 'A part', mode: 'no-cors' };
  await run(`fetch('${address('/upload')}', ${JSON.stringify(upload)}).then(() => 'done')`);
  // The upload has finished by now, so an event for it would be in the list.
  expect(held).not.toContain(address('/upload'));
  webRequest.onHeadersReceived({}, null);
  window.destroy();
});

test('downloads go where the host says, and end as they should', async () => {
  const { window, page } = await openWindow();
  const ends = (item: Desktop.DownloadItem) =>
    new Promise((resolve) => item.once('done', (_event, state) => resolve(state)));
  // Starts a download and gives the item and its end. The end is a promise inside a list, so
  // awaiting 'begin' doesn't wait for it, and callers can look at the item first. Both listeners
  // are set before anything can be missed.
  const begin = (url: string, place: (item: Desktop.DownloadItem) => void) =>
    new Promise<[Desktop.DownloadItem, unknown]>((resolve) => {
      desktop.session.defaultSession.once('will-download', (_event, item, starter) => {
        expect(starter).toBe(page);
        place(item);
        resolve([item, ends(item)]);
      });
      page.downloadURL(url);
    });

  const path = join(folder, 'kept.png');
  const [kept, end] = await begin(address('/picture.png#fid=7'), (item) => item.setSavePath(path));
  expect([kept.getURLChain()[0], kept.getFilename()]).toEqual([
    address('/picture.png#fid=7'),
    'picture.png',
  ]);
  expect(await end).toBe('completed');
  expect(readFileSync(path)).toEqual(picture);
  expect(kept.getReceivedBytes()).toBe(picture.length);

  // A download keeps the address that was asked for, whatever the server redirects to.
  const moved = ['/moved#fid=9', '/moved#fid=10'].map(address);
  for (const asked of moved) {
    const [item, ended] = await begin(asked, (one) => one.setSavePath(join(folder, 'moved.png')));
    const passed = ['/moved-again#page=2', '/picture.png#page=3'].map(address);
    // The chain starts with the address asked for and goes on with each redirect; getURL gives its
    // last link.
    expect([item.getURLChain(), item.getURL()]).toEqual([[asked, ...passed], passed.at(-1)]);
    expect(await ended).toBe('completed');
  }

  const [, lost] = await begin(address('/missing#fid=8'), () => {});
  expect(await lost).toBe('interrupted');

  // Without an answer, a dialog counts as cancelled.
  const [dropped, dropping] = await begin(address('/slow'), () => {});
  // No path was chosen for this one, so it ends as cancelled and its path stays empty.
  expect([await dropping, dropped.getSavePath()]).toEqual(['cancelled', '']);
  expect(page.getURL()).toContain('page.html');
  window.destroy();
});

test('a right click tells what lies there, and edit commands reach the page', async () => {
  const { window, page, run } = await openWindow(
    {},
    `<style>body { margin: 0 } input, img { display: block; height: 20px }</style>
     <input value="some text" title="field"><img src="${address('/picture.png')}">`,
  );
  const menuAt = (x: number, y: number) => {
    // Listens before the click, and waits for the click to be sent before it hands over the menu's
    // details.
    const menu = new Promise((resolve) =>
      page.once('context-menu', (_event, params) => resolve(params)),
    );
    return click(page, x, y, 'right').then(() => menu);
  };
  await run(`document.querySelector('input').focus()`);
  page.selectAll();
  // selectAll returns nothing to wait for, so the right click is repeated until the selection
  // shows.
  await soon(async () =>
    expect(await menuAt(5, 6)).toMatchObject({
      x: 5,
      y: 6,
      isEditable: true,
      selectionText: 'some text',
      titleText: 'field',
      editFlags: { canCopy: true, canPaste: true },
    }),
  );
  // Cutting empties the field and each paste adds the text once. The doubled text shows that all
  // three commands arrived, in this order.
  page.cut();
  page.paste();
  page.paste();
  await soon(async () =>
    expect(await run(`document.querySelector('input').value`)).toBe('some textsome text'),
  );

  // The point lies below the input and on the picture, which a height of 20 makes 30 pixels wide.
  expect(await menuAt(6, 30)).toMatchObject({
    mediaType: 'image',
    srcURL: address('/picture.png'),
    selectionText: '',
  });
  page.copyImageAt(6, 30);
  // The clipboard holds the picture in its own size, not in the 30 by 20 pixels shown.
  await soon(() =>
    expect(desktop.clipboard.readImage().getSize()).toEqual({ width: 3, height: 2 }),
  );
  window.destroy();
});

test('the host and its pages share one clipboard, and the menu takes its keys', async () => {
  const { window, page, run } = await openWindow({}, '<div contenteditable>page text</div>');
  const field = `document.querySelector('div')`;
  const { clipboard, Menu, nativeImage } = desktop;

  await run(`${field}.focus()`);
  page.selectAll();
  page.copy();
  await soon(() => expect(clipboard.readText()).toBe('page text'));

  clipboard.writeText('host text');
  page.paste();
  await soon(async () => expect(await run(`${field}.textContent`)).toBe('host text'));

  // The host reads what a page has copied a moment later. That must not replace something newer.
  const { takeCopied } = await import('../../desktop/clipboard-sync');
  const taken = takeCopied();
  // Has to stand between the start of the reading and its end; after the await there would be
  // nothing newer to protect.
  clipboard.writeText('newer');
  await taken;
  expect(clipboard.readText()).toBe('newer');
  clipboard.writeImage(nativeImage.createFromBuffer(picture));
  page.paste();
  await soon(async () => expect(await run(`${field}.querySelectorAll('img').length`)).toBe(1));
  window.destroy();

  const searched = vi.fn();
  const template = [
    { label: 'Find', accelerator: 'CmdOrCtrl+F', visible: false, click: searched },
    { label: 'Copy', accelerator: 'CmdOrCtrl+C', role: 'copy' as const },
  ];
  Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'Edit', submenu: template }]));
  const { window: other, page: there, run: runThere } = await openWindow();
  // Looks at the event a moment later, once all other listeners have had the chance to prevent it.
  await runThere(`window.left = []; addEventListener('keydown', (event) => setTimeout(() => {
    if (!event.defaultPrevented) left.push(event.key);
  }))`);
  for (const key of ['f', 'p', 'c', 'b']) await press(there, key);
  // The menu takes Ctrl+F, and the browser's own Ctrl+P is blocked. The other keys reach the page.
  await soon(async () => expect(await runThere('left')).toEqual(['c', 'b']));
  await soon(() => expect(searched.mock.calls).toEqual([[expect.anything(), other, {}]]));
  Menu.setApplicationMenu(null);
  other.destroy();
});

test('a headset that was chosen in an app is the same one after a new start', async () => {
  const { browser } = await import('../../desktop/engine/browser');
  const devices = async () => {
    const window = new desktop.BrowserWindow();
    await window.loadURL(address('/meeting'));
    // Browsers hide the ids of devices until the page may use one, so the microphone is asked for
    // first.
    return window.webContents.executeJavaScript(`(async () => {
      await navigator.mediaDevices.getUserMedia({ audio: true });
      const devices = await navigator.mediaDevices.enumerateDevices();
      return devices.map(({ deviceId }) => deviceId).join();
    })()`);
  };
  const before = await devices();
  // Quitting ends all windows, the first one of the setup included. Waiting until none is listed
  // makes sure that the next window belongs to a newly started browser.
  await browser.quit();
  await soon(() => expect(desktop.BrowserWindow.getAllWindows()).toEqual([]));
  // Browsers derive these ids from the page's origin and a secret in the profile. Equal ids after
  // the new start show that the profile was kept; the server's port has stayed the same as well.
  expect(await devices()).toBe(before);
});
