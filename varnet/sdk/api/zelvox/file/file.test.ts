// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DownloadNews } from '../../../../shared/host/zx-funs/downloads';
import { Deferred } from '../../../../shared/values/address';
import type { Rec } from '../../../../shared/values/read';
import type { AppBridge, Group } from '../../types';
import { file } from './index';

const host = vi.hoisted(() => ({
  isDesktop: true,
  downloadURL: vi.fn(async (_address: string): Promise<unknown> => true),
  cancelDownload: vi.fn(),
  openFile: vi.fn(async (_path: string) => true),
  showFileInFolder: vi.fn(async (_path: string) => true),
}));
vi.mock('../../../../shared/host/zx-funs', () => ({ default: host }));
const { clearPage, fakePage } = await import('../../../../shared/page/page.fake');

/** Uploads on their way, each with what ends it. */
interface Upload {
  file: File;
  onProgress(sent: { progress: number; readProgress: number }): void;
  resolve(answer: Rec): void;
}
const uploads: Upload[] = [];

function sendFile(options: Pick<Upload, 'file' | 'onProgress'>) {
  const answer = new Deferred<Rec>();
  const abort = () => answer.reject(new Error('stopped'));
  uploads.push({ ...options, resolve: (given) => answer.resolve(given) });
  return Object.assign(answer.promise, { abort });
}

let page: ReturnType<typeof fakePage>;
let api: Group;
const told: [string, Rec][] = [];
const deleteDownloadInfo = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  page = fakePage({
    login: { uid: '9', imgUrlPrefix: 'https://files/get?fid=', downloadPath: '/home/a b' },
    downloads: {
      whole: { savePath: '/old/plan.pdf', totalBytes: 5, receivedBytes: 5 },
      half: { savePath: '/old/half.pdf', totalBytes: 5, receivedBytes: 2 },
    },
    action: { file: { sendFile: sendFile as never, deleteDownloadInfo } },
  });
  const app: AppBridge = {
    id: '7',
    visibleState: 'visible',
    listedOrigin: '',
    handler: () => undefined,
    event: (name, data) => void told.push([name, data as Rec]),
  };
  api = file(app);
});
afterEach(() => {
  api.destroy?.();
  clearPage();
  told.length = 0;
  uploads.length = 0;
  host.isDesktop = true;
});

const settled = () => new Promise((resolve) => setTimeout(resolve));

/** What the app was told since the last look, without what it has said itself. */
const news = () =>
  told
    .splice(0)
    .filter(([name]) => name === 'zelvox.file.onEvents')
    .map(([, { status, progress, fid }]) => [status, progress, ...(fid ? [fid] : [])]);

/** Lets the user choose a file of ten bytes. */
async function choose(): Promise<string> {
  const chosen = api.selectFile?.({ exts: ['.pdf'], numLimit: 1 });
  const input = inputs.at(-1);
  expect([input?.accept, input?.multiple]).toEqual(['.pdf', false]);
  Object.defineProperty(input, 'files', { value: [new File(['0123456789'], 'a.pdf')] });
  input?.dispatchEvent(new Event('change'));
  const [item] = (await chosen) as Rec[];
  expect(item).toMatchObject({ fileName: 'a.pdf', fileSize: 10 });
  return String(item?.fileId);
}
const inputs: HTMLInputElement[] = [];
vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
  inputs.push(this);
  this.dispatchEvent(new Event('click'));
});

