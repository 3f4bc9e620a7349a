import { Emitter } from './emitter';
import { codec } from './page-codec';
import type { WebContents } from './web-contents';

/** Who sent a message: the page, and the frame of it that the start script runs in. */
interface IpcEvent {
  sender: WebContents;
  senderFrame: { url: string; origin: string };
  processId: number;
  frameId: number;
  type: 'frame';
  reply(channel: string, ...values: unknown[]): void;
}

type Handler = (event: IpcEvent, ...values: unknown[]) => unknown;

/** The host's end of the message channel. */
class IpcMain extends Emitter {
  readonly #handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler): void {
    if (this.#handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.#handlers.set(channel, handler);
  }

  handleOnce(channel: string, handler: Handler): void {
    this.handle(channel, (event, ...values) => {
      this.removeHandler(channel);
      return handler(event, ...values);
    });
  }

  removeHandler(channel: string): void {
    this.#handlers.delete(channel);
  }

  receive(sender: WebContents, channel: string, values: string): void {
    this.emit(channel, eventOf(sender), ...(codec.decode(values) as unknown[]));
  }

  async invoke(sender: WebContents, channel: string, values: string): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    return handler(eventOf(sender), ...(codec.decode(values) as unknown[]));
  }

  /** The page stands still until a listener sets the event's return value. */
  receiveSync(sender: WebContents, channel: string, values: string): Promise<unknown> {
    return new Promise((answer) => {
      const event = eventOf(sender);
      Object.defineProperty(event, 'returnValue', { set: answer });
      const isHeard = this.emit(channel, event, ...(codec.decode(values) as unknown[]));
      if (!isHeard) answer(null);
    });
  }
}

function eventOf(sender: WebContents): IpcEvent {
  const url = sender.getURL();
  return {
    sender,
    senderFrame: { url, origin: URL.canParse(url) ? new URL(url).origin : 'null' },
    processId: sender.id,
    frameId: 1,
    type: 'frame',
    reply: (channel, ...values) => sender.send(channel, ...values),
  };
}

export const ipcMain = new IpcMain();
