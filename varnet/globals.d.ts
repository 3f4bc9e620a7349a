import type { MainPageOperations, MsgBoxConversation, Versions, ZxBridge } from '../host/channel';
import type { BundleTable } from './boot/bundles';
import type { ModuleLoader } from './boot/loader';

/** What the page's scripts leave for each other on `window`. */
declare global {
  interface File {
    /** Where it lies, in the desktop client; empty when it lies nowhere. */
    readonly path?: string;
  }

  interface Window {
    // By the host's start script; absent in a browser.
    zxBridge?: ZxBridge;
    versions?: Versions;
    /** Both only while the screen-source picker is open. */
    getDisplayMediaResolve?: (stream: MediaStream) => void;
    getDisplayMediaReject?: (reason?: unknown) => void;

    // By the page's first scripts.
    projectOtherConfig?: Record<string, string>;
    /** The page is the browser widget. */
    isWidget?: boolean;
    /** The messaging socket must be a secure one. */
    _tv_im_wss?: boolean;
    /** Milliseconds since 1970 in digits: the query that gets past old cached copies. */
    fedBuildDate?: string;
    /** Our own modules, as the loader's first layer. */
    ModuleLoaderConfig?: BundleTable;
    /** The module loader. */
    System?: ModuleLoader;
    /** The client itself reloads the page: nobody need ask before leaving. */
    _refresh_im_page?: boolean;

    // By the page's modules.
    _zx_funs?: ZxFuns;
    __zxDesktop__?: ZxDesktop;
    _wvq_navtiveBridgeActions?: Record<string, (data?: unknown) => unknown>;
    _wvq_showGlobalSearch?: () => void;
    __wvq_msgbox_debug?: () => void;
    /** The conversation last opened from the message box. */
    __zxByMsgBoxSid?: string;

    // By the messaging server's client library.
    _binIntJsonParse?: (json: string) => unknown;

    // Debug switches.
    _wvq_ws_log?: unknown;
    /** True lists the screen sources without the native add-on, false with it. */
    _wvq_disable_gdcs_addon?: boolean;

    // In the page of an embedded web app, by its view's start script.
    postPellinZxSdkMsgToHost?: (...values: unknown[]) => void;
    onPellinZxMsgEvt?: (cbk: (...values: unknown[]) => void) => void;
    offPellinZxMsgEvt?: (cbk: (...values: unknown[]) => void) => void;
  }
}

/** The host's operations as functions; null is the answer to what has failed. */
type Requests<Otherwise> = {
  [Name in Exclude<keyof MainPageOperations, 'openZoom'>]: (
    data?: Parameters<MainPageOperations[Name]>[0],
  ) => Promise<Awaited<ReturnType<MainPageOperations[Name]>> | null | Otherwise>;
};

/** The desktop functions, for all modules of the page. In a browser every request answers "no mac". */
export type ZxFuns = ZxFunsBase & Requests<'no mac'>;

/** The same where the page is known to run in the desktop client. */
export type DesktopFuns = ZxFunsBase & Requests<never>;

interface ZxFunsBase {
  isDesktop: boolean;
  isWindows: boolean;
  isMac: boolean;
  picEvtKey: string | false;
  bridgeEvtKey: string | false;
  msgBoxEvtKey: string | false;
  cpImgExtRegx: RegExp;
  send: ZxBridge['send'];
  receive: ZxBridge['hostChannel']['on'];
  delReceive: ZxBridge['hostChannel']['removeListener'];
  hotKeyName2Win(text: string): string;
  getNotifyClosed(): boolean;
  setNotifyClosed(value: boolean): void;
  getNotifySilent(): boolean;
  setNotifySilent(value: boolean): void;
  openZoom(options?: Record<string, unknown>): Promise<unknown>;
}

/** An entry of the host's message box, with what a click on it does here. */
export interface MsgBoxEntry extends MsgBoxConversation {
  onClick?: () => void;
}

export interface DesktopNotice {
  /** Only one notice of a tag shows; without `onClick` it is the id of the conversation to open. */
  tag: string;
  title: string;
  body: string;
  avatarUrl?: string;
  onClick?: () => void;
  /** It stays until `killNotify`; others go after a moment. */
  isLasting?: boolean;
}

/** The page's end of what the host starts. */
export interface ZxDesktop {
  readonly notifyArr: ReadonlyMap<string, { notice: Notification; timer?: number }>;
  readonly msgBoxConversations: readonly (MsgBoxEntry & { origin: string })[];
  sendNotify(notice: DesktopNotice): Promise<void>;
  killNotify(tag: string): void;
  clearCache(): void;
  clearMsgBox(): void;
  _initMsgBox(): void;
  /** Replaces the entries of one origin: "im", or the id of a web app. */
  setMsgBoxConversations(entries?: readonly MsgBoxEntry[], origin?: string): void;
  _onMsgBoxEvt(event: unknown, click: { key: string }): void;
}
