import { action } from 'mobx';
import settings from '../../../../settings.json';
import { addUrlQuery, getParam } from '../../../shared/address';
import { packConfig, vantryKey } from '../../../shared/app-config';
import { zelvoxRE, zxurlOpen } from '../../../shared/awake-links';
import { isResSuccess, requestTip } from '../../../shared/request-tip';
import { inDesktop } from '../../desktop';
import { io } from '../../io';
import { fillAddresses, firstAddress } from '../login-info/addresses';
import { UNLIMITED } from './built-in-navs';
import { awakeUrlOf, isAwakeApp, isMiniApp } from './cloud-item';
import { CloudNavActions } from './cloud-navs';
import type { NavItem } from './nav-item';

const HANDOVER_MS = 10_000;
const MINUTE = 60_000;
const MEETING_APP = 'dormix';

type Params = Record<string, unknown>;

interface Opening extends NavItem {
  /** Who asks. An app that restarts itself gets a new frame. */
  _sceneTag?: string;
}

function showError(errMsg: string): void {
  requestTip.show({ errMsg, errStatus: 'error' });
}

const misconfigured = (title: string, what: string): void =>
  showError(`应用“${title}”配置错误，${what}。`);

/** The frame in which the app still runs, and whether its sign-on has run out. */
function liveFrame(appId: string, minutes = 0): { frame?: HTMLElement; expired: boolean } {
  const frame = [...document.querySelectorAll<HTMLElement>('[data-h5app_ifr_id]')].find(
    (element) => element.dataset.h5app_ifr_id === appId,
  );
  if (!frame) return { expired: false };
  const age = Date.now() - (Number(frame.dataset.h5app_cts) || Date.now());
  return age >= minutes * MINUTE ? { expired: true } : { frame, expired: false };
}

function isMeetingHome({ info }: NavItem): boolean {
  const home = info?.home_url ?? '';
  const isMeetingSite = home.startsWith(settings.meetingSite) && home.includes('roomid=');
  return home.includes('/fed/web-meeting') || isMeetingSite;
}

/** Opens the organisation's apps, each in the way of its kind, signed on. */
export abstract class WebAppActions extends CloudNavActions {
  #meetingAuth: Promise<unknown> | undefined;

  getForwardNavsList = (): NavItem[] => {
    const items = [this.getVantryNav(), ...this.state.centerNavs].filter(
      (item) => item && (item.key === vantryKey ? item.show !== false : item.isVantryNsApp),
    );
    return this.state.navConfs.sortArr.flatMap(
      (key) => items.find((one) => one?.key === key) ?? [],
    );
  };

  getAppSsoUrl = (params: Params) => io.workbench.GoGetAppSsoUrl(params);

  getSsoParams = async (appid: string): Promise<Record<string, string | undefined>> => {
    const answer = await this.getAppSsoUrl({ appid, type: 1, head_action: '' });
    const { msgSignature, timeStamp, nonce, encrypt, secureDomain } = getParam(answer.url ?? '');
    const params = { msgSignature, timeStamp, nonce, encrypt, secureDomain };
    if (isResSuccess(answer)) return params;
    const errMsg = String(answer.err_msg || answer.res?.err_msg || '未知的服务端异常');
    return { ...params, errMsg };
  };