test('an upload tells how far it is, can be paused, and begins again', async () => {
  const fileId = await choose();
  const call = { fileId, appBridgeRegisterId: 'mine', words: 'own' };
  expect(api.uploadFile?.(call)).toEqual({
    ...call,
    fid: '',
    progress: 0,
    status: 4,
    transType: 2,
  });
  const [first] = uploads;
  first?.onProgress({ progress: 0, readProgress: 0.5 });
  expect(told).toEqual(
    ['zelvox.file.onEvents', 'mine'].map((name) => [
      name,
      { ...call, fid: '', progress: 5, status: 3, transType: 2 },
    ]),
  );
  first?.onProgress({ progress: 1, readProgress: 1 });
  expect(news()).toEqual([
    [3, 5],
    [3, 98],
  ]);

  api.control?.({ fileId, actionType: '1' });
  expect(told).toEqual(
    ['zelvox.file.onEvents', 'mine'].map((name) => [
      name,
      { fileId, status: 5, transType: 2, progress: 98 },
    ]),
  );
  await settled();
  expect(news()).toEqual([[5, 98]]);

  const resumed = { fileId, actionType: 0 };
  expect(api.control?.(resumed)).toBe(resumed);
  first?.onProgress({ progress: 0.1, readProgress: 1 });
  uploads[1]?.resolve({ fid: 'f', md5: 'm', url: 'https://files/f' });
  await settled();
  expect(told.at(-1)?.[1]).toMatchObject({ status: 3, progress: 100, fid: 'f', md5: 'm' });
  expect(news()).toEqual([[3, 100, 'f']]);
  expect(api.control?.({ fileId, actionType: 0 })).toEqual({ _code: 1 });
});

test('an upload that fails can be tried again; one without its file says so', async () => {
  expect(api.uploadFile?.({ fileId: 'x' })).toEqual({
    status: 1,
    errmsg: '参数或数据错误，未找到要操作的目标文件',
  });
  const fileId = await choose();
  api.uploadFile?.({ fileId });
  uploads[0]?.resolve({ err_code: '5' });
  await settled();
  expect(news()).toEqual([[1, 0]]);
  api.control?.({ fileId, actionType: 0 });
  expect(uploads).toHaveLength(2);
});

const downloaded = (more: DownloadNews) =>
  page.bus.emit('downloadProgress', { taskId: '1', fid: 'f', totalBytes: 8, ...more });

test('a download tells how far it is, and is opened where the client has put it', async () => {
  const call = { fid: 'f', fileId: '1', fileName: 'a.pdf' };
  const url = 'https://files/get?fid=f';
  const start = { ...call, url, progress: 0, status: 4, transType: 1 };
  expect(api.downloadFile?.(call)).toEqual(start);
  const link = `${url}#fid=f&uid=9&tid=1&path=%2Fhome%2Fa%20b`;
  expect(host.downloadURL).toHaveBeenCalledWith(link);
  expect(api.control?.({ fileId: '1', actionType: 7 })).toBeDefined();
  downloaded({ state: 'progressing', receivedBytes: 3 });
  downloaded({ state: 'progressing', receivedBytes: 4, taskId: 'another' });
  expect(await api.open?.({ fileId: '1' })).toEqual({ _code: 120, errmsg: '未能找到目标路径' });
  downloaded({ state: 'completed', receivedBytes: 8, savePath: '/home/a.pdf' });
  expect(news()).toEqual([
    [3, 38, 'f'],
    [0, 100, 'f'],
  ]);
  expect(await api.open?.({ fileId: '1' })).toBe(true);
  expect(host.openFile).toHaveBeenCalledWith('/home/a.pdf');

  // The file has been moved since.
  host.openFile.mockResolvedValueOnce(false);
  const errmsg = '打开失败，可能文件已删除或移动位置。';
  expect(await api.open?.({ fileId: '1' })).toEqual({ _code: 120, errmsg });
  expect(deleteDownloadInfo).toHaveBeenCalledWith('f');
  expect(await api.open?.({ fileId: '1' })).toMatchObject({ errmsg: '未能找到目标路径' });
});

test('in a browser, a download is the browser’s own, and leaves the client where it is', () => {
  host.isDesktop = false;
  const links: HTMLAnchorElement[] = [];
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click');
  click.mockImplementation(function (this: HTMLAnchorElement) {
    links.push(this);
  });
  expect(api.downloadFile?.({ fid: 'f', fileId: '1', fileName: 'a.pdf' })).toMatchObject({
    status: 0,
  });
  expect(links).toMatchObject([
    { href: 'https://files/get?fid=f', download: 'a.pdf', target: '_blank' },
  ]);
  expect(host.downloadURL).not.toHaveBeenCalled();
  click.mockRestore();
});

