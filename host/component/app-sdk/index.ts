/*
 * Offers the logged-in client's abilities as methods that answer with a `HostResult`. Requests by
 * name enter through `call`, which checks the name and then the login; host code can also use the
 * methods directly and then meets neither check. Most methods end in `sendMsg2Web`, which passes
 * an operation and its data to the bridge, while a few run an operation of the bridge itself
 * through `_callBridge`. Pickers are first completed by `pickers` and then leave as `chooseAny`.
 * Missing parameters are answered with an error code before anything is sent.
 */
import { EventEmitter } from 'node:events';
import type { HostResult } from '../../channel';
import { clientVersion } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { HostWindow } from '../../types';
import type { Bridge } from '../bridge';
import { fields, isFields, list } from '../util/read';
import { createBrowserWindow, type FactoryOptions } from '../window';
import { pickers } from './pickers';

interface AppSdkEvents {
  userLogined: [];
  userLogout: [];
  sesListReady: [];
  appQuit: [];
}

/** What `call` accepts by name; the rest of the object is the host's own. */
const publicActions = [
  'getLoginState',
  'getSesListState',
  'imgOcrTxt',
  'forwardTextMsg',
  'openH5App',
  'openDormix',
  'navToChat',
  'navToContracts',
  'navToVantry',
  'chooseWinZoomAct',
  'createConference',
  'commonParams',
  'getDarkWatermarkBase64Data',
  'getWatermarkBase64Data',
  'previewImage',
  'shareApp',
  'toConversation',
  'getDepartmentInfo',
  'chooseAny',
  'choose',
  'complexPicker',
  'customChoose',
  'multipleChoose',
  'pickConversation',
];

type Answer = Promise<HostResult>;

/**
 * This and `missing` are single objects handed to many callers, so nobody may change an answer in
 * place.
 */
const bridgeNotReady: HostResult = { errCode: 500, errMsg: 'IM.Bridge not ready' };
const missing: HostResult = { errCode: 504, errMsg: 'Missing required parameters' };

/** The host API: how code of the host that isn't the main page uses the logged-in client. */
export class AppSdk extends EventEmitter<AppSdkEvents> {
  readonly #main: MainLogic;

  constructor(main: MainLogic) {
    super();
    // Any number of links may wait here for a login.
    this.setMaxListeners(0);
    this.#main = main;
  }

