import { type IpcMainEvent, ipcMain } from 'electron';
import { blockingEvtKey, bridgeEvtKey, turnChannel } from '../../channel';
import { page as mainPage, picPreviewPage } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { Page } from '../../types';
import { isMiniAppPage } from '../miniapps/page-server';
import { fields, text } from '../util/read';
import {
  allowLists,
  blockingOperations,
  startScriptOperations,
  trustedOnly,
  type WindowKind,
} from './allow-lists';
import { isFile, isTrustedPage } from './trust';
import { windowOf } from './window-of';

/** How long the host serves others before it answers a page that asks for a pause. */
const REST_MS = 50;

/** Runs what pages request. Every request is answered, since pages wait without a limit. */
export function serveRequests(main: MainLogic): void {
  ipcMain.on(bridgeEvtKey, async ({ sender }: IpcMainEvent, envelope: unknown) => {
    const { type, data, callbackId } = fields(envelope);
    const answer = await run(main, allowedTo(main, sender), text(type), data, sender);
    if (!sender.isDestroyed()) sender.send(text(callbackId), answer);
  });

  ipcMain.on(blockingEvtKey, (event: IpcMainEvent, envelope: unknown) => {
    const { type, data } = fields(envelope);
    const isMain = kindOf(main, event.sender) === 'main';
    const allowed = isMain ? blockingOperations : [];
    event.returnValue = run(main, allowed, text(type), data, event.sender);
  });

  ipcMain.on(turnChannel, (event: IpcMainEvent) => {
    setTimeout(() => {
      event.returnValue = true;
    }, REST_MS);
  });
}

/** Runs an operation. If it is refused, unknown or fails, the answer is null. */
function run(
  main: MainLogic,
  allowed: readonly string[],
  name: string,
  data: unknown,
  page: Page,
): unknown {
  const operation: unknown = allowed.includes(name) ? Reflect.get(main.bridge, name) : undefined;
  if (typeof operation !== 'function') return null;
  const fail = (error: unknown) => {
    console.error(`The operation ${name} has failed:`, error);
    return null;
  };
  try {
    const result: unknown = operation(data, page);
    return result instanceof Promise ? result.catch(fail) : result;
  } catch (error) {
    return fail(error);
  }
}

function allowedTo(main: MainLogic, page: Page): readonly string[] {
  const kind = kindOf(main, page);
  if (!kind) return [];
  const allowed = [...allowLists[kind], ...startScriptOperations[kind]];
  return kind === 'browser' && !isTrustedPage(main, page)
    ? allowed.filter((name) => !trustedOnly.includes(name))
    : allowed;
}

/** The kind of the window that shows the page. Our own windows count only while they show our pages. */
function kindOf(main: MainLogic, page: Page): WindowKind | undefined {
  const win = windowOf(page);
  // A page that is embedded in another gets no operations.
  if (!win || win.webContents !== page) return undefined;
  if (win === main.mainWindow) return isFile(page, mainPage) ? 'main' : undefined;
  if (win === main.picPreviewWin) return isFile(page, picPreviewPage) ? 'viewer' : undefined;
  // Mini-apps reach the host by a channel of their own, with its own list of requests.
  return win._plInitialUrl === undefined || isMiniAppPage(page.getURL()) ? undefined : 'browser';
}