  /** One request at a time, whoever asks. */
  getZoomAuthByAppId = (appid: string): Promise<unknown> => {
    this.#meetingAuth ??= this.#requestMeetingAuth(appid).finally(() => {
      this.#meetingAuth = undefined;
    });
    return this.#meetingAuth;
  };

  async #requestMeetingAuth(appid: string): Promise<unknown> {
    const answer = await this.getAppSsoUrl({ appid });
    if (!answer.params) {
      return { ...answer, err_code: '-1', err_msg: `Zoom会议SSO失败：${answer.err_msg ?? ''}` };
    }
    const server = firstAddress(this.loginInfo.loginInfo.get('addrConf'), 'web_client');
    return io.fetch(`${server}/rtc/conference/auth/zx_auth`, {
      method: 'POST',
      isBodyJson: true,
      body: answer.params as Params,
    });
  }

  readonly openH5AppById = action(
    '通过 appId 打开 H5APP',
    (appId: string, params?: Params, sceneTag?: string): void => {
      if (!appId) {
        showError('打开H5APP失败，缺少必要参数 appId 。');
        return;
      }
      if (appId === MEETING_APP) {
        const { appId: _, ...rest } = params ?? {};
        const meeting = this.state.centerNavs.find(isMeetingHome);
        if (meeting)
          void this.openH5AppWebView({ ...meeting, transParams: rest, _sceneTag: sceneTag });
        else showError('打开视频会议失败，可能缺少相应权限。');
        return;
      }
      const item = this.getNavByKey(appId);
      if (item) void this.openH5AppWebView({ ...item, transParams: params, _sceneTag: sceneTag });
      else showError('打开H5APP失败，本端未找到目标应用。');
    },
  );

  readonly openH5AppWebView = action('设置webview', async (item: Opening): Promise<void> => {
    const { app_id: appId, title, info = {} } = item;
    if (!appId) return misconfigured(title, '缺少字段app_id');
    if (isMiniApp(info)) return this.#openMiniApp(appId, info.name);
    if (isAwakeApp(info)) {
      const link = awakeUrlOf(info);
      if (link) return zxurlOpen(link, appId);
      const field = packConfig.isWindows ? 'windows_awake' : 'awake_mac';
      return misconfigured(title, `缺少必要数据 ${field} `);
    }
    return this.#openWebApp(item, appId);
  });

  async #openMiniApp(appId: string, name?: string): Promise<void> {
    if (!packConfig.isDesktop) {
      window.open(`zelvox://umapp?appId=${encodeURIComponent(appId)}`);
      return;
    }
    const answer = await inDesktop((host) => host.openMiniApp({ appId, name }));
    const { errCode, errMsg = '' } = (answer ?? {}) as { errCode?: unknown; errMsg?: string };
    if (errCode !== 0) showError(`小程序打开失败。${errMsg}`);
  }

  async #openWebApp(item: Opening, appId: string): Promise<void> {
    const { transParams } = item;
    const isUnlimited = item.isVantryNsApp || (appId === vantryKey && !item.token_expire_minutes);
    const lifetime = isUnlimited ? UNLIMITED : item.token_expire_minutes;
    const live =
      item._sceneTag === 'byRestart' ? { expired: false } : liveFrame(appId, Number(lifetime) || 0);
    let url = item.url || live.frame?.getAttribute('src') || '';
    if (live.frame) {
      if (transParams) this.#handOver(appId, transParams);
    } else {
      if (!item.url) url = (await this.#signOn(item, appId)) ?? '';
      if (!url) return;
      if (zelvoxRE.test(url)) return zxurlOpen(url, appId);
      if (transParams) url = addUrlQuery(transParams, url);
      if (Number(item.open_type) === 1) {
        window.open(url);
        return;
      }
    }
    this.setCurrent(appId, {
      url,
      appid: appId,
      tabappid: transParams?.tabappid as string | undefined,
      token_expire_minutes: lifetime,
      h5Resso: live.expired,
    });
  }

  /** The app's own address with its sign-on, or nothing when the user has been told why not. */
  async #signOn({ title }: NavItem, appid: string): Promise<string | undefined> {
    const answer = await this.getAppSsoUrl({ appid });
    if (Number(answer.err_code) < 0) {
      console.warn(`Signing on to ${appid} failed`, answer.err_code);
      showError('网络异常，请稍后再试。');
      return undefined;
    }
    const url = String(answer.url ?? '');
    if (!url || url.startsWith('?') || url.startsWith('#')) {
      console.warn(`Signing on to ${appid} gave no address`, answer.err_code);
      misconfigured(title, '缺少要打开的目标Url');
      return undefined;
    }
    if (zelvoxRE.test(url)) return url;
    const known = getParam(url);
    const params = Object.entries((answer.params ?? {}) as Params).filter(
      ([name]) => !(name in known),
    );
    const signed = params.length > 0 ? addUrlQuery(Object.fromEntries(params), url) : url;
    return fillAddresses(signed, this.loginInfo.loginInfo.get('addrConf'));
  }

  /** The running app fetches its parameters itself; what it leaves is dropped. */
  readonly #handOver = action((appId: string, params: Params) => {
    this.state.h5appTransParams[appId] = params;
    const waiting = this.state.h5appTransParams[appId];
    setTimeout(() => {
      if (this.state.h5appTransParams[appId] === waiting) this.clearH5AppTransParam(appId);
    }, HANDOVER_MS);
  });

  readonly readH5AppTransParam = action(
    '读取暂存的H5APP透传参数',
    (appId: string): Params | undefined => this.state.h5appTransParams[appId],
  );

  readonly clearH5AppTransParam = action('清理暂存的H5APP透传参数', (appId: string) => {
    delete this.state.h5appTransParams[appId];
  });
}
