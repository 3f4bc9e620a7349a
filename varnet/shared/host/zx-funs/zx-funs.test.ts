// @vitest-environment jsdom
import { observable } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HostListener, ZxBridge } from '../../../../host/channel';
import { clearPage, fakePage } from '../../page/page.fake';
import { record } from '../../values/read';

const sent = vi.fn();
/**
 * The fake host keeps one listener for each channel, so that `tell` can play the host.
 */
const listeners = new Map<string, HostListener>();
const emitted: [string, Record<string, unknown>][] = [];

/**
 * Loads the module as a new page would. Without an argument there is no bridge, as in a browser.
 * The old object has to go, since the module would reuse it, and the bridge has to be in place
 * before the import, which reads it at once.
 */
async function load(isWindows?: boolean) {
  vi.resetModules();
  delete window._zx_funs;
  const { bus } = fakePage();
  vi.spyOn(bus, 'emit').mockImplementation((name, ...[payload]) => {
    emitted.push([name, record(payload)]);
  });
  if (isWindows !== undefined) {
    window.zxBridge = {
      isWindows,
      send: async (type: string, data: unknown) => sent(type, data),
      hostChannel: { on: (name: string, call: HostListener) => listeners.set(name, call) },
    } as unknown as ZxBridge;
  }
  return (await import('.')).default;
}

const tell = (message: object) =>
  listeners.get('downloadFile')?.({ sender: { send() {} } }, message);

// A stored preference would win over the system's default. `emitted` is emptied in place because
// the spy pushes into this same array.
beforeEach(() => {
  localStorage.clear();
  emitted.length = 0;
  sent.mockClear();
});

// A bridge left behind would turn the next browser page into a desktop one.
afterEach(() => {
  delete window.zxBridge;
  clearPage();
});

test('in a browser every request answers "no mac"', async () => {
  const funs = await load();
  expect(await funs.isArm()).toBe('no mac');
  // Even an address that ends in `.png` fails: without a host nothing can be copied.
  expect(funs.cpImgExtRegx.test('https://a.example/b.png')).toBe(false);
  expect([funs.isDesktop, funs.isMac, funs.getNotifyClosed()]).toEqual([false, false, false]);
});

// The observable list would pass as an array, but `plainData` turns observables away before it
// looks for arrays. The date fails because its prototype isn't that of a plain record.
test.each([
  ['a plain list', ['a'], ['a']],
  ['an observable list', observable(['a']), undefined],
  ['a function', () => 1, undefined],
  ['a plain record', { a: 1 }, { a: 1 }],
  ['a class instance', new Date(), undefined],
  ['nothing', null, null],
])('%s goes to the host as what it can be', async (_what, data, expected) => {
  const funs = await load(false);
  await funs.send('pathsExists', data);
  expect(sent).toHaveBeenCalledWith('pathsExists', expected);
});

test('shortcuts and first preferences follow the system', async () => {
  const windows = await load(true);
  expect(windows.hotKeyName2Win('Control+Option+Q')).toBe('Ctrl+Alt+Q');
  expect([windows.getNotifyClosed(), windows.getNotifySilent()]).toEqual([true, true]);
  // Nothing was set on the Windows page, so storage is still empty and the default follows the new
  // system.
  const mac = await load(false);
  expect(mac.hotKeyName2Win('Command+Shift+X')).toBe('Command+Shift+X');
  expect(mac.getNotifyClosed()).toBe(false);
});

// The host is the same in both rows, so only the browser's user agent decides which key is named.
test.each([
  ['Ctrl', 'X11; Linux x86_64'],
  ['Command', 'Macintosh; Intel Mac OS X 10_15_7'],
])('who may load the page anew is told %s+R on %s', async (key, system) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(`Mozilla/5.0 (${system})`);
  await load(false);
  // Imported after `load`, which resets the modules: an earlier import would be another `toast`
  // than the one the download code calls.
  const { toast } = await import('../../widgets/toast');
  const warning = vi.spyOn(toast, 'warning');
  // The key is named only in the text for an expired address, so `verifyFileUrl` has to refuse
  // this one.
  tell({ fid: '7', state: 'interrupted', url: 'https://im.example.org/a?e=20200101T0000' });
  expect(warning.mock.calls[0]?.[0].content).toContain(` ${key}+R `);
});

test('a download tells of its progress, and once of its end', async () => {
  await load(false);
  tell({ fid: '7', state: 'progressing', receivedBytes: 5 });
  // `completed` is an end, so it sends a second event, named after batch 3 and file 7.
  // `progressing` sends just the first.
  tell({ fid: '7', tid: '3', state: 'completed', receivedBytes: 9 });
  expect(emitted.map(([name]) => name)).toEqual([
    'downloadProgress',
    'downloadProgress',
    'download_done_3_7',
  ]);
  expect(emitted[0]?.[1]).toMatchObject({ fid: '7', receivedBytes: 5 });
});
