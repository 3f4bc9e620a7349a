import { action } from 'mobx';
import settings from '../../../../settings.json';
import { handsFree } from '../../../shared/answers/free-hands';
import { packConfig, vantryKey } from '../../../shared/app-config';
import { zelvoxRE, zxurlOpen } from '../../../shared/apps/awake-links';
import { getText } from '../../../shared/lang';
import { preprocessUrl } from '../../../shared/shared-utils';
import { addUrlQuery, getParam } from '../../../shared/values/address';
import { record } from '../../../shared/values/read';
import { requestTip } from '../../../shared/widgets/request-tip';
import { inDesktop } from '../../desktop';
import { event } from '../../event/bus';
import { UNLIMITED } from './built-in-navs';
import { awakeUrlOf, isAwakeApp, isMiniApp } from './cloud-item';
import type { HandedParams } from './handed-params';
import type { NavItem } from './nav-item';
import type { Navigation } from './navigation';
import type { SignOn } from './sign-on';
import type { MainInfoState } from './state';

const MINUTE = 60_000;
const MEETING_APP = 'dormix';

type Params = Record<string, unknown>;

interface Opening extends NavItem {
  /** Who opens the app. "byRestart", the app itself, gets a new frame. */
  _sceneTag?: string;
}

interface Neighbours {
  navs: Navigation;
  signOn: SignOn;
  handed: HandedParams;
}

function showError(errMsg: string): void {
  requestTip.show({ errMsg, errStatus: 'error' });
}

const misconfigured = (title: string, what: string): void =>
  showError(getText('webApps.faulty', '应用“$0”配置错误，$1。', [title, what]));

/** Some apps work with a program that macOS doesn't have by itself. */
const needsConnector = ({ title, info = {} }: NavItem): boolean =>
  packConfig.isMac && `${info.name}_${info.desc}_${title}`.includes('Lintra');

/** Whether the connector is there, which the user may have to install first. */
const connectorReady = (): Promise<boolean> =>
  new Promise((tell) => event.emit('needConnector', tell));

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
  const { meetingSite } = settings;
  const isMeetingSite = meetingSite !== '' && home.startsWith(meetingSite);
  return home.includes('/fed/web-meeting') || (isMeetingSite && home.includes('roomid='));
}

async function openMiniApp(appId: string, name?: string): Promise<void> {
  if (!packConfig.isDesktop) {
    window.open(`zelvox://umapp?appId=${encodeURIComponent(appId)}`);
    return;
  }
  const answer = await inDesktop((host) => host.openMiniApp({ appId, name }));
  const { errCode, errMsg = '' } = (answer ?? {}) as { errCode?: unknown; errMsg?: string };
  if (errCode !== 0) showError(`${getText('webApps.miniFailed', '小程序打开失败。')}${errMsg}`);
}

/** Parameters that sign the user on. Nobody who opens an app may set them. */
const SIGN_ON = ['msgSignature', 'timeStamp', 'nonce', 'encrypt', 'secureDomain'];

interface SignedAddress {
  url: string;
  /** The parameters that the server has set for the app. */
  params?: Params;
}

/**
 * Adds what the app is to open to its address. Anybody can have asked for that, so parameters of
 * the sign-on and those that the server has set are left out: the app would take forged ones.
 */
function opening({ url, params = {} }: SignedAddress, asked: Params): string {
  const own = Object.entries(asked).filter(
    ([name]) => !SIGN_ON.includes(name) && !Object.hasOwn(params, name),
  );
  return own.length > 0 ? addUrlQuery(Object.fromEntries(own), url) : url;
}

