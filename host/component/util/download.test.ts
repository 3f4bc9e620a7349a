/*
 * Plays downloads through the "will-download" event of a fake session and checks what the bound
 * handler makes of them: the path it sets or the dialog it prepares, the reports it sends to the
 * page, and the entries in `downingItems` and `records`. The part of the address behind "#"
 * carries the file id, folder, name and size. `begin` creates an item and announces it; the test
 * then emits "updated" and "done" on the item itself. The window, the folder and the maps are
 * shared, so `beforeEach` clears what would carry over.
 */
import { EventEmitter } from 'node:events';
import { existsSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DownloadProgress } from '../../channel';
import { FakeWindow, fakeMain, fakePage } from '../../fakes';
import { system } from '../../system';
import type { Page } from '../../types';
import { bindWillDownloadEvt, startDownload } from './download';

const tell = vi.hoisted(() => vi.fn());
vi.mock('./show-dialog', () => ({ tell }));

/**
 * The part of Electron's DownloadItem that the tests need. Nothing moves by itself: a test sets
 * `path` and `state` and emits the events, and the byte counts stay at 10 and 4.
 */
class FakeItem extends EventEmitter {
  path = '';
  state = 'progressing';
  dialog?: { defaultPath?: string };
  cancel = vi.fn();

  constructor(readonly address: string) {
    super();
  }

  /**
   * The first address is the one asked for, the last the one it was redirected to. Only the first
   * carries the parameters behind "#", and it is the one reported as `url`.
   */
  getURLChain = () => [this.address, 'https://cdn.example/moved'];
  getFilename = () => 'suggested.pdf';
  getState = () => this.state;
  getSavePath = () => this.path;
  setSavePath = (path: string) => {
    this.path = path;
  };
  setSaveDialogOptions = (options: { defaultPath?: string }) => {
    this.dialog = options;
  };
  getTotalBytes = () => 10;
  getReceivedBytes = () => 4;
}

const folder = mkdtempSync(join(tmpdir(), 'pellin-download-'));
const file = 'https://files.example/get?id=1';
/**
 * Escaped, so that the separators in the path survive as part of one parameter.
 */
const inFolder = `path=${encodeURIComponent(folder)}`;
const records: Record<string, unknown> = {};

const win = new FakeWindow();
const page = win.webContents;
const session = new EventEmitter();
Object.assign(page, { session });
const main = fakeMain({
  mainWindow: win,
  downingItems: new Map(),
  savingFolders: new Set([folder]),
  bridge: { getWebFedConf: () => undefined },
  localSetting: {
    addDownloadInfo: (fid: string, record: unknown) => Object.assign(records, { [fid]: record }),
    deleteDownloadInfo: (fid: string) => delete records[fid],
  },
});
bindWillDownloadEvt(main, win.asWindow());
// Binding the same window again must not handle a download twice: tests below count one report for
// a cancelled dialog and two refusals for seven files.
bindWillDownloadEvt(main, win.asWindow());

const begun: FakeItem[] = [];
const preventDefault = vi.fn();

function begin(address: string, from: Page | undefined = page): FakeItem {
  const item = new FakeItem(address);
  begun.push(item);
  // `emit` calls its listeners before it returns, so the caller can look at the path or the dialog
  // at once.
  session.emit('will-download', { preventDefault }, item, from);
  return item;
}

/**
 * The first argument of `send` is dropped; the second is the progress.
 */
const told = (): DownloadProgress[] => page.send.mock.calls.map(([, progress]) => progress);

beforeEach(() => {
  page.send.mockClear();
  preventDefault.mockClear();
  // Ends what the previous test left in progress; `splice` empties the list in the same step.
  for (const item of begun.splice(0)) item.state = 'completed';
  main.downingItems.clear();
  for (const fid of Object.keys(records)) delete records[fid];
});

test('a download into a folder that the host named asks nobody and finds a free name', () => {
  writeFileSync(join(folder, 'a.tar.gz'), '');
  writeFileSync(join(folder, 'a.tar(1).gz'), '');
  // The name decodes to ../../a.tar.gz, of which the last part remains. The number goes before the
  // last ending, and as (1) is taken on disk, the file gets (2).
  const item = begin(`${file}#fid=1&${inFolder}&filename=..%2F..%2Fa.tar.gz`);
  expect(item.path).toBe(join(folder, 'a.tar(2).gz'));
  expect(item.dialog).toBeUndefined();
});

test('a name that no file system takes is cut before its ending, and again for its number', () => {
  // The character takes 3 bytes in UTF-8, so 83 of them and ".docx" make 254 bytes; one more would
  // pass the 255 that common file systems allow. With "(1)" there is room for 82: 246 + 3 + 5 is
  // 254 again.
  const first = join(folder, `${'长'.repeat(83)}.docx`);
  const address = `${file}#${inFolder}&filename=${'长'.repeat(200)}.docx`;
  expect(begin(address).path).toBe(first);
  writeFileSync(first, '');
  expect(begin(address).path).toBe(join(folder, `${'长'.repeat(82)}(1).docx`));
});

