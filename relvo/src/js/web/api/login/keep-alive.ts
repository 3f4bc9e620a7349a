import type { InitSockets } from '../../../entry/init-sockets';

// The server drops a link that was silent for longer; two beats fit in between.
const KEEP_ALIVE_MS = 30_000;

/** Beats while the link is up, and again after each new logon on it. */
export class KeepAlive {
  #timer: ReturnType<typeof setInterval> | undefined;
  #disconnect = '';
  #reLogon = '';

  constructor(
    private readonly io: Pick<InitSockets, 'ToDisconnect' | 'ToReLogon'>,
    private readonly beat: () => unknown,
  ) {}

  start(): void {
    this.stop();
    this.#disconnect = this.io.ToDisconnect.once(() => clearInterval(this.#timer));
    this.#reLogon = this.io.ToReLogon.once(() => this.start());
    this.#timer = setInterval(this.beat, KEEP_ALIVE_MS);
    this.beat();
  }

  stop(): void {
    this.io.ToDisconnect.off(this.#disconnect);
    this.io.ToReLogon.off(this.#reLogon);
    clearInterval(this.#timer);
  }
}
