/*
 * Checks which page may run which operation, by sending requests to serveRequests through a fake
 * ipcMain and reading the answers. Four fake windows stand for the main page, the picture viewer,
 * a trusted web page and a strange one. They are shared by all tests, and some tests change the
 * address a window shows, so the order of the tests matters. A refusal and a failure both show as
 * null.
 */
import { BrowserWindow, ipcMain } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeWindow, fakeMain, fakePage } from '../../fakes';
import type { Page } from '../../types';
import { serveRequests } from './dispatch';

vi.mock(import('../../config'), () => ({
  trustedHosts: ['apps.example:8282'],
  page: '/out/dist/index.html',
  picPreviewPage: '/out/pages/pic-preview.html',
}));

/**
 * The mocked lookup finds a window by its page here, so a page that was never opened through
 * open() has no window.
 */
const windows = new Set<FakeWindow>();
vi.spyOn(BrowserWindow, 'fromWebContents').mockImplementation(
  (page) => [...windows].find((win) => win.webContents === page)?.asWindow() ?? null,
);

/**
 * Echoes its data, so an answer equal to what was sent proves that the operation ran.
 */
const ran = vi.fn((data: unknown): unknown => data);
const open = (url?: string) => {
  const win = new FakeWindow(url);
  windows.add(win);
  return win;
};

const main = open();
const viewer = open('file:///out/pages/pic-preview.html');
const trusted = open('https://apps.example:8282/app?x=1');
/**
 * The trusted host stands only in the path, which must not be enough to earn trust.
 */
const stranger = open('https://elsewhere.example/apps.example:8282');

const operations = [
  'openFile',
  'relaunch',
  'minimize',
  'readPicDatas',
  'callAppSdk',
  'comeToFront',
];
serveRequests(
  fakeMain({
    mainWindow: main,
    picPreviewWin: viewer,
    bridge: {
      ...Object.fromEntries(operations.map((name) => [name, ran])),
      readSecret: ran,
      // This host is missing from trustedHosts, so trust in it can come only from this reported
      // address.
      getWebFedConf: () => 'http://fed.example',
      // One operation fails by a rejected promise and the next by throwing at once, since the
      // dispatcher has to catch both.
      isArm: () => Promise.reject(new Error('expected')),
      getZoomFactor: () => {
        throw new Error('expected');
      },
    },
  }),
);

beforeEach(() => {
  // Clears the recorded calls but keeps the echo, so each test counts from zero.
  ran.mockClear();
  vi.spyOn(console, 'error').mockReturnValue();
});

let count = 0;
/**
 * Sends a request as a page would and waits for its answer. The counter gives each request a
 * channel of its own, so earlier answers recorded on the same page are not mistaken for this one.
 */
async function ask(sender: Page, type: unknown, data?: unknown): Promise<unknown> {
  count += 1;
  const callbackId = `cb_${count}_0`;
  ipcMain.emit('asynchronous-reply', { sender }, { type, data, callbackId });
  const send = vi.mocked(sender.send);
  const isAnswered = () =>
    expect(send.mock.calls.some(([channel]) => channel === callbackId)).toBe(true);
  await vi.waitFor(isAnswered, { interval: 1 });
  return send.mock.calls.find(([channel]) => channel === callbackId)?.[1];
}

test.each([
  ['the main page its files', main, 'openFile', 'done'],
  ['the viewer its record', viewer, 'readPicDatas', 'done'],
  ['the viewer no files', viewer, 'openFile', null],
  ['a trusted web page the host API', trusted, 'callAppSdk', 'done'],
  ['a trusted web page no restart', trusted, 'relaunch', null],
  ['a strange web page a way to the front', stranger, 'comeToFront', 'done'],
  ['a strange web page no host API', stranger, 'callAppSdk', null],
  ['nobody an inherited name', main, 'constructor', null],
  ['nobody an unknown name', main, 'formatDisk', null],
])('%s', async (_, win, type, answer) => {
  expect(await ask(win.webContents, type, 'done')).toBe(answer);
  // A null answer alone could also come from an operation that ran and failed, so the calls are
  // counted as well.
  expect(ran).toHaveBeenCalledTimes(answer ? 1 : 0);
});

test('a page without a window of its own is refused', async () => {
  expect(await ask(fakePage(), 'openFile', 1)).toBeNull();
});

test('the main window loses its rights while it shows another page', async () => {
  // Being a local file is not enough: the second address is one, but not the main page.
  for (const url of ['https://elsewhere.example/', 'file:///home/Downloads/index.html']) {
    main.webContents.url = url;
    expect(await ask(main.webContents, 'openFile', 1)).toBeNull();
  }
  // Also puts the window back for the tests below, which need the main page's rights.
  main.webContents.url = 'file:///out/dist/index.html';
  expect(await ask(main.webContents, 'openFile', 1)).toBe(1);
});

test('trust follows the page, and the reported content server is trusted', async () => {
  stranger.webContents.url = 'http://fed.example/app';
  expect(await ask(stranger.webContents, 'callAppSdk', 1)).toBe(1);
});

test('an operation that fails is answered all the same', async () => {
  expect(await ask(main.webContents, 'isArm')).toBeNull();
  expect(await ask(main.webContents, 'getZoomFactor')).toBeNull();
});

test('only the main page may ask standing still, and only for a few things', () => {
  const askNow = (win: FakeWindow, type: string) => {
    const event = { sender: win.webContents, returnValue: undefined as unknown };
    // The listener runs within emit, so returnValue is already set on the next line, without
    // waiting.
    ipcMain.emit('synchronous-reply', event, { type, data: 'secret' });
    return event.returnValue;
  };
  expect(askNow(main, 'readSecret')).toBe('secret');
  expect(askNow(main, 'openFile')).toBeNull();
  expect(askNow(trusted, 'readSecret')).toBeNull();
});
