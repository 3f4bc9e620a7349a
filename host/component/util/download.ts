import { EventEmitter, once } from 'node:events';
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { DownloadItem, Session } from 'electron';
import { fill } from '../../../words/fill';
import type { DownloadProgress } from '../../channel';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import type { HostWindow, Page } from '../../types';
import { isTrustedPage } from '../bridge/trust';
import { tellPage } from '../window/tell-page';
import { getParamsByHash, parseUrl } from './address';
import { bareName, verifyFilePath } from './free-path';
import { tell } from './show-dialog';
import { removeStrayPage } from './stray-page';

const START_LIMIT_MS = 10_000;

/** All windows share one web session; its downloads are followed once. */
const bound = new WeakSet<Session>();
/** Emits a download's address when it reports for the first time. */
const signs = new EventEmitter();

/** Where running downloads will write: their files may not be there yet. */
const reserved = new Set<string>();

/**
 * Pages can begin any number of downloads without a click, and the user would have to choose a
 * place for each.
 */
const MOST_ASKED = 5;
/** Downloads of strangers' pages for which the user hasn't chosen a place yet. */
let asked: DownloadItem[] = [];
/** Whether the user knows that there were more of them. */
let isTold = false;

function mayAsk(item: DownloadItem): boolean {
  asked = asked.filter((one) => one.getState() === 'progressing' && !one.getSavePath());
  if (asked.length === 0) isTold = false;
  if (asked.length >= MOST_ASKED) return false;
  asked.push(item);
  return true;
}

interface Download {
  main: MainLogic;
  item: DownloadItem;
  /** The page that began it, which hears of its progress. None for a frame's, or when it has gone since. */
  page?: Page;
  /** Parameters behind the "#" of its address. */
  params: Record<string, string>;
  /** The user's file that it brings, if that is known. */
  fid?: string;
  fileName: string;
  ts: number;
}

export function bindWillDownloadEvt(main: MainLogic, win: HostWindow): void {
  const { session } = win.webContents;
  if (bound.has(session)) return;
  bound.add(session);
  session.on('will-download', (event, item, page?: Page) => {
    if (knowsFiles(main, page) || mayAsk(item)) return followDownload(main, item, page);
    event.preventDefault();
    // A page that never stops would bring the next message as soon as this one is closed.
    if (!isTold) void tell(fill(words().host.dialog.fewSaved, [String(MOST_ASKED)]));
    isTold = true;
  });
}

/** Begins a download in a page and waits until it reports for the first time, or for ten seconds. */
export async function startDownload(page: Page, link: string): Promise<void> {
  const started = once(signs, signName(link), { signal: AbortSignal.timeout(START_LIMIT_MS) });
  page.downloadURL(link);
  await started.catch(() => undefined);
}

function signName(address: string): string {
  return `_down_evt_${parseUrl(address)?.href ?? address}`;
}

function followDownload(main: MainLogic, item: DownloadItem, page?: Page): void {
  const params = getParamsByHash(addressOf(item));
  const ts = Date.now();
  const download = {
    main,
    item,
    page,
    params,
    fid: knowsFiles(main, page) ? params.fid : undefined,
    ts,
    fileName: params.filename || item.getFilename(),
  };
  item.on('updated', (_event, state) => sendDownloadState(download, 'updated', state));
  item.once('done', (_event, state) => {
    // The name comes from the page that asked for the file. A network's login page would bring a
    // name of its own.
    const { filename = '', size } = params;
    const isLost =
      state === 'completed' && removeStrayPage(item.getSavePath(), filename, Number(size));
    sendDownloadState(download, 'done', isLost ? 'interrupted' : state);
  });

  const name = bareName(isPageImage(download) ? `image_${ts}.png` : download.fileName);
  if (params.path && maySaveUnasked(download)) {
    const isTaken = (place: string) => reserved.has(place) || existsSync(place);
    const path = verifyFilePath(join(params.path, name), isTaken);
    reserved.add(path);
    item.once('done', () => reserved.delete(path));
    item.setSavePath(path);
  } else {
    item.setSaveDialogOptions({ title: words().host.chooser.saveAs, defaultPath: name });
  }
}

function addressOf(item: DownloadItem): string {
  return item.getURLChain()[0] ?? item.getURL();
}

/** Pictures that a local page offers as a blob have no better name. */
function isPageImage({ item, fileName }: Download): boolean {
  return fileName.endsWith('.txt') && addressOf(item).startsWith('blob:file:');
}

/** Links come with messages too: only the main page saves unasked, and only where the host sent it. */
function maySaveUnasked({ main, page, params }: Download): boolean {
  return (
    page !== undefined &&
    page === main.mainWindow?.webContents &&
    main.savingFolders.has(resolve(params.path ?? ''))
  );
}

/** Anybody can write an id behind an address, and what is kept under it opens as the user's own file. */
function knowsFiles(main: MainLogic, page?: Page): boolean {
  if (!page) return false;
  const ours = [main.mainWindow, main.picPreviewWin].map((win) => win?.webContents);
  return ours.includes(page) || isTrustedPage(main, page);
}

function sendDownloadState(
  download: Download,
  type: DownloadProgress['type'],
  state: DownloadProgress['state'],
): void {
  const { item, page, params, fileName, ts } = download;
  keepHandle(download, type === 'done' || state === 'cancelled');
  if (!page || page.isDestroyed()) return;
  keepRecord(download, type, state);
  const savePath = item.getSavePath();
  if (type === 'updated' && !savePath) return;
  const url = addressOf(item);
  signs.emit(signName(url));
  tellPage(page, 'downloadFile', {
    ...params,
    ts,
    type,
    state,
    savePath,
    url,
    fileName,
    totalBytes: item.getTotalBytes(),
    receivedBytes: item.getReceivedBytes(),
  });
}

/** Of several downloads of one file the first is the one that can be cancelled. */
function keepHandle({ main, item, fid }: Download, isOver: boolean): void {
  if (!fid) return;
  const held = main.downingItems.get(fid);
  if (!isOver && !held) main.downingItems.set(fid, item);
  if (isOver && held === item) main.downingItems.delete(fid);
}

function keepRecord(
  { main, item, fid, params: { nsp }, ts }: Download,
  type: DownloadProgress['type'],
  state: DownloadProgress['state'],
): void {
  if (!fid) return;
  const path = item.getSavePath();
  if (state === 'interrupted' || state === 'cancelled') main.localSetting.deleteDownloadInfo(fid);
  if (type === 'done' && state === 'completed' && path && !nsp) {
    main.localSetting.addDownloadInfo(fid, { path, size: item.getTotalBytes(), ts });
  }
}
