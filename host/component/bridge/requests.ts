import { ipcMain } from 'electron';
import { bridgeEvtKey, type Envelope, type HostResult, hostReplyPrefix } from '../../channel';
import type { MainLogic } from '../../types';
import { isFields } from '../util/read';

const notReady: HostResult = { errCode: 500, errMsg: 'IM.webContent not ready' };

/** What the host asks of the main page. */
export function hostRequests(main: MainLogic) {
  let uniqueId = 0;

  function callbackId(): string {
    uniqueId += 1;
    return `${hostReplyPrefix}${uniqueId}_${Date.now()}`;
  }

  return {
    callbackId,

    /** Runs an action of the main page. Never rejects. */
    send(type: string, data?: unknown): Promise<HostResult> {
      const id = callbackId();
      const page = main.mainWindow?.webContents;
      if (!page || page.isDestroyed()) return Promise.resolve(notReady);
      return new Promise((resolve) => {
        ipcMain.once(id, (_event, answer: unknown) => {
          resolve(isFields(answer) ? (answer as unknown as HostResult) : { errCode: 0 });
        });
        page.send(bridgeEvtKey, { type, data, callbackId: id } satisfies Envelope);
      });
    },
  };
}
