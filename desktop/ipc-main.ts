import { Emitter } from './emitter';
import { codec } from './page-codec';
import type { WebContents } from './web-contents';

/** Who sent a message: the page, and the address that its main frame shows. */
interface IpcEvent {
  sender: WebContents;
  senderFrame: { url: string };
  returnValue?: unknown;
}

const eventOf = (sender: WebContents): IpcEvent => ({
  sender,
  senderFrame: { url: sender.getURL() },
});

/** The host's end of the message channel. */
class IpcMain extends Emitter {
  receive(sender: WebContents, channel: string, values: string): void {
    this.emit(channel, eventOf(sender), ...(codec.decode(values) as unknown[]));
  }

  /** The page stands still until a listener sets the event's return value. */
  receiveSync(sender: WebContents, channel: string, values: string): Promise<unknown> {
    return new Promise((answer) => {
      const event = Object.defineProperty(eventOf(sender), 'returnValue', { set: answer });
      try {
        const isHeard = this.emit(channel, event, ...(codec.decode(values) as unknown[]));
        if (!isHeard) answer(null);
      } catch (error) {
        console.error(`A listener of "${channel}" has failed:`, error);
        answer(null);
      }
    });
  }
}

export const ipcMain = new IpcMain();
