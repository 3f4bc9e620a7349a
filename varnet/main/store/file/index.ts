/*
 * Keeps file addresses and downloads in observable maps, in step with the server and the desktop
 * client. getFile looks for a request under way, then for a stored address, and only then asks the
 * server. A download sits in downingInfo until updateDownloadInfo sees it completed and moves it
 * to downloadInfo; init fills the latter from the client's list, and uploads from this disk join
 * it. Downloads are keyed by fid, addresses by cacheKey.
 */
import { castArray } from 'lodash-es';
import { action, runInAction } from 'mobx';
import type { DownloadRecord } from '../../../../host/channel';
import { codeOf, isUnanswered } from '../../../shared/answers/answer';
import { verifyFileUrl } from '../../../shared/shared-utils';
import type { DownloadInfo } from '../../../shared/types';
import { type Rec, record, text } from '../../../shared/values/read';
import { inDesktop } from '../../desktop';
import { io } from '../../io';
import type { StoreState } from '..';
import { cacheKey, directAddress, type FileQuery } from './address';
import { textOfImage } from './image-text';
import { textOfVoice, textOfVoiceFile, voiceFileAt } from './speech';
import type { FileState } from './state';

export { FileState } from './state';

type FileAnswer = Rec & { url?: string };

/**
 * A stored record stands for a finished download, so received equals total. exist is left out,
 * which makes updateDownloadInfo ask the disk.
 */
const finished = ({ path, size, ts }: DownloadRecord): DownloadInfo => ({
  state: 'completed',
  savePath: path,
  totalBytes: size,
  receivedBytes: size,
  ts,
});

/** Files that go up and come down, where they lie, and the words in them. */
export class FileAction {
  readonly state: FileState;
  /** Addresses that are being asked for, by file id. */
  readonly #asked = new Map<string, Promise<FileAnswer>>();

  constructor(states: Pick<StoreState, 'file'>) {
    this.state = states.file;
    this.init();
  }

  readonly init = action('数据初始化', (): void => {
    this.state.versionInfo = {};
    this.state.fileInfo.clear();
    this.state.downingInfo.clear();
    this.state.downloadInfo.clear();
    // Not awaited: the maps are empty first, and the downloads turn up later.
    void this.#loadDownloads();
  });

  readonly setVersionInfo = action('设置versionInfo数据', (info: Rec): void => {
    this.state.versionInfo = { ...this.state.versionInfo, ...info };
  });

  updatePathsExists = async (files: { fid: string; path: string }[]): Promise<void> => {
    if (files.length === 0) return;
    const paths = files.map(({ path }) => path);
    const answers = await inDesktop((host) => host.pathsExists(paths));
    if (!Array.isArray(answers)) return;
    runInAction(() => {
      for (const [index, { fid }] of files.entries()) {
        // Looked up only after the wait, so an entry deleted meanwhile isn't brought back. Answers
        // match files by index.
        const known = this.state.downloadInfo.get(fid);
        if (known) this.state.downloadInfo.set(fid, { ...known, exist: answers[index] === true });
      }
    });
  };

  readonly updateDownloadInfo = action(
    '更新文件下载状态',
    (fid: string, info?: DownloadInfo | null): void => {
      const { downloadInfo, downingInfo } = this.state;
      // Whatever isn't completed concerns only running downloads; null or no info takes the entry
      // away.
      if (info?.state !== 'completed') {
        if (info) downingInfo.set(fid, info);
        else downingInfo.delete(fid);
        return;
      }
      const { savePath: path, exist } = info;
      // Counts as there until the disk has answered, unless the caller already knows.
      downloadInfo.set(fid, { ...info, exist: exist ?? true });
      if (exist === undefined) void this.updatePathsExists([{ fid, path }]);
      // A path holds one file, so other entries with this path describe one that has been
      // replaced.
      const overwritten = [...downloadInfo]
        .filter(([other, { savePath }]) => other !== fid && savePath === path)
        .map(([other]) => other);
      if (overwritten.length > 0) this.deleteDownloadInfo(overwritten);
      downingInfo.delete(fid);
    },
  );

  addDownloadFileInfo = (fid: string, { path, size }: { path: string; size: number }): void => {
    const info = { path, size, ts: Date.now() };
    void inDesktop((host) => host.addDownloadInfo({ [fid]: info }));
    this.updateDownloadInfo(fid, finished(info));
  };

  readonly deleteDownloadInfo = action('删除文件下载状态', (fids: string | string[]): void => {
    const gone = [...castArray(fids)];
    for (const fid of gone) this.state.downloadInfo.delete(fid);
    void inDesktop((host) => host.delDownloadInfo(gone));
  });