test('a download is paused, resumed from its start, and forgotten', async () => {
  api.downloadFile?.({ fid: 'f', fileId: '1', saveAs: 1 });
  expect(host.downloadURL.mock.lastCall?.[0]).not.toContain('path=');
  downloaded({ state: 'progressing', receivedBytes: 4 });
  api.control?.({ fileId: '1', actionType: 1 });
  expect(host.cancelDownload).toHaveBeenCalledWith('f');
  downloaded({ state: 'cancelled' });
  expect(news()).toEqual([
    [3, 50, 'f'],
    [5, 50],
  ]);
  host.downloadURL.mockRejectedValueOnce(new Error('no host'));
  api.control?.({ fileId: '1', actionType: 0 });
  await settled();
  expect(news()).toEqual([[1, 0, 'f']]);
  api.control?.({ fileId: '1', actionType: 2 });
  expect([news(), api.control?.({ fileId: '1', actionType: 2 })]).toEqual([[], { _code: 1 }]);
});

test('an app can’t have any file of the disk opened by saying that it was downloaded', async () => {
  api.downloadFile?.({ fid: 'f', fileId: '1' });
  const forged = { taskId: '1', state: 'completed', savePath: '\\\\evil\\share\\a.pdf' };
  api._downloadProgressCbk?.(forged);
  expect(await api.open?.({ fileId: '1' })).toMatchObject({ _code: 120 });
  expect(host.openFile).not.toHaveBeenCalled();
});

const OPENED = ['a.PDF', '公文.ofd', 'plan.et', 'part.dwg', 'all.zip', 'film.mp4'];
const SHOWN = ['run.exe', 'RUN.EXE. ', 'a.pdf.command', 'disk.vhdx', 'far.rdp', 'a.library-ms'];

test('an app opens documents alone: anything else is shown in its folder', async () => {
  for (const name of [...OPENED, ...SHOWN, 'page.html', 'kindless']) {
    api.downloadFile?.({ fid: 'f', fileId: '1' });
    downloaded({ state: 'completed', savePath: `/home/${name}` });
    expect(await api.open?.({ fileId: '1' })).toBe(true);
  }
  const namesOf = (calls: string[][]) => calls.map(([path]) => path?.replace('/home/', ''));
  expect(namesOf(host.openFile.mock.calls)).toEqual(OPENED);
  expect(namesOf(host.showFileInFolder.mock.calls)).toEqual([...SHOWN, 'page.html', 'kindless']);
});

test('what was downloaded before is found, if all of it is there', async () => {
  const infos = ['whole', 'half', 'none'].map((fid) => ({ fid, file_id: `by ${fid}` }));
  const nothing = { size: 0, path: '' };
  expect(api.getInfo?.({ infos })).toEqual([{ size: 5, path: '/old/plan.pdf' }, nothing, nothing]);
  expect(await api.open?.({ fileId: 'by whole', openFolder: true })).toBe(true);
  expect(host.showFileInFolder).toHaveBeenCalledWith('/old/plan.pdf');
  expect(await api.open?.({ fileId: 'by none' })).toMatchObject({ errmsg: '未能找到目标路径' });
});

test('a dialog that was left without a choice answers ten seconds after the window is back', async () => {
  vi.useFakeTimers();
  const answer = vi.fn();
  void Promise.resolve(api.selectFile?.({})).then(answer);
  expect(inputs.at(-1)?.multiple).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  window.dispatchEvent(new Event('focus'));
  await vi.advanceTimersByTimeAsync(9_999);
  expect(answer).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(answer).toHaveBeenCalledWith([]);
  vi.useRealTimers();
});
