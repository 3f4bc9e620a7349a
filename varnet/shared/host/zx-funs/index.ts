/*
 * Builds the one object through which the page's modules reach the desktop host, and which answers
 * in a plain browser too. Calls go out through `send`, which reduces their data to what can cross
 * over; the operations that the channel lists are laid over the object as functions that use it.
 * What the host tells comes back as download news and as events on the page's bus. The bridge is
 * looked up once, when the object is made, so it has to be on `window` before this module first
 * loads.
 */
import { mainPageOperations } from '../../../../host/channel';
import settings from '../../../../settings.json';
import type { ZxFuns } from '../../../globals';
import clientIdentity from '../../app-config';
import { bus, loginAddress, loginText } from '../../page';
import { local } from '../../page/storage';
import { promptDialog } from '../../widgets/dialogs';
import {
  getDarkWatermarkBase64Data,
  getWatermarkBase64Data,
} from '../../widgets/watermark-helpers';
import { onDownload } from './downloads';
import { plainData } from './plain-data';

/**
 * What `send` resolves to without a host. It doesn't reject, so callers have to compare the
 * answer.
 */
const NO_HOST = 'no mac';
/**
 * The ending counts in any case and may be followed by a query: `a.JPG?x=1` matches, `a.png#x`
 * doesn't.
 */
const COPYABLE = /\.(?:png|jpe?g)(?:\?.*)?$/i;
/**
 * An empty negative lookahead fails at each position, so this matches no text at all.
 */
const NOTHING = /(?!)/;

/** A preference that is read once and written through. */
function preference(key: string, fallback: boolean) {
  // `??` keeps a stored `false`; only a missing value takes the fallback.
  let value = local.get<boolean>(key) ?? fallback;
  return {
    get: () => value,
    set: (next: boolean) => {
      value = next;
      local.set(key, next);
    },
  };
}

/** What the outside meeting client needs to know of the user. */
function meetingOptions(options: Record<string, unknown>): Record<string, unknown> {
  // The caller's options override the login values, but a watermark made here comes after them and
  // wins. An empty one is left out altogether.
  const blind = getDarkWatermarkBase64Data();
  const watermark = getWatermarkBase64Data();
  return {
    uid: loginText('uid'),
    cid: loginText('cid'),
    dev_type: clientIdentity.dev_type,
    client_umid: clientIdentity.client_umid,
    access_token: loginText('token'),
    user_name: loginText('name'),
    user_email: loginText('email'),
    app_id: settings.zoomAppId,
    server_domain: loginAddress('web_client'),
    open_server_domain: loginAddress('web_open'),
    permission: window.__zxAwakeMacZoomPermission ? 1 : 0,
    ...options,
    ...(blind && { blind }),
    ...(watermark && { watermark }),
  };
}

/** The desktop runtime has no prompt of its own; callers wait for the dialog's answer. */
function replacePrompt(): void {
  // Taken before the replacement below, or `ask` would call itself. Bound, since the browser's
  // function needs `window` as its receiver.
  const own = window.prompt.bind(window);
  // Returns a promise even where the browser's own prompt answers, so callers have to await it in
  // both cases.
  const ask = async (message?: string, value?: string): Promise<string | null> => {
    try {
      return own(message, value);
    } catch {
      // A dialog that is dismissed gives null, as a cancelled browser prompt does.
      const answer = await promptDialog({ message, value });
      return answer.isEnter ? answer.value : null;
    }
  };
  Object.assign(window, { prompt: ask });
}

function create(): ZxFuns {
  const host = window.zxBridge;
  const isWindows = host?.isWindows ?? false;
  // Every host that isn't Windows counts as a Mac here.
  const isMac = host !== undefined && !isWindows;
  // Without a stored choice this one is on only under Windows, while `silent` starts on
  // everywhere.
  const closed = preference('notifyClosed', isWindows);
  const silent = preference('notifySilent', true);

  const funs = {
    isDesktop: host !== undefined,
    isWindows,
    isMac,
    picEvtKey: host?.picEvtKey ?? false,
    bridgeEvtKey: host?.bridgeEvtKey ?? false,
    msgBoxEvtKey: host?.msgBoxEvtKey ?? false,
    cpImgExtRegx: host ? COPYABLE : NOTHING,
    send: async (type, data) => (host ? host.send(type, plainData(data)) : NO_HOST),
    receive: (channel, listener) => host?.hostChannel.on(channel, listener),
    delReceive: (channel, listener) => host?.hostChannel.removeListener(channel, listener),
    // Each word is replaced once, in any case: on Windows `Control+Option+Q` becomes `Ctrl+Alt+Q`.
    hotKeyName2Win: (text) =>
      isWindows
        ? text
            .replace(/command/i, 'Win')
            .replace(/control/i, 'Ctrl')
            .replace(/option/i, 'Alt')
        : text,
    getNotifyClosed: closed.get,
    setNotifyClosed: closed.set,
    getNotifySilent: silent.get,
    setNotifySilent: silent.set,
    openZoom: (options = {}) => funs.send('openZoom', meetingOptions(options)),
  } as ZxFuns;

  // News without a message becomes an empty record, which `onDownload` takes for a cancelled
  // download.
  funs.receive('downloadFile', (_event, message) => onDownload(message ?? {}));
  funs.receive('checkUpdate', () => bus()?.emit('checkUpdate'));
  if (host) replacePrompt();
  return funs;
}

/** Modules may still call these, which the host no longer has: they answer null. */
const GONE = ['setMenuItems', 'closeMiniApp'];

/**
 * Leaving out `openZoom` matters because these functions are assigned over those of `create` and
 * would replace the one that adds the user's data.
 */
const requests = (funs: ZxFuns) =>
  Object.fromEntries(
    [...mainPageOperations, ...GONE]
      // `openZoom` has its own function, which also tells who the user is.
      .filter((name) => name !== 'openZoom')
      .map((name) => [name, (data?: unknown) => funs.send(name, data)]),
  );

/** The way to the host, the same object for all modules of the page. */
const zxFuns: ZxFuns = (() => {
  // An object that is already on `window` is kept, so the listeners are registered once and
  // references taken earlier stay valid.
  window._zx_funs ??= create();
  return Object.assign(window._zx_funs, requests(window._zx_funs));
})();

export default zxFuns;