// Each row gives the system, the name in the link and the name on disk. Windows reserves device
// names such as "con" and "aux" even with an ending, forbids ":" and "?", and drops dots and
// spaces at the end; "contract" merely begins like a device. U+202E turns the text after it
// around, so that "fdp.exe" would be shown as "exe.pdf". Where nothing usable is left, the name is
// "download".
test.each([
  ['mac', '..', 'download'],
  ['mac', 'a/', 'download'],
  ['mac', '.profile', '.profile'],
  ['mac', '10:30?.txt', '10:30?.txt'],
  ['mac', 'con.txt', 'con.txt'],
  ['mac', 'bill\u202Efdp.exe', 'billfdp.exe'],
  ['windows', 'C:\\x\\10:30?.txt', '10_30_.txt'],
  ['windows', 'Aux.report.pdf', '_Aux.report.pdf'],
  ['windows', 'contract.pdf', 'contract.pdf'],
  ['windows', 'bill.pdf.exe. .', 'bill.pdf.exe'],
  ['windows', '. .', 'download'],
] as const)('on %s a file named %j is saved as %j', (name, given, saved) => {
  system.name = name;
  const item = begin(`${file}#${inFolder}&filename=${encodeURIComponent(given)}`);
  expect(item.path).toBe(join(folder, saved));
  // Gives the name back, as three rows expect plain "download".
  item.emit('done', {}, 'cancelled');
});

test('files of one name that come at the same time get a place each', () => {
  const link = `${file}#${inFolder}&filename=photo.png`;
  // Neither file is on disk yet, so the second name has to respect the place already given to the
  // first item.
  const [first, second] = [begin(link), begin(link)];
  expect([first.path, second.path]).toEqual([
    join(folder, 'photo.png'),
    join(folder, 'photo(1).png'),
  ]);
  // The end of the first download frees photo.png, though photo(1).png is still in use.
  first.emit('done', {}, 'cancelled');
  expect(begin(link).path).toBe(first.path);
});

// The folder must be exactly one in `savingFolders`, and the link must come from the bound
// window's own page; a folder below it is not enough.
test.each([
  ['any other folder', () => begin(`${file}#path=%2Fetc`)],
  ['a folder below', () => begin(`${file}#${inFolder}%2Fsub`)],
  ['a link in another window', () => begin(`${file}#${inFolder}`, fakePage())],
  ['no folder', () => begin(file)],
])('the user is asked for %s', (_, download) => {
  const item = download();
  // Without a save path Electron opens its dialog, with the options checked next.
  expect(item.path).toBe('');
  expect(item.dialog).toEqual({ title: '另存为', defaultPath: 'suggested.pdf' });
});

test('nothing is reported before the place is chosen; then progress, one end and a record', () => {
  const item = begin(`${file}#fid=5&uid=9&tid=t`);
  // The path is still empty here, as it is while the user has the dialog open.
  item.emit('updated', {}, 'progressing');
  expect(told()).toEqual([]);
  item.path = '/chosen/a.pdf';
  item.emit('updated', {}, 'progressing');
  expect(main.downingItems.get('5')).toBe(item);
  item.emit('done', {}, 'completed');
  // Both reports and the record carry the same `ts`, so it belongs to the download and not to the
  // single report.
  const [progress, end] = told();
  expect(progress).toEqual({
    fid: '5',
    uid: '9',
    tid: 't',
    ts: end?.ts,
    type: 'updated',
    state: 'progressing',
    savePath: '/chosen/a.pdf',
    url: item.address,
    fileName: 'suggested.pdf',
    totalBytes: 10,
    receivedBytes: 4,
  });
  expect(end).toMatchObject({ type: 'done', state: 'completed' });
  expect(records).toEqual({ 5: { path: '/chosen/a.pdf', size: 10, ts: end?.ts } });
  expect(main.downingItems.size).toBe(0);
});

test('a cancelled dialog still ends the download', () => {
  // The end is reported even with an empty path, unlike progress; otherwise the page would wait
  // for a download that is over.
  begin(`${file}#fid=5`).emit('done', {}, 'cancelled');
  expect(told()).toMatchObject([{ type: 'done', state: 'cancelled', savePath: '' }]);
});

test('"nsp" keeps a download out of the records; a failure takes the old record away', () => {
  const quiet = begin(`${file}#fid=5&nsp=1&${inFolder}`);
  quiet.emit('done', {}, 'completed');
  expect(records).toEqual({});
  // An older record of the same file, which the interrupted download has to remove.
  records[5] = {};
  begin(`${file}#fid=5&${inFolder}`).emit('done', {}, 'interrupted');
  expect(records).toEqual({});
});

const LOGIN = '<!DOCTYPE html>\n<html><body>Log in to go on</body></html>';

