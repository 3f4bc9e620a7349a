import { ipcRenderer, webUtils } from 'electron';
import { blockingEvtKey, bridgeEvtKey, type Envelope, hostReplyPrefix } from '../channel';

export type Listener = (...values: unknown[]) => void;

/** All that a page's own world gets of the message channel. */
export interface Link {
  /** Resolves with the one answer that comes back on the envelope's channel. */
  ask(envelope: Envelope): Promise<unknown>;
  /** Asks while the page stands still. */
  askNow(type: string, data?: unknown): unknown;
  /** Hears the values sent on a channel until the function returned is called. */
  listen(channel: string, listener: Listener): () => void;
  answer(callbackId: string, answer: unknown): void;
  /** Where a file that the user picked or dropped lies; empty when it lies nowhere. */
  pathOf(file: File): string;
}

export const link: Link = {
  ask: (envelope) =>
    new Promise((resolve) => {
      ipcRenderer.once(envelope.callbackId, (_event, answer: unknown) => resolve(answer));
      ipcRenderer.send(bridgeEvtKey, envelope);
    }),

  askNow: (type, data) => ipcRenderer.sendSync(blockingEvtKey, { type, data }),

  listen(channel, listener) {
    const hear = (_event: unknown, ...values: unknown[]) => listener(...values);
    ipcRenderer.on(channel, hear);
    return () => ipcRenderer.removeListener(channel, hear);
  },

  answer(callbackId, answer) {
    if (callbackId.startsWith(hostReplyPrefix)) ipcRenderer.send(callbackId, answer);
  },

  pathOf: (file) => webUtils.getPathForFile(file),
};
