import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { app } from 'electron';
import { fill } from '../../../words/fill';
import type { HostResult } from '../../channel';
import { productName } from '../../config';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import { isPlainName, MiniApp } from '../miniapps';
import { fields, idText, isFields, text } from '../util/read';
import { tell } from '../util/show-dialog';
import { operations, type Sent } from './operations';

const failure = (errMsg: string): HostResult => ({ errCode: '-1', errMsg });

interface MiniAppRequest {
  appId?: string;
  app_id?: string;
  /** The page inside the mini-app that is shown first. */
  path?: string;
  url?: string;
  version_type?: string;
  name?: string;
}

/**
 * Any program, and any page in the user's browser, can send links. At most one of them opens a
 * window in this time.
 */
const BETWEEN_LINKS_MS = 1000;

export function miniAppOperations(main: MainLogic) {
  let openedAt = Number.NEGATIVE_INFINITY;
  let isWaiting = false;

  /** One link may wait for its turn. Others are dropped: the user can't have clicked that many. */
  async function mayOpenByLink(): Promise<boolean> {
    if (isWaiting) return false;
    isWaiting = true;
    await wait(Math.max(0, openedAt + BETWEEN_LINKS_MS - performance.now()));
    isWaiting = false;
    openedAt = performance.now();
    return true;
  }

  return operations({
    /** The host's folder on disk, below which mini-apps keep their packages too. */
    getCachePath: (): string => join(app.getPath('appData'), productName.toLowerCase()),

    async openMiniApp(data: Sent<MiniAppRequest>): Promise<HostResult> {
      const { appId, app_id, path, url, version_type } = fields(data);
      const id = text(appId) || text(app_id);
      const version = text(version_type) || 'release';
      if (!isPlainName(id) || !isPlainName(version)) return failure(words().miniApp.badStart);
      if (!main.appSdk) return failure(words().miniApp.notReady);
      const { errCode, errMsg = '', data: params } = await main.appSdk.commonParams();
      if (errCode !== 0 || !isFields(params)) {
        return failure(fill(words().miniApp.noAccount, [errMsg]));
      }
      new MiniApp(main.appSdk, {
        uid: idText(params.uid),
        cid: idText(params.cid),
        access_token: text(params.accessToken),
        dev_type: idText(params.devType),
        client_ver: text(params.clientVer),
        web_client: text(params.hostDomain),
        web_open: text(params.openDomain),
        clientUmid: text(params.clientUmid),
        app_id: id,
        version_type: version,
        url: text(path) || text(url),
        cachePath: main.bridge.getCachePath(),
      });
      return { errCode: 0, errMsg: '操作成功！' };
    },

    /** Opens a mini-app for a link, and tells the user if that fails. */
    async openMiniAppFull(data): Promise<void> {
      if (!(await mayOpenByLink())) return;
      const { errCode, errMsg } = await main.bridge.openMiniApp(fields(data));
      if (errCode === 0) return;
      const { miniApp, host } = words();
      await tell(fill(miniApp.notOpened, [errMsg || host.dialog.unknown]));
    },
  });
}