  /**
   * Finds a public action by name and runs it. The error codes have an order: 404 for an unknown
   * name, even when logged out, then 110 without a login.
   */
  async call(action: string, args?: unknown): Answer {
    // The list is asked before the property is read. Otherwise inherited names such as
    // `constructor` or `emit` would be found and run.
    const run: unknown = publicActions.includes(action) ? Reflect.get(this, action) : undefined;
    if (typeof run !== 'function') return { errCode: 404, errMsg: `"${action}" is not defined` };
    if (!this.#main.bridge.getLoginState()) return { errCode: 110, errMsg: 'User not logged in' };
    // The method was read off the object, so it needs `this` handed back. Being in an async
    // function also turns the plain result of `getLoginState` into a promise.
    return run.call(this, args);
  }

  /** Runs an operation of the host's command object. */
  async _callBridge(operation: string, args?: unknown): Answer {
    const bridge: Bridge | undefined = this.#main.bridge;
    if (!bridge) return { errCode: 500, errMsg: 'Host.bridge not ready' };
    // Here a name isn't held against a list, unlike in `call`. `publicActions` leaves
    // `_callBridge` out, so it can't be reached by name.
    const run: unknown = Reflect.get(bridge, operation);
    if (typeof run !== 'function') {
      return { errCode: 500, errMsg: `Host.bridge["${operation}"] is undefined` };
    }
    return run.call(bridge, args);
  }

  /** Makes a window of the client, with its menus and with its ways for links and downloads. */
  openWindow(options: Omit<FactoryOptions, 'main'>): HostWindow {
    // `main` comes last, so the options can't replace it.
    return createBrowserWindow({ ...options, main: this.#main });
  }

  sendMsg2Web(type: string, data?: unknown): Answer {
    return this.#main.bridge.send(type, data);
  }

  /**
   * Called directly it can report `isLogin: false`. Through `call` a logged-out user gets 110
   * before this runs.
   */
  getLoginState(): HostResult {
    const bridge: Bridge | undefined = this.#main.bridge;
    if (!bridge) return bridgeNotReady;
    return { errCode: 0, errMsg: 'ok', data: { isLogin: bridge.getLoginState() } };
  }

  getSesListState(): HostResult {
    const bridge: Bridge | undefined = this.#main.bridge;
    if (!bridge) return bridgeNotReady;
    return { errCode: 0, errMsg: 'ok', data: { isReady: bridge.getSesListState() } };
  }

  imgOcrTxt(data?: unknown): Answer {
    return this._callBridge('imgOcrTxt', data);
  }

  forwardTextMsg(text?: unknown): Answer {
    return this._callBridge('forwardTextMsg', text);
  }

  openH5App(params?: unknown): Answer {
    return this.sendMsg2Web('openH5App', params);
  }

  openDormix(params?: unknown): Answer {
    const { appId, ...others } = fields(params);
    // `||` lets an empty `appId` fall back too. `{ roomid: '1' }` leaves as `{ roomid: '1', appId:
    // 'dormix' }`, and a given `appId` stays.
    return this.openH5App({ ...others, appId: appId || 'dormix' });
  }

  navToChat(params?: unknown): Answer {
    return this.sendMsg2Web('navToChat', params);
  }

  navToContracts(params?: unknown): Answer {
    return this.sendMsg2Web('navToContracts', params);
  }

  navToVantry(params?: unknown): Answer {
    return this.sendMsg2Web('navToVantry', params);
  }

  chooseWinZoomAct(): Answer {
    return this.sendMsg2Web('chooseWinZoomAct');
  }

  createConference(params?: unknown): Answer {
    return this.sendMsg2Web('createConference', params);
  }

  /** The user's ids, token and server addresses; the watermark images when asked for. */
  async commonParams(wanted?: unknown): Answer {
    const answer = await this.sendMsg2Web('commonParams', wanted);
    // Without a data object, as after a failure, the answer passes unchanged. Otherwise it is
    // copied, and the client's version replaces a `clientVer` that the answer may hold.
    return isFields(answer.data)
      ? { ...answer, data: { ...answer.data, clientVer: clientVersion } }
      : answer;
  }

  getDarkWatermarkBase64Data(): Answer {
    return this.sendMsg2Web('getDarkWatermarkBase64Data');
  }

  getWatermarkBase64Data(): Answer {
    return this.sendMsg2Web('getWatermarkBase64Data');
  }

  async previewImage(params?: unknown): Answer {
    const { images, current } = fields(params);
    // A value that isn't a list, such as the text "a", counts as no images. Only `images` and
    // `current` are passed on; other fields are dropped.
    if (!list(images).length) return missing;
    return this.sendMsg2Web('previewImage', { images, current });
  }

  async shareApp(card?: unknown): Answer {
    const { name, appId, logo_media_id } = fields(card);
    // All three fields must be filled, but the whole card is sent, with whatever else it holds.
    if (!name || !appId || !logo_media_id) return missing;
    return this.sendMsg2Web('shareApp', card);
  }

  async toConversation(params?: unknown): Answer {
    const { chatId, account, type } = fields(params);
    // Either `chatId` or `account` will do, but `type` is always needed. The test is for a filled
    // value, so a `type` of 0 counts as missing.
    if (!(chatId || account) || !type) return missing;
    return this.sendMsg2Web('toConversation', params);
  }

  async getDepartmentInfo(params?: unknown): Answer {
    const { departmentIds } = fields(params);
    if (!list(departmentIds).length) return missing;
    return this.sendMsg2Web('getDepartmentInfo', { departmentIds });
  }

  chooseAny(options?: unknown): Answer {
    return this.sendMsg2Web('chooseAny', options);
  }

  choose(options?: unknown): Answer {
    return this.chooseAny(pickers.choose(fields(options)));
  }

  complexPicker(options?: unknown): Answer {
    return this.chooseAny(pickers.complexPicker(fields(options)));
  }

  customChoose(options?: unknown): Answer {
    // Two layers: the result of `customChoose` enters `multipleChoose` as the caller's options, so
    // its title and `multiple: false` outweigh the defaults there. The check for users is made
    // there too.
    return this.multipleChoose(pickers.customChoose(fields(options)));
  }

  async multipleChoose(options?: unknown): Answer {
    const whole = pickers.multipleChoose(fields(options));
    // Checked after merging: the default is an empty `users`, so leaving it out and giving an
    // empty list both end in `missing`.
    return list(whole.users).length ? this.chooseAny(whole) : missing;
  }

  pickConversation(options?: unknown): Answer {
    return this.chooseAny(pickers.pickConversation(fields(options)));
  }
}
