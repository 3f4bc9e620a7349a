/*
 * Follows links of many kinds and records who receives them. The bridge, the app's SDK and the
 * system's shell are replaced by recorders that all write to `led`, so a test sees both the
 * receiver and that there was just one. State shared between the tests is reset before each of
 * them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeWindow, fakeMain } from '../../fakes';
import { system } from '../../system';
import { followLink } from './link-policy';

/**
 * vi.mock is moved above the other statements, so what its factory uses has to be hoisted along
 * with it.
 */
const { windows, openExternal } = vi.hoisted(() => ({
  windows: [] as object[],
  openExternal: vi.fn(async () => {}),
}));
vi.mock('electron', async () => ({
  ...(await import('desktop')),
  BrowserWindow: { getAllWindows: () => windows },
  shell: { openExternal },
}));

/** What a link led to, as [name, argument]. */
let led: [string, unknown][];
/**
 * Makes a recorder that files its argument under the given name.
 */
const to = (name: string) => (data: unknown) => {
  led.push([name, data]);
};

const main = fakeMain({
  bridge: {
    // Links that contain this address have it replaced by the placeholder before they are compared
    // with the prefixes.
    getWebFedConf: () => 'https://fed.example',
    ...Object.fromEntries(
      ['openBrowserWindow', 'openWindowsZoom', 'openZoomFull', 'openMiniAppFull'].map((name) => [
        name,
        to(name),
      ]),
    ),
  },
  appSdk: { openDormix: to('openDormix'), navToChat: to('navToChat') },
});

// The array is emptied in place because the mocked getAllWindows returns this very one. The shell
// and the system's name are set again because single tests change them.
beforeEach(() => {
  led = [];
  windows.length = 0;
  openExternal.mockImplementation(async (...args: unknown[]) => to('system')(args[0]));
  vi.spyOn(console, 'warn').mockReturnValue();
  system.name = 'mac';
});

// A rule that refuses passes the link on: umapp?x=7 has no app id, and web-meeting/help is not the
// meeting's exact path, so both end up with the system.
test.each<[string, string, unknown]>([
  ['https://a.example/x#pl_independent_win=1', 'openBrowserWindow', undefined],
  ['zelvox://chat?a=1', 'navToChat', { a: '1' }],
  ['https://meeting.pellin.example/j/9', 'openZoomFull', undefined],
  ['https://fed.example/fed/umapp?appId=7&x=a%20b', 'openMiniAppFull', { appId: '7', x: 'a b' }],
  ['https://fed.example/fed/umapp?x=7', 'system', undefined],
  ['https://fed.example/fed/web-meeting/?roomid=3', 'openDormix', { roomid: '3' }],
  ['https://fed.example/fed/web-meeting/help', 'system', undefined],
  ['https://meet.pellin.example/?roomid=3', 'openDormix', { roomid: '3' }],
  ['mailto:a@b.example', 'system', undefined],
  ['otherprogram://open?x=1', 'system', undefined],
])('%s goes to %s', (link, name, data) => {
  followLink(main, link);
  // No waiting is needed: openOutside runs as far as the shell's call before followLink returns.
  expect(led).toHaveLength(1);
  expect(led[0]?.[0]).toBe(name);
  if (data) expect(led[0]?.[1]).toEqual(data);
});

// The mark for an independent window counts only in a web address, so the marked file and script
// links still reach openOutside, which refuses their schemes.
test.each([
  'file:///etc/passwd',
  'file://server/share/run.exe',
  'file:///home/page.html?pl_independent_win=1',
  '\\\\server\\share\\run.exe',
  'smb://server/share',
  'dav://server/share',
  'search-ms:query=x&crumb=location:\\\\server\\share',
  'MS-MSDT:/id PCWDiagnostic',
  'javascript:alert(1)//pl_independent_win=1',
  'data:text/html,x',
  'blob:https://a.example/1',
  'chrome://settings',
  'about:blank',
])('%s is opened by nobody', (link) => {
  followLink(main, link);
  expect(led).toEqual([]);
});

test('on Windows a meeting link opens the meeting client without the link', () => {
  system.name = 'windows';
  followLink(main, 'https://meeting.pellin.example/j/9');
  expect(led).toEqual([['openWindowsZoom', { isJoinZoom: true }]]);
});

test('a link that the system has no program for is told in the main window, without its secrets', async () => {
  const { webContents } = new FakeWindow();
  openExternal.mockRejectedValue(new Error('no program'));
  followLink(fakeMain({ ...main, mainWindow: { webContents } }), 'https://a.example/x?token=1');
  // The message is sent only once the rejected promise has been handled, hence the wait. The query
  // with the token is cut off first.
  await vi.waitFor(() =>
    expect(webContents.send).toHaveBeenCalledWith('notOpened', 'https://a.example/x'),
  );
});

test('an independent window opens once, unless the link asks for more', () => {
  const open = new FakeWindow('https://a.example/x?pl_independent_win=1');
  // The empty object stands for a window without an initial address, which the search has to skip.
  windows.push({}, open);
  const second = 'https://a.example/x?y=2#pl_independent_win=1';
  followLink(main, second);
  expect(led).toEqual([]);
  expect(open.webContents.send).toHaveBeenCalledWith('onBlockedUrl', second);
  expect(open.plCustomizedShow).toHaveBeenCalled();

  // With this mark the search is skipped, and a further window opens although one matches.
  followLink(main, `${second}&pl_multi_instance=1`);
  expect(led).toEqual([['openBrowserWindow', { url: `${second}&pl_multi_instance=1` }]]);
});
