import { Emitter } from './emitter';
import type { RoomMember, Signaling, SignalingSocket } from './types';

/** So long a broken line is tried again. The server then has given the place away too. */
const PATIENCE_MS = 90_000;
const AGAIN_MS = 1000;

/** What clients tell each other through the server. */
export type Message =
  | { type: 'joined'; userId: string }
  | { type: 'left' }
  | { type: 'message'; text: string }
  | { type: 'streams'; streams: Announced[] }
  | { type: 'signal'; description?: RTCSessionDescriptionInit; candidate?: RTCIceCandidateInit };

/** A published stream. `media` is the id that its tracks arrive with. */
export interface Announced {
  id: string;
  media: string;
  source: { audio?: string; video?: string };
}

interface News {
  at: number;
  from: string;
  data: Message;
}

interface Place {
  key: string;
  self: RoomMember;
  members: RoomMember[];
}

class Socket extends Emitter<{ connect_error: unknown }> implements SignalingSocket {
  isOpen = true;
  on(name: 'connect_error', listener: (error: unknown) => void): void {
    this.addEventListener(name, listener);
  }
  disconnect(): void {
    this.isOpen = false;
  }
}

const sleep = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

export class SioSignaling implements Signaling {
  _socket: Socket | null = null;
  #host = '';
  #key = '';
  /** One after the other, so that a candidate never overtakes its description. */
  #sending: Promise<unknown> = Promise.resolve();
  readonly #leaveWithPage = (): void => void this.leave().catch(() => {});

  async enter(token: string, onNews: (from: string, message: Message) => void): Promise<Place> {
    const { host, ticket } = JSON.parse(atob(token)) as { host: string; ticket: string };
    this.#host = host;
    this._socket = new Socket();
    const place = (await this.#ask('join', { ticket })) as unknown as Place;
    this.#key = place.key;
    void this.#listen(this._socket, onNews);
    // Else the others would look at a frozen picture until the server misses this client.
    addEventListener('pagehide', this.#leaveWithPage);
    return place;
  }

  send(data: Message, to?: string): Promise<unknown> {
    const socket = this._socket;
    const sent = this.#sending.then(() =>
      this.#persist(socket, () => this.#ask('send', { to, data })),
    );
    this.#sending = sent.catch(() => {});
    return sent;
  }

  async leave(): Promise<void> {
    if (!this._socket?.isOpen) return;
    this._socket.disconnect();
    removeEventListener('pagehide', this.#leaveWithPage);
    await this.#ask('leave', {});
  }

  async #listen(socket: Socket, onNews: (from: string, message: Message) => void): Promise<void> {
    let after = 0;
    try {
      while (socket.isOpen) {
        const { news } = await this.#persist(socket, () => this.#ask('news', { after }));
        for (const { at, from, data } of (news ?? []) as News[]) {
          if (!socket.isOpen) return;
          after = at;
          onNews(from, data);
        }
      }
    } catch (error) {
      if (socket.isOpen) socket.emit('connect_error', error);
    }
  }

  /** Tries again while the line is broken; what the server refuses stays refused. */
  async #persist<Answer>(socket: Socket | null, ask: () => Promise<Answer>): Promise<Answer> {
    const end = Date.now() + PATIENCE_MS;
    for (;;) {
      try {
        return await ask();
      } catch (error) {
        if (!(error instanceof TypeError) || !socket?.isOpen || Date.now() > end) throw error;
        await sleep(AGAIN_MS);
      }
    }
  }

  async #ask(what: string, fields: object): Promise<Record<string, unknown>> {
    const response = await fetch(`${this.#host}/rtc/media/${what}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ key: this.#key, ...fields }),
      keepalive: what === 'leave',
    });
    const { err_code, err_msg, datas } = (await response.json()) as Record<string, unknown>;
    if (err_code !== '0') throw new Error(String(err_msg));
    return (datas ?? {}) as Record<string, unknown>;
  }
}
