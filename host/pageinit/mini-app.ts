import { contextBridge, ipcRenderer } from 'electron';
import {
  asyncPrefix,
  type MiniAppBridge,
  requestChannel,
  shellNews,
  shellOrders,
} from '../component/miniapps/channels';
import { waitForTurn } from './turns';

const news = shellNews.map((name) => [
  name,
  (...values: unknown[]) => {
    waitForTurn();
    ipcRenderer.send(name, ...values);
  },
]);

/** The page gets no event of the channel's own: its sender could send anything. */
const orders = shellOrders.map((name) => [
  name,
  (listener: (event: unknown, ...values: unknown[]) => void) => {
    ipcRenderer.on(name, (_event, ...values: unknown[]) => listener({ type: name }, ...values));
  },
]);

/**
 * Whether the host answers this request later, so that the page needn't be blocked: an app may send
 * many at once.
 */
function isForLater(request: string): boolean {
  if (!request.startsWith(`${asyncPrefix}{`)) return false;
  try {
    JSON.parse(request.slice(asyncPrefix.length));
    return true;
  } catch {
    return false;
  }
}

function postMessages(request: string): string {
  waitForTurn();
  if (!isForLater(String(request))) return ipcRenderer.sendSync(requestChannel, request);
  ipcRenderer.send(requestChannel, request);
  return '{}';
}

const bridge: MiniAppBridge = {
  postMessages,
  // `news` and `orders` together have all other members of `MiniAppBridge`, which the compiler
  // can't see.
  ...Object.fromEntries([...news, ...orders]),
};

contextBridge.exposeInMainWorld('MiniAppBridge', bridge);
