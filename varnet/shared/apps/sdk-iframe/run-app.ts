import type { H5AppHost } from '../../../sdk/host';
import { wait } from '../../answers/wait';
import zxFuns from '../../host/zx-funs';
import { getText } from '../../lang';
import { importModule, mainAction } from '../../page';
import { preprocessUrl } from '../../shared-utils';
import { record } from '../../values/read';

const HEARTBEAT_MS = 120_000;
const OWNER_PATIENCE_MS = 3000;

declare global {
  /** Logs why a web app and the page didn't get to talk. */
  var _wvq_show_h5app_err_log: unknown;
}

globalThis._wvq_show_h5app_err_log ??= false;

export interface Failure {
  text: string;
  canRetry: boolean;
}

type HostApi = Record<string, (data?: unknown) => unknown>;

export interface AppOptions {
  id: string;
  url: string;
  /** Operations of the container's owner, by key. */
  api?: HostApi;
  /** Milliseconds that the app has until it must have started; 0 is no limit. */
  timeout?: number;
  /** The app must go on calling its heartbeat. */
  heartbeat?: boolean;
  isListed?: boolean;
  /** Brings the container to the front, where the shell's navigation doesn't know the app. */
  bringUp?(): void;
}

interface Surroundings {
  container: HTMLElement;
  /** Of the container: how to close it, load it anew, and show that it is busy. */
  api: HostApi;
  visibility(): 'visible' | 'hidden';
  onInited(): void;
  /** At every page of the app. */
  onLoad(): void;
  onFailure(failure: Failure): void;
  onHost(host: H5AppHost): void;
}

const TEXTS = {
  noAddress: () => getText('h5app.noAddress', '应用数据异常，没有指定要打开的目标内容！'),
  notLoaded: () => getText('h5app.notLoaded', 'SDK JS加载异常，无法打开目标内容！'),
  noExport: () => getText('h5app.noExport', 'SDK模块载入异常，无法打开目标内容！'),
  timeout: () => getText('h5app.timeout', 'H5APP 载入超时！'),
  noHeartbeat: () => getText('h5app.noHeartbeat', 'H5APP 心跳超时！'),
};

const isHostClass = (value: unknown): value is typeof H5AppHost => typeof value === 'function';

/** The code that serves web apps: a module of its own, loaded with the first of them. */
async function loadHost(): Promise<typeof H5AppHost | Failure> {
  try {
    const loaded = record(await importModule('_sdk'))['varnet-sdk'];
    return isHostClass(loaded) ? loaded : { text: TEXTS.noExport(), canRetry: true };
  } catch (error) {
    console.error('Loading the host of web apps failed', error);
    return { text: TEXTS.notLoaded(), canRetry: true };
  }
}

/**
 * Whether the address is the organisation's. Without an answer in time the app opens as a
 * stranger's.
 */
const inTime = (isOurs: Promise<boolean>): Promise<boolean> =>
  Promise.race([isOurs.catch(() => false), wait(OWNER_PATIENCE_MS).then(() => false)]);

function restart(id: string, own: HostApi, params: unknown): unknown {
  // An app opened by a link has no id by which it could be opened again: its page is reloaded.
  if (!id) return own['biz.navigation.reload']?.();
  const open = mainAction()?.mainInfo.openH5AppById;
  if (!open) return { _code: '-1' };
  own['biz.navigation.close']?.();
  open(id, record(params), 'byRestart');
  return undefined;
}

/** Starts a web app in a container, and watches that it goes on. Answers how to end it. */
export function runApp(options: AppOptions, around: Surroundings): () => void {
  const { id, url, api = {}, timeout = 0, heartbeat = false, isListed, bringUp } = options;
  let host: H5AppHost | undefined;
  let isOver = false;
  let loading: ReturnType<typeof setTimeout> | undefined;
  let silence: ReturnType<typeof setTimeout> | undefined;
  let beats = 0;

  const fail = (text: string, canRetry = true): void => {
    if (!isOver) around.onFailure({ text, canRetry });
  };
  const beat = () => {
    clearTimeout(silence);
    silence = setTimeout(() => fail(TEXTS.noHeartbeat()), HEARTBEAT_MS);
    beats += 1;
    return { ts: Date.now(), i: beats };
  };

  async function start(): Promise<void> {
    if (!url) return fail(TEXTS.noAddress(), false);
    const Host = await loadHost();
    if (isOver) return;
    if (!isHostClass(Host)) return fail(Host.text);
    const address = preprocessUrl(url);
    const hasDevices = isListed || (await inTime(Host.isOurs(address)));
    if (hasDevices && zxFuns.isDesktop) await zxFuns.forceSameSiteNone();
    if (isOver) return;
    if (timeout > 0) loading = setTimeout(() => fail(TEXTS.timeout()), timeout);
    host = new Host({
      id,
      url: address,
      hasDevices,
      isListed,
      bringUp,
      container: around.container,
      visibility: around.visibility(),
      api: {
        ...around.api,
        'biz.navigation.restart': (params) => restart(id, around.api, params),
        ...api,
        ...(heartbeat && { 'vantry.util.heartbeat': () => ({ errcode: '0', data: beat() }) }),
      },
      onAppInited() {
        if (heartbeat) beat();
        clearTimeout(loading);
        around.onInited();
      },
      onLoad: around.onLoad,
      onError(reason) {
        // The rest of an address can hold the user's sign-on.
        const page = url.replace(/[?#].*/, '');
        if (globalThis._wvq_show_h5app_err_log) console.error(`H5APP握手异常：${reason}`, page);
      },
    });
    around.onHost(host);
  }
  void start();

  return () => {
    isOver = true;
    clearTimeout(loading);
    clearTimeout(silence);
    host?.destroy();
  };
}