/** Opens the organisation's apps, each in the way of its kind, signed on. */
export function webApps(state: MainInfoState, { navs, signOn, handed }: Neighbours) {
  /** The app's own address with its sign-on, or nothing when the user has been told why not. */
  async function signedAddress(
    { title }: NavItem,
    appid: string,
  ): Promise<SignedAddress | undefined> {
    const isWanted = handsFree();
    const answer = await signOn.getAppSsoUrl({ appid });
    if (!isWanted()) return undefined;
    if (Number(answer.err_code) < 0) {
      console.warn(`Signing on to ${appid} failed`, answer.err_code);
      showError(getText('webApps.network', '网络异常，请稍后再试。'));
      return undefined;
    }
    const url = String(answer.url ?? '');
    if (!url || url.startsWith('?') || url.startsWith('#')) {
      console.warn(`Signing on to ${appid} gave no address`, answer.err_code);
      misconfigured(title, getText('webApps.noAddress', '缺少要打开的目标Url'));
      return undefined;
    }
    if (zelvoxRE.test(url)) return { url };
    const known = getParam(url);
    const params = record(answer.params);
    const missing = Object.entries(params).filter(([name]) => !(name in known));
    const signed = missing.length > 0 ? addUrlQuery(Object.fromEntries(missing), url) : url;
    return { url: preprocessUrl(signed), params };
  }

  async function openWebApp(item: Opening, appId: string): Promise<void> {
    const { transParams } = item;
    const isUnlimited = item.isVantryNsApp || (appId === vantryKey && !item.token_expire_minutes);
    const lifetime = isUnlimited ? UNLIMITED : item.token_expire_minutes;
    const live =
      item._sceneTag === 'byRestart' ? { expired: false } : liveFrame(appId, Number(lifetime) || 0);
    let url = item.url || live.frame?.getAttribute('src') || '';
    if (live.frame) {
      if (transParams) handed.handOver(appId, transParams);
    } else {
      const signed = item.url ? { url: item.url } : await signedAddress(item, appId);
      if (!signed) return;
      url = signed.url;
      if (zelvoxRE.test(url)) return zxurlOpen(url, appId);
      if (transParams) url = opening(signed, transParams);
      if (Number(item.open_type) === 1) {
        // Without `noopener`, the opened page could lead the client's own tab to another address,
        // such as a forged login page.
        window.open(url, '_blank', 'noopener');
        return;
      }
    }
    navs.setCurrent(appId, {
      url,
      appid: appId,
      tabappid: transParams?.tabappid as string | undefined,
      token_expire_minutes: lifetime,
      h5Resso: live.expired,
      isListed: true,
    });
  }

  const openH5AppWebView = action('设置webview', async (item: Opening): Promise<void> => {
    const { app_id: appId, title, info = {} } = item;
    if (!appId) return misconfigured(title, getText('webApps.noId', '缺少字段app_id'));
    const isWanted = handsFree();
    if (needsConnector(item) && !(await connectorReady())) return;
    if (!isWanted()) return;
    if (isMiniApp(info)) return openMiniApp(appId, info.name);
    if (isAwakeApp(info)) {
      const link = awakeUrlOf(info);
      if (link) return zxurlOpen(link, appId);
      const field = packConfig.isWindows ? 'windows_awake' : 'awake_mac';
      return misconfigured(title, getText('webApps.noAwake', '缺少必要数据 $0 ', [field]));
    }
    return openWebApp(item, appId);
  });

  return {
    openH5AppWebView,

    openH5AppById: action(
      '通过 appId 打开 H5APP',
      (appId: string, params?: Params, sceneTag?: string): void => {
        if (!appId) {
          showError(getText('webApps.noParameter', '打开H5APP失败，缺少必要参数 appId 。'));
          return;
        }
        if (appId === MEETING_APP) {
          const { appId: _, ...rest } = params ?? {};
          const meeting = state.centerNavs.find(isMeetingHome);
          if (meeting)
            void openH5AppWebView({ ...meeting, transParams: rest, _sceneTag: sceneTag });
          else showError(getText('webApps.noMeeting', '打开视频会议失败，可能缺少相应权限。'));
          return;
        }
        const item = navs.getNavByKey(appId);
        if (item) void openH5AppWebView({ ...item, transParams: params, _sceneTag: sceneTag });
        else showError(getText('webApps.unknown', '打开H5APP失败，本端未找到目标应用。'));
      },
    ),

    getForwardNavsList: (): NavItem[] => {
      const items = [navs.getVantryNav(), ...state.centerNavs].filter(
        (item) => item && (item.key === vantryKey ? item.show !== false : item.isVantryNsApp),
      );
      return state.navConfs.sortArr.flatMap((key) => items.find((one) => one?.key === key) ?? []);
    },
  };
}

export type WebApps = ReturnType<typeof webApps>;
