import { contextBridge, ipcRenderer } from 'electron';
import {
  type MiniAppBridge,
  requestChannel,
  shellNews,
  shellOrders,
} from '../component/miniapps/channels';

const news = shellNews.map((name) => [
  name,
  (...values: unknown[]) => ipcRenderer.send(name, ...values),
]);

/** The page gets no event of the channel's own: its sender could send anything. */
const orders = shellOrders.map((name) => [
  name,
  (listener: (event: unknown, ...values: unknown[]) => void) => {
    ipcRenderer.on(name, (_event, ...values: unknown[]) => listener({ type: name }, ...values));
  },
]);

const bridge: MiniAppBridge = {
  postMessages: (request: string) => ipcRenderer.sendSync(requestChannel, request),
  // Both lists hold all names of their kind.
  ...Object.fromEntries([...news, ...orders]),
};

contextBridge.exposeInMainWorld('MiniAppBridge', bridge);
