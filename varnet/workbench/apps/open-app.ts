import { packConfig } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import { preprocessUrl } from '../../shared/shared-utils';
import { getParam } from '../../shared/values/address';
import { warn } from '../signed-address';
import type { WorkbenchApp } from '../store';
import type { AppToOpen } from '../tabs/tabs';

const WEB_APP = '2';
const OTHER = '3';
const ACCOUNT = '1';
const MINI_APP = '4';
/** The meeting has a page of its own in the shell. */
const MEETING = '视频会议';
const WEB_ADDRESS = /https?:\/\/[\w.]/i;

const isMiniApp = ({ type, extend_type }: WorkbenchApp): boolean =>
  type === OTHER && extend_type === MINI_APP;

/** Why an app can't run here, as its item says it; nothing for one that can. */
export function hindrance(app: WorkbenchApp): { className: string; text: string } | undefined {
  if (!app.home_url && app.type === WEB_APP) {
    return {
      className: 'disabled',
      text: getText('workbench.onlyPhone', '该应用只支持手机端'),
    };
  }
  if (!isMiniApp(app) || packConfig.isDesktop) return undefined;
  return {
    className: 'disabled-web',
    text: getText('workbench.notInBrowser', '该应用不支持Web端'),
  };
}

function openMeeting(appId: string, url: string): void {
  const open = mainAction()?.mainInfo.openH5AppById;
  if (open) open(appId, getParam(url));
  else warn(getText('workbench.noShell', '环境异常，无法打开H5APP。'));
}

/** Opens an app in the way of its kind, or says where it can be opened. */
export function openApp(app: WorkbenchApp, openInTab: (app: AppToOpen) => void): void {
  const { app_id, name, logo_url, type, extend_type } = app;
  const url = preprocessUrl(app.home_url);
  if (type === WEB_APP && url) {
    // Links of the client's own schemes are the host's to follow.
    if (!WEB_ADDRESS.test(url)) window.open(url, '_blank', 'noopener');
    else if (name === MEETING) openMeeting(app_id, url);
    else openInTab({ app_id, name, url, logo_url });
  } else if (type === OTHER && extend_type === ACCOUNT && url) {
    openInTab({ app_id, name, url, logo_url, cannotOpenInBroswer: true });
  } else if (isMiniApp(app)) {
    const id = encodeURIComponent(app_id);
    if (packConfig.isDesktop) window.open(`zelvox://umapp?app_id=${id}&version_type=release`);
    else warn(getText('workbench.notOnWeb', 'Web端暂未支持该功能，请在客户端查看。'));
  } else warn(getText('workbench.notOnDesktop', '该应用尚未支持电脑端，请使用手机Pellin打开。'));
}