// The columns are the name, the size told in the link, the content and whether the file stays. It
// is thrown away when it holds a web page, its name promises something else and its size differs
// from the one told. The exceptions each break one of these: page.html may be a page, page.txt has
// the right size, the photo isn't a page, and an empty size can't differ. The script case starts
// with a byte order mark and a space, which must not hide the page.
test.each([
  ['a login page in place of a file', 'bill.pdf', 9000, LOGIN, false],
  [
    'one that only leads there',
    'bill.pdf',
    9000,
    '\ufeff <script>location="/login"</script>',
    false,
  ],
  ['one in place of a file that only its id names', '', 9000, LOGIN, false],
  ['a page that was sent', 'page.html', 9000, LOGIN, true],
  ['a page under another name', 'page.txt', LOGIN.length, LOGIN, true],
  ['a file that the server has made smaller', 'photo.jpg', 9000, '\xff\xd8 <html>', true],
  ['a file whose size nobody has told', 'bill.pdf', '', LOGIN, true],
])('%s: whether it is kept', (_, name, size, content, isKept) => {
  // With an empty name the parameter is left out, and the item's own suggested.pdf counts.
  const named = name && `&filename=${name}`;
  const item = begin(`${file}#fid=5&${inFolder}${named}&size=${size}`);
  // The fake item writes nothing, so the content is put in place before "done" makes the handler
  // look at it.
  writeFileSync(item.path, content);
  item.emit('done', {}, 'completed');
  expect(existsSync(item.path)).toBe(isKept);
  // A file thrown away is reported as interrupted, although the item itself ended as completed.
  expect(told().at(-1)?.state).toBe(isKept ? 'completed' : 'interrupted');
  expect('5' in records).toBe(isKept);
});

test('a stranger’s page says nothing about the user’s files', () => {
  records[5] = 'report';
  // The link names file 5, but it comes from a page of another site, so neither its progress nor
  // its end may touch the entries of that id.
  const strange = begin(`${file}#fid=5`, fakePage('https://elsewhere.example/'));
  strange.emit('updated', {}, 'progressing');
  expect(main.downingItems.size).toBe(0);
  strange.path = '/chosen/evil.sh';
  strange.emit('done', {}, 'completed');
  expect(records).toEqual({ 5: 'report' });
});

test('of two downloads of one file the first can be cancelled until it ends itself', () => {
  const [first, second] = [begin(`${file}#fid=5&${inFolder}`), begin(`${file}#fid=5&${inFolder}`)];
  first.emit('updated', {}, 'progressing');
  second.emit('updated', {}, 'progressing');
  second.emit('done', {}, 'completed');
  // Both share the id 5. The end of the second must leave the entry of the first, or the first
  // could no longer be found by its id.
  expect(main.downingItems.get('5')).toBe(first);
  // With the page gone nobody can be told, yet the entry has to go.
  page.isGone = true;
  first.emit('done', {}, 'completed');
  page.isGone = false;
  expect(main.downingItems.size).toBe(0);
});

test('starting waits for the first sign of life, however the address was written', async () => {
  let item: FakeItem | undefined;
  Object.assign(page, {
    downloadURL: (address: string) => {
      // `href` escapes the Chinese name, so the session sees another spelling than `startDownload`
      // was given, and the two still have to be matched.
      item = begin(new URL(address).href);
    },
  });
  const started = vi.fn();
  const waiting = startDownload(page, `${file}#filename=报告.pdf&${inFolder}`).then(started);
  // Lets pending promise callbacks run once, so that a promise already settled would show.
  await Promise.resolve();
  expect(started).not.toHaveBeenCalled();
  item?.emit('updated', {}, 'progressing');
  await waiting;
});

test('a page that isn’t ours asks for a handful of places, and the user’s own downloads always ask', () => {
  const stranger = fakePage('https://evil.example/');
  const files = [1, 2, 3, 4, 5, 6, 7].map(() => begin(file, stranger));
  const isAsked = files.map(({ dialog }) => dialog !== undefined);
  // Five questions may be open at once for such a page; the sixth and seventh download are
  // refused, with one notice for both.
  expect(isAsked).toEqual([true, true, true, true, true, false, false]);
  expect(preventDefault).toHaveBeenCalledTimes(2);
  const aboutFive = [expect.stringContaining('5')];
  expect(tell.mock.calls).toEqual([aboutFive]);
  // The user's own page isn't counted: it still asks while the other page has used up its five.
  expect(begin(file).dialog).toBeDefined();
  // A chosen path answers one question and frees one place, so the next download asks and the one
  // after it is refused, without another notice.
  files[0]?.setSavePath('/chosen');
  expect(begin(file, stranger).dialog).toBeDefined();
  expect(begin(file, stranger).dialog).toBeUndefined();
  expect(tell.mock.calls).toEqual([aboutFive]);
  // Once all downloads have ended the count starts afresh: five of the seven ask again, and the
  // refusals bring a second notice.
  for (const item of begun) item.state = 'completed';
  for (let count = 0; count < 7; count += 1) begin(file, stranger);
  expect(tell.mock.calls).toEqual([aboutFive, aboutFive]);
});