  getFileUrlByFid = (fid: string, params: Rec = {}): string => directAddress(fid, params);

  readonly getFile = action(
    '获取文件下载地址',
    ({ cachePriority, ...query }: FileQuery & { cachePriority?: boolean }): Promise<FileAnswer> => {
      // Comes before the cache and goes by fid alone: a second caller joins the request under way,
      // whatever form it names.
      const asked = this.#asked.get(query.fid);
      if (asked) return asked;
      const key = cacheKey(query);
      const url = cachePriority && verifyFileUrl(this.state.fileInfo.get(key));
      if (url) return Promise.resolve({ err_code: '0', url });
      // Removed on success and on failure, so that the next call can ask again. The callback runs
      // later than the set below, so it can't come too early.
      const answer = this.#askAddress(query, key).finally(() => this.#asked.delete(query.fid));
      this.#asked.set(query.fid, answer);
      return answer;
    },
  );

  imgOcrTxt = textOfImage;

  readonly setFileUrl = action('将文件路径写入缓存', (key: string, url: string): void => {
    this.state.fileInfo.set(key, url);
  });

  readonly getFilePreview = action(
    '获取在线预览',
    (query: { fid: string; water_mark?: string; fuid?: string }) => io.file.GoGetFilePreview(query),
  );

  readonly audioToText = action('通过语音fid转文字', textOfVoice);

  readonly audioToTextByFile = action('通过语音File转文字', textOfVoiceFile);

  audioToTextByUrl = async (address: string): Promise<string> =>
    this.audioToTextByFile(await voiceFileAt(address));

  /** Hands out the upload itself, which can be aborted. */
  readonly sendFile = action(
    '发送文件',
    ({ file, onProgress }: Parameters<typeof io.file.GoUpFile>[0]) => {
      const upload = io.file.GoUpFile({ file, onProgress });
      // The empty handler silences a failure only on this branch; the caller still meets it on the
      // upload itself. What then() returns would have no abort.
      upload.then(
        (answer) => this.#keepUploaded(file, answer),
        () => {},
      );
      return upload;
    },
  );

  readonly sendAvatar = action('更新头像', (data: Parameters<typeof io.user.GoUploadAvatar>[0]) =>
    io.user.GoUploadAvatar(data),
  );

  readonly destroy = action('销毁', (): void => this.init());

  async #loadDownloads(): Promise<void> {
    const stored = Object.entries(record(await inDesktop((host) => host.getDownloadInfos()))).map(
      ([fid, entry]) => {
        const { path, size, ts } = record(entry);
        // Fields that are missing or no numbers become '' or 0, so one odd entry doesn't stop the
        // others from loading.
        return { fid, path: text(path) ?? '', size: Number(size) || 0, ts: Number(ts) || 0 };
      },
    );
    runInAction(() => {
      for (const { fid, ...info } of stored) this.state.downloadInfo.set(fid, finished(info));
    });
    await this.updatePathsExists(stored);
  }

  async #askAddress(query: FileQuery, key: string): Promise<FileAnswer> {
    // A rejected request becomes an answer with a code, so it takes the same way as one that got
    // lost.
    const answer: Rec = await io.file.GoGetFile(query).catch(() => ({ err_code: '-1' }));
    const found = isUnanswered(answer) ? this.#foundDirectly(query, answer) : answer;
    const url = text(found.url);
    // Only an address that came with code 0 is stored, whether the server told it or it was built
    // here.
    if (url && codeOf(found) === 0) this.setFileUrl(key, url);
    return { ...found, url };
  }

  /**
   * Builds the address here if the service that knows it doesn't answer: the file server may still
   * work.
   */
  #foundDirectly(query: FileQuery, answer: Rec): Rec {
    // Passes a copy, because directAddress writes the uid into what it is given.
    const url = this.getFileUrlByFid(query.fid, { ...query });
    const found = { ...answer, err_code: '0', url };
    // Some answers carry the code a second time in res, and both have to say '0'.
    return answer.res ? { ...found, res: { ...record(answer.res), err_code: '0' } } : found;
  }

  #keepUploaded(file: File, { fid, url }: Rec): void {
    if (typeof fid !== 'string' || typeof url !== 'string' || !fid || !url) return;
    const path = file.path || file.webkitRelativePath;
    if (path) this.addDownloadFileInfo(fid, { path, size: file.size });
    // The bare fid is what cacheKey gives for a query without a form, so getFile with
    // cachePriority finds this address.
    this.setFileUrl(fid, url);
  }
}
