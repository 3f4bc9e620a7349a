/** All that the host and its pages share: the names of the channels between them and what travels there. */

import type { Bridge } from './component/bridge';
import type { mainPageOperations } from './component/bridge/allow-lists';

export const bridgeEvtKey = 'asynchronous-reply';
/** The same requests for the few answers that a page can't wait for. */
export const blockingEvtKey = 'synchronous-reply';
/**
 * A page that sends many requests asks here for a pause. It is blocked until the host has had time
 * for others.
 */
export const turnChannel = 'turn';
export const msgBoxEvtKey = 'msg-box-event';
export const picEvtKey = 'pic-preview-evt';
export const h5appZxMsgEvt = '_webview_h5app_zx_msg_evt_';
/** Followed by the id of the close block. */
export const closeNoticePrefix = 'onBeforeClose_cbk_';
/** Begins the names on which pages answer requests of the host. */
export const hostReplyPrefix = 'mcb_';

/** What the host tells pages unasked: channel name to the value sent. */
export interface Notices {
  maximizedChange: boolean;
  powerChange: PowerChange;
  windowCloseToHideBefore: undefined;
  onBlockedUrl: string;
  /** A link that the system has no program for, without its query. */
  notOpened: string;
  sendImgFileToConv: { imgUrl: string };
  getImgOcrTxt: undefined;
  downloadFile: DownloadProgress;
  screenShotDone: ScreenShotResult;
  checkUpdate: 'true';
  setting: 'true';
  searchCommand: 'true';
  [msgBoxEvtKey]: { key: string };
  [picEvtKey]: PicPreviewEvent;
  updatePicPreview: undefined;
  autoResetPicSize: undefined;
  /** What the client speaks: "zh" or "en". */
  languageChange: string;
}

export type PowerChange = 'suspend' | 'resume' | 'shutdown' | 'lock-screen' | 'unlock-screen';

export { mainPageOperations } from './component/bridge/allow-lists';

/** What the main page may request of the host. */
export type MainPageOperations = Pick<Bridge, (typeof mainPageOperations)[number]>;

/** A request in either direction; the one answer comes back on the channel named `callbackId`. */
export interface Envelope {
  type: string;
  data?: unknown;
  callbackId: string;
}

/** Mostly a number, 0 on success; a few operations give the text "0" or "-1". */
export interface HostResult<Data = unknown> {
  errCode: number | string;
  errMsg?: string;
  data?: Data;
}

export interface DownloadProgress {
  fid?: string;
  uid?: string;
  tid?: string;
  path?: string;
  filename?: string;
  nsp?: string;
  /** When the download began, in milliseconds; the same in every message of one download. */
  ts: number;
  type: 'updated' | 'done';
  state: 'progressing' | 'completed' | 'cancelled' | 'interrupted';
  /** Empty until the user has chosen the place. */
  savePath: string;
  url: string;
  /** The name proposed, not always the one on disk: see `savePath`. */
  fileName: string;
  totalBytes: number;
  receivedBytes: number;
}

export interface DownloadRecord {
  path: string;
  size: number;
  ts: number;
}

export interface ScreenShotResult {
  type?: string;
  /** 1: the picture is on the clipboard. */
  code: number | 'no permission';
  jietuHideWin: boolean;
  isActive: boolean;
}

export interface PicPreviewEvent {
  action: 'closed' | 'turnThePage';
  data?: 'up' | 'down';
}

/** A picture of a screen, a window or an application, as it crosses the channel. */
export interface SourceImage {
  empty: boolean;
  /** As data address; nothing when it is empty. */
  url: string;
  /** The same at 40 by 40, of an application's icon. */
  icon?: string;
}

/** A screen or window that can be shared. */
export interface ScreenSource {
  /** Begins with "screen:" for a screen. */
  id: string;
  name: string;
  thumbnail: SourceImage;
  appIcon?: SourceImage;
  /** It has to be restored before it can be captured. */
  minimized?: boolean;
  /** Known of windows that the native add-on lists. */
  processName?: string;
}

