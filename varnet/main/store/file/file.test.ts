// @vitest-environment jsdom
import dayjs from 'dayjs';
import { codeError } from 'relvo';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import type { DownloadInfo } from '../../../shared/types';
import { FileAction, FileState } from '.';

const api = vi.hoisted(() => ({
  GoGetFile: vi.fn(),
  GoUpFile: vi.fn(),
  GoAudioToText: vi.fn(),
  GoAudioToText2: vi.fn(),
  GoImageOcr: vi.fn(),
}));
vi.mock('../../io', () => ({ io: { file: api } }));

/** The disk of the desktop client, and its list of downloads. */
const disk = vi.hoisted(() => ({
  paths: new Set<string>(),
  infos: {} as Record<string, unknown>,
}));
/**
 * Plays the desktop client. Its list lives in disk.infos, so a test can fill it beforehand and
 * read afterwards what the store has written.
 */
const host = vi.hoisted(() => ({
  getDownloadInfos: async () => disk.infos,
  pathsExists: vi.fn(async (paths: string[]) => paths.map((path) => disk.paths.has(path))),
  addDownloadInfo: async (infos: object) => Object.assign(disk.infos, infos),
  delDownloadInfo: async (fids: string[]) => fids.map((fid) => delete disk.infos[fid]),
}));
// Always finds a host, as if the page ran in the desktop client.
vi.mock('../../desktop', () => ({
  inDesktop: (ask: (found: typeof host) => unknown) => ask(host),
}));

const open = () => new FileAction({ file: new FileState() });
/**
 * A timer fires after the promise callbacks that are already waiting, so work the store starts
 * without handing out its promise, such as loading the downloads, is done by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));
/**
 * Writes the end of the address's life into its query, as the given number of seconds from now.
 */
const expiring = (seconds: number) =>
  `https://files/7?e=${dayjs().add(seconds, 'seconds').format('YYYYMMDDTHHmmss')}`;
const done = (savePath: string, more?: Partial<DownloadInfo>): DownloadInfo => ({
  state: 'completed',
  savePath,
  totalBytes: 5,
  receivedBytes: 5,
  ts: 1,
  ...more,
});

beforeEach(() => {
  fakePage({ login: { uid: '9', imgUrlPrefix: 'https://files/get?fid=' } });
  // Only the fields are new. The object must stay the same, because the hoisted host reads from
  // it.
  Object.assign(disk, { paths: new Set(['/a', '/b']), infos: {} });
  // Forgets the calls but keeps the implementations, without which pathsExists would answer
  // nothing.
  vi.clearAllMocks();
});
afterEach(() => {
  clearPage();
  vi.unstubAllGlobals();
});

test('a known address is used until it is about to run out', async () => {
  const files = open();
  api.GoGetFile.mockResolvedValue({ err_code: '0', url: 'https://files/new' });
  // With 300 seconds left the known address is still handed out, and the server isn't asked.
  files.setFileUrl('7', expiring(300));
  expect(await files.getFile({ fid: '7', cachePriority: true })).toMatchObject({
    err_code: '0',
    url: files.state.fileInfo.get('7'),
  });
  expect(api.GoGetFile).not.toHaveBeenCalled();

  // With 30 seconds left it counts as run out, although it would still work for a moment.
  files.setFileUrl('7', expiring(30));
  expect((await files.getFile({ fid: '7', cachePriority: true })).url).toBe('https://files/new');
  // cachePriority is meant for the store and isn't sent along.
  expect(api.GoGetFile).toHaveBeenCalledWith({ fid: '7' });
});

test('who asks for a file while it is being asked for gets the same answer', async () => {
  const files = open();
  api.GoGetFile.mockResolvedValue({ err_code: '0', url: 'https://files/7' });
  // Requests under way are kept by fid alone, so the second call joins the first although it names
  // a form. The address is stored under the key of the first, '7'.
  const [first, second] = await Promise.all([
    files.getFile({ fid: '7' }),
    files.getFile({ fid: '7', preview: 1 }),
  ]);
  expect(second).toBe(first);
  expect([...files.state.fileInfo.keys()]).toEqual(['7']);
});

