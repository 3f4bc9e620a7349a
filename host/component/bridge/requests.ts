import { type IpcMainEvent, ipcMain } from 'electron';
import { bridgeEvtKey, type Envelope, type HostResult, hostReplyPrefix } from '../../channel';
import type { MainLogic } from '../../main-logic';
import type { Page } from '../../types';
import { fields, text } from '../util/read';
import { isOurAddress } from './trust';
import { windowOf } from './window-of';

const notReady: HostResult = { errCode: 500, errMsg: 'IM.webContent not ready' };

/** The page answers these without asking the user. If it stays silent, it isn't ready yet. */
const answeredAtOnce = new Set([
  'commonParams',
  'getWatermarkBase64Data',
  'getDarkWatermarkBase64Data',
  'navToChat',
  'navToContracts',
  'navToVantry',
  'openH5App',
]);
const ANSWER_LIMIT_MS = 10_000;

/**
 * A question to the user brings the main window to the front. A stranger's page may ask only while
 * its own window has the focus.
 */
const mayAsk = (main: MainLogic, page?: Page): boolean =>
  !page || isOurAddress(main, page.getURL()) || windowOf(page)?.isFocused() === true;

/** What the host asks of the main page. */
export function requestOperations(main: MainLogic) {
  let uniqueId = 0;

  function callbackId(): string {
    uniqueId += 1;
    return `${hostReplyPrefix}${uniqueId}_${Date.now()}`;
  }

  return {
    callbackId,

    /** Runs an action of the main page. Never rejects. */
    async send(type: string, data?: unknown): Promise<HostResult> {
      const id = callbackId();
      const page = main.mainWindow?.webContents;
      if (!main.bridge.getLoginState() || !page || page.isDestroyed()) return notReady;
      const limit = answeredAtOnce.has(type) ? ANSWER_LIMIT_MS : undefined;
      const answer = answerOn(id, page, limit);
      page.send(bridgeEvtKey, { type, data, callbackId: id } satisfies Envelope);
      return answer;
    },

    async imgOcrTxt(data?: unknown): Promise<HostResult> {
      return fields(data).url
        ? main.bridge.send('imgOcrTxt', data)
        : { errCode: '-1', errMsg: '缺少必要的图片URL参数，无法进行文本提取。' };
    },

    async forwardTextMsg(data?: unknown, page?: Page): Promise<HostResult> {
      if (!text(data)) return { errCode: '-1', errMsg: '缺少必要的消息参数，无法进行转发。' };
      if (!mayAsk(main, page)) return { errCode: -1, errMsg: 'cancel' };
      return main.bridge.send('forwardTextMsg', data);
    },
  };
}

/** Takes the answer from the page asked, whoever else may send on its channel. */
function answerOn(channel: string, page: Page, limit?: number): Promise<HostResult> {
  return new Promise((resolve) => {
    const settle = (answer: HostResult) => {
      clearTimeout(timer);
      ipcMain.removeListener(channel, hear);
      resolve(answer);
    };
    const hear = (event: IpcMainEvent, answer: unknown) => {
      if (event.sender === page) settle(readAnswer(answer));
    };
    const timer = limit === undefined ? undefined : setTimeout(() => settle(notReady), limit);
    ipcMain.on(channel, hear);
  });
}

/** Some actions answer nothing. */
function readAnswer(answer: unknown): HostResult {
  const { errCode, ...others } = fields(answer);
  return { ...others, errCode: typeof errCode === 'string' ? errCode : Number(errCode ?? 0) };
}
