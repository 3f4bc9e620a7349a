import { Emitter } from './emitter';

/** The web profile that all windows share. */
class Session extends Emitter {
  readonly webRequest = {
    onBeforeSendHeaders(_listener: unknown): void {},
    onHeadersReceived(_listener: unknown): void {},
  };

  async getCacheSize(): Promise<number> {
    return 0;
  }

  async clearCache(): Promise<void> {}
}

export const session = { defaultSession: new Session() };