/** A line of the message box: what is unread in a conversation, or in a web app. */
export interface MsgBoxConversation {
  /** Begins with "ses_1" for a person's and "ses_2" for a group's conversation. */
  key: string;
  /** Address of its picture; empty for the built-in one. */
  icon: string;
  name: string;
  /** Summary of the latest message. */
  msg: string;
  count: number;
  /** Time of the latest message, in milliseconds. */
  ts: number;
}

/** Bytes that may be sent as one file, or as a folder's files together. */
export const MAX_FILE_SIZE = 2 ** 31;
/** Files and empty folders that may be sent as one folder. */
export const MAX_DIR_ITEMS_COUNT = 10_000;

/** What the host found at a path. */
export interface FolderEntry {
  path: string;
  name: string;
  kind: 'file' | 'folder' | 'other';
  size: number;
  /** Why it could not be looked up. */
  error?: string;
}

/** Where the page puts a large file while it is read, so that memory needn't hold it. */
export interface FileKeeper {
  write(piece: Uint8Array<ArrayBuffer>): Promise<void>;
  whole(): Promise<Blob>;
  remove(): Promise<void>;
}

/** A file or folder that was read, so that the page can send it. */
export interface FileDescription {
  isFile?: true;
  isDir?: true;
  path: string;
  name: string;
  size: number;
  data?: Uint8Array;
  /** In place of `data`, what the page's keeper has made of a large file. */
  kept?: Blob;
  /** Every file below the folder and every empty folder, in any order. */
  items?: FileDescription[];
  /** Why it can't be sent. */
  sizeErr?: string;
}

/** The first value that a listener gets, before the values sent. */
export interface HostEvent {
  /** Answers a request of the host: takes the request's `callbackId` and the answer. */
  sender: { send(callbackId: string, answer: unknown): void };
}

// biome-ignore lint/suspicious/noExplicitAny: each channel carries values of its own type
export type HostListener = (event: HostEvent, ...values: any[]) => void;

/** What the start script gives the main window and browser windows as `zxBridge`. */
export interface ZxBridge {
  isWindows: boolean;
  picEvtKey: typeof picEvtKey;
  hostChannel: {
    on(channel: string, listener: HostListener): void;
    removeListener(channel: string, listener: HostListener): void;
  };
  bridgeEvtKey: typeof bridgeEvtKey;
  msgBoxEvtKey: typeof msgBoxEvtKey;
  /** Present where the runtime can embed page views. */
  h5appPreload?: string;
  h5appZxMsgEvt: typeof h5appZxMsgEvt;
  /** Never rejects and has no time-out. */
  send(type: string, data?: unknown): Promise<unknown>;
  onBlockedUrl(cbk: (url: string) => void): void;
  callAppSdk(action: string, data?: unknown): Promise<unknown>;
  getWatermarkBase64Data(): Promise<unknown>;
  getDarkWatermarkBase64Data(): Promise<unknown>;
  runWinMethod(key: string, ...args: unknown[]): Promise<unknown>;
  setClosable(val?: boolean): Promise<unknown>;
  openNativeScreenShare(base64Str: string): Promise<unknown>;
  forwardTextMsg(text: string): Promise<unknown>;
  comeToFront(value?: unknown): Promise<unknown>;
  onBeforeClose(cbk: () => void): Promise<HostResult>;
  offBeforeClose(cbk: () => void): Promise<HostResult>;
  clearBeforeClose(): Promise<HostResult>;

  /** This one and those below are for the main window alone. */
  getStatByPath?(
    path: string,
    isCancelled?: () => boolean,
    keep?: () => Promise<FileKeeper>,
  ): Promise<FileDescription | undefined>;
  getClipboardPaths?(): string[];
  /** What must not lie on disk in the clear. Without encryption on this system nothing is kept. */
  secrets?: {
    keep(name: string, value: string): Promise<boolean>;
    /** Answers at once, so that the first screen can depend on it. */
    read(name: string): string | null;
    remove(name: string): Promise<boolean>;
  };
}

/** What the start script gives pages as `versions`: the runtime's components and these. */
export interface Versions {
  client: string;
  /** Seconds since 1970. */
  buildTime: number;
  /** That the client was started for, if anybody has named one. */
  server: string | undefined;
  [component: string]: string | number | undefined;
}
