// @vitest-environment jsdom
import { fireEvent, screen, waitFor } from '@testing-library/dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DownloadNews } from '../../shared/host/zx-funs/downloads';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { ensureLintra } from '.';

/**
 * Hoisted, because vi.mock is moved above the imports and its factory needs this object.
 */
const host = vi.hoisted(() => ({
  hasLintra: vi.fn(),
  getHomePath: async () => '/Users/li',
  pathExist: async () => true,
  downloadURL: vi.fn(async () => true),
  installLintra: vi.fn(),
  trashItem: vi.fn(),
}));
// Hands each request straight to the fake host, so its answers are those set here.
vi.mock('../desktop', () => ({
  inDesktop: (ask: (found: typeof host) => unknown) => ask(host),
}));

const deleteDownloadInfo = vi.fn();
/**
 * Has to be the id that the installation listens for; news with another fid is ignored.
 */
const PACKAGE = 'lintra_mac_latest';

let bus: ReturnType<typeof fakePage>['bus'];
beforeEach(() => {
  vi.clearAllMocks();
  ({ bus } = fakePage({ action: { file: { deleteDownloadInfo } } }));
  // With no download noted, no package is found and the dialog begins with the download.
  Object.assign(globalThis.__zxMainStore__?.state ?? {}, { file: { downloadInfo: new Map() } });
});
afterEach(() => {
  clearPage();
  document.body.replaceChildren();
});

const button = (name: string | RegExp) => screen.findByRole('button', { name });
const press = async (name: string | RegExp) => fireEvent.click(await button(name));
/**
 * Sends news of the download as the host would; of 1024 bytes in all, 512 make 50%.
 */
const come = (state: DownloadNews['state'], receivedBytes: number) =>
  bus.emit('downloadProgress', {
    fid: PACKAGE,
    state,
    receivedBytes,
    totalBytes: 1024,
    savePath: '/Users/li/a.pkg',
  });

test('an app that finds its connector opens at once', async () => {
  host.hasLintra.mockResolvedValue(true);
  expect(await ensureLintra()).toBe('ok');
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('from the download to the app, past a package that is refused the first time', async () => {
  host.hasLintra.mockResolvedValue(false);
  // Not awaited yet: the promise is settled only when the dialog ends, and the steps below lead
  // there.
  const answer = ensureLintra();
  await press('下载并安装');
  await waitFor(() =>
    expect(host.downloadURL).toHaveBeenCalledExactlyOnceWith(
      expect.stringMatching(/#fid=lintra_mac_latest&path=%2FUsers%2Fli$/),
    ),
  );
  come('progressing', 512);
  await button(/下载中\(50%\)/);
  // Set before the news of completion, which starts the installation by itself.
  host.installLintra.mockResolvedValueOnce('The package has no valid signature');
  come('completed', 1024);
  await screen.findByText('The package has no valid signature');

  // Only 0 means success; a text, as before, is shown as the reason.
  host.installLintra.mockResolvedValueOnce(0);
  await press('安装失败，请重试');
  await button('安装成功，开启使用');
  // Both attempts use the same path, as the package is kept after a failure and not downloaded
  // again.
  expect(host.installLintra.mock.calls).toEqual([
    [{ pkgPath: '/Users/li/a.pkg' }],
    [{ pkgPath: '/Users/li/a.pkg' }],
  ]);
  // The package and its note are cleared away after the success, before the user goes on to the
  // app.
  expect(host.trashItem).toHaveBeenCalledWith('/Users/li/a.pkg');
  expect(deleteDownloadInfo).toHaveBeenCalledWith(PACKAGE);
  await press('安装成功，开启使用');
  expect(await answer).toBe('ok');
});

test('who closes the dialog doesn’t get the app', async () => {
  host.hasLintra.mockResolvedValue(false);
  const answer = ensureLintra();
  // Any key of the dialog but its mask ends it with "cancel".
  await press('关闭');
  expect(await answer).toBe('cancel');
});