test('a server that can’t be reached leaves the direct address, one that refuses none', async () => {
  const files = open();
  // '-3' counts as unanswered, so the address is put together from the page's prefix, the fid, the
  // query and the uid, and both codes become '0'.
  api.GoGetFile.mockResolvedValueOnce({ err_code: '-3', res: { err_code: '-3' } });
  expect(await files.getFile({ fid: '7', preview: 1 })).toEqual({
    err_code: '0',
    res: { err_code: '0' },
    url: 'https://files/get?fid=7&preview=1&uid=9',
  });
  // A refusal is an answer too: it is handed on, and no address is built.
  api.GoGetFile.mockResolvedValueOnce({ err_code: '10001013', err_msg: 'gone' });
  expect(await files.getFile({ fid: '8' })).toMatchObject({ err_code: '10001013' });
  // Without a login there is no prefix to build from, so no address comes out. Nor is it stored:
  // fileInfo holds only '7_1', made of fid 7 and preview 1.
  clearPage();
  api.GoGetFile.mockRejectedValueOnce(new Error('broken'));
  expect(await files.getFile({ fid: '9' })).toEqual({ err_code: '0', url: '' });
  expect([...files.state.fileInfo.keys()]).toEqual(['7_1']);
});

test('downloads of earlier days are there again, each with whether its file still is', async () => {
  disk.infos = { 1: { path: '/a', size: 3, ts: 8 }, 2: { path: '/gone', size: 4, ts: 9 } };
  const files = open();
  await settled();
  expect(Object.fromEntries(files.state.downloadInfo)).toEqual({
    1: { state: 'completed', savePath: '/a', totalBytes: 3, receivedBytes: 3, ts: 8, exist: true },
    2: expect.objectContaining({ savePath: '/gone', exist: false }),
  });
  // destroy runs init again: the map is empty at once and filled from the host a little later,
  // hence the two checks.
  files.destroy();
  expect(files.state.downloadInfo.size).toBe(0);
  await settled();
  expect(files.state.downloadInfo.size).toBe(2);
});

test('a download that ends replaces those that lay at its place', async () => {
  disk.infos = { 1: { path: '/a', size: 3, ts: 8 } };
  const files = open();
  await settled();
  files.updateDownloadInfo('2', { ...done('/a'), state: 'progressing', receivedBytes: 1 });
  expect(files.state.downingInfo.has('2')).toBe(true);
  // Download 2 ends at '/a', where 1 lay, so 1 leaves the store and the host's list.
  // updateDownloadInfo doesn't add 2 to that list, which is therefore empty.
  files.updateDownloadInfo('2', done('/a'));
  expect([...files.state.downloadInfo.keys()]).toEqual(['2']);
  expect([files.state.downingInfo.size, disk.infos]).toEqual([0, {}]);

  // Without info only a running entry is dropped; the finished one stays.
  files.updateDownloadInfo('2');
  expect(files.state.downloadInfo.has('2')).toBe(true);
  host.pathsExists.mockClear();
  // exist is given here, so it is taken as told and the disk isn't asked.
  files.updateDownloadInfo('2', done('/a', { exist: false }));
  expect(files.state.downloadInfo.get('2')?.exist).toBe(false);
  expect(host.pathsExists).not.toHaveBeenCalled();
});

test('an uploaded file counts as downloaded when it lies on this disk', async () => {
  const files = open();
  // The path is put on by hand, as a File made here has none.
  const file = (path?: string) => Object.assign(new File(['12345'], 'a.txt'), { path });
  const send = async (fid: string, path?: string) => {
    const upload = Object.assign(Promise.resolve({ fid, url: `https://files/${fid}` }), {
      abort() {},
    });
    api.GoUpFile.mockReturnValueOnce(upload);
    // It has to be the very same object, or abort would be lost to the caller.
    expect(files.sendFile({ file: file(path) })).toBe(upload);
    await settled();
  };
  // '/b' is a path on this disk, so file 1 is recorded as downloaded, with the 5 bytes of '12345'.
  // File 2 has no path, and only its address is kept.
  await send('1', '/b');
  await send('2');
  expect(disk.infos).toEqual({ 1: { path: '/b', size: 5, ts: expect.any(Number) } });
  expect([...files.state.downloadInfo.keys()]).toEqual(['1']);
  expect([...files.state.fileInfo.keys()]).toEqual(['1', '2']);
});

test.each([
  [{ err_code: '5', err_msg: 'too long' }, 'too long'],
  [{ err_code: '-3', err_msg: 'no network' }, '网络异常或服务暂时不可用'],
  [codeError(), '网络异常或服务暂时不可用'],
  [{ err_code: '0', err_msg: 'ok' }, '没有识别到文字内容'],
  [{ err_msg: 'odd', results: [] }, '没有识别到文字内容'],
])('speech without words, %j, is told as "%s"', async (answer, reason) => {
  api.GoAudioToText2.mockResolvedValue(answer);
  // The promise rejects with the text itself and not with an Error, which is why toBe fits.
  await expect(open().audioToTextByFile(new File([], 'a.mp3'))).rejects.toBe(reason);
});

test('speech behind an address is sent as a file with its name', async () => {
  const files = open();
  const found = { ok: true, blob: async () => new Blob(['x'], { type: 'audio/amr' }) };
  const fetched = vi.fn(async (address: string) =>
    address.includes('gone') ? { ok: false } : found,
  );
  vi.stubGlobal('fetch', fetched);
  // The entry without a result is left out, and the others are joined by a blank line.
  api.GoAudioToText2.mockResolvedValue({ results: [{ result: 'one' }, {}, { result: 'two' }] });
  // The address ends in a slash and so offers no file name; 'audio.mp3' is used, while the type
  // comes from the blob.
  expect(await files.audioToTextByUrl('https://files/voice/')).toBe('one\n\ntwo');
  const { audio } = api.GoAudioToText2.mock.lastCall?.[0] ?? {};
  expect([audio.name, audio.type]).toEqual(['audio.mp3', 'audio/amr']);

  await expect(files.audioToTextByUrl('')).rejects.toBe('缺少语音文件url');
  await expect(files.audioToTextByUrl('https://gone')).rejects.toBe('语音文件下载失败');
  // An address without a scheme is refused, even though the fetch set up here would have answered
  // it.
  await expect(files.audioToTextByUrl('voice.mp3')).rejects.toBe('语音文件异常');
});

test('the words in a picture, or the recogniser’s reason', async () => {
  const files = open();
  vi.stubGlobal('fetch', async () => ({ ok: true, blob: async () => new Blob(['picture']) }));
  // No err_code is given, so the code comes from errno: the number 0 and not the text '0' of code.
  api.GoImageOcr.mockResolvedValueOnce({ code: '0', result: [{ errno: 0, extra_info: [['a']] }] });
  expect(await files.imgOcrTxt('x')).toEqual({ err_code: 0, err_msg: '', datas: [['a']] });
  expect(api.GoImageOcr).toHaveBeenCalledWith({ img_datas: [btoa('picture')] });
  const blank = { errno: 1, errmsg: 'no text', extra_info: 'blank' };
  // err_code goes before errno. An extra_info that is a text is a reason and no result, so it is
  // joined to the message.
  api.GoImageOcr.mockResolvedValueOnce({ err_code: '5', result: [blank] });
  expect(await files.imgOcrTxt('x')).toEqual({
    err_code: '5',
    err_msg: 'no text blank',
    datas: '',
  });

  // The picture can't be loaded, so the recogniser isn't asked a third time.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')));
  expect((await files.imgOcrTxt('x')).err_code).toBe('-333');
  expect(api.GoImageOcr).toHaveBeenCalledTimes(2);
});
