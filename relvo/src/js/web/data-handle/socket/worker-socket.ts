import type { EngineSocket } from 'engine.io-client/lib/transports/index.js';

/** An event or an answer, read already. */
export class ReadPacket {
  constructor(
    readonly type: number,
    readonly nsp: string,
    readonly id: number | undefined,
    readonly data: unknown[],
  ) {}
}

/** Some entries of a list in a long message: that of a field of one of its values. */
interface Entries {
  value: number;
  field: string;
  entries: string;
}

/** What is left of a long message without its lists, which came before. */
interface Rest {
  type: number;
  nsp: string;
  id?: number;
  rest: string;
}

type News = string | ArrayBuffer | { event: 'open' | 'close' | 'error' } | Entries | Rest;

/** The worker's whole program: its source text is all that reaches the worker. */
function runSocket(): void {
  /** So many characters the page reads in a few milliseconds. */
  const PART = 200_000;
  const MANY = 100;
  const tell = (news: News) => self.postMessage(news);

  /** Takes the long lists out of the values of a message, and tells them first. */
  function tellLists(values: unknown[], length: number): void {
    for (const [value, record] of values.entries()) {
      if (typeof record !== 'object' || record === null) continue;
      for (const [field, list] of Object.entries(record)) {
        if (!Array.isArray(list) || list.length < MANY) continue;
        const count = Math.ceil((list.length * PART) / length);
        for (let at = 0; at < list.length; at += count) {
          tell({ value, field, entries: JSON.stringify(list.slice(at, at + count)) });
        }
        Reflect.set(record, field, []);
      }
    }
  }

  function tellInParts(message: string): boolean {
    const [head, type, nsp = '/', id] = /^4([23])(?:(\/[^,]*),)?(\d*)(?=\[)/.exec(message) ?? [];
    if (head === undefined) return false;
    const values: unknown[] = JSON.parse(message.slice(head.length));
    tellLists(values, message.length);
    const rest = JSON.stringify(values);
    tell({ type: Number(type), nsp, id: id ? Number(id) : undefined, rest });
    return true;
  }

  function hear(message: string | ArrayBuffer): void {
    try {
      if (typeof message === 'string' && message.length > PART && tellInParts(message)) return;
    } catch {
      // What can't be read is up to the page, as it always was.
    }
    tell(message);
  }

  const socket = new WebSocket(self.name);
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => tell({ event: 'open' });
  socket.onerror = () => tell({ event: 'error' });
  socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => hear(data);
  socket.onclose = () => {
    tell({ event: 'close' });
    self.close();
  };
  self.onmessage = ({ data }: MessageEvent<string | ArrayBuffer | null>) => {
    if (data === null) socket.close();
    else socket.send(data);
  };
}

let program: string | undefined;

/**
 * A socket whose messages are received in a worker. An answer with thousands of people has megabytes: the page
 * stood still for a tenth of a second while the browser made text of it, and as long again while it was read.
 * Here the page reads it part by part, and has time for its user in between.
 */
export class WorkerSocket implements EngineSocket {
  binaryType = 'arraybuffer';
  onopen: EngineSocket['onopen'] = null;
  onclose: EngineSocket['onclose'] = null;
  onerror: EngineSocket['onerror'] = null;
  onmessage: EngineSocket['onmessage'] = null;
  readonly #worker: Worker;
  readonly #lists = new Map<string, { value: number; field: string; list: unknown[] }>();

  constructor(
    address: string,
    private readonly onPacket: (packet: ReadPacket) => void,
  ) {
    program ??= URL.createObjectURL(new Blob([`(${runSocket})()`], { type: 'text/javascript' }));
    this.#worker = new Worker(program, { name: address });
    this.#worker.onerror = (event) => {
      this.#worker.terminate();
      this.onerror?.(event);
    };
    this.#worker.onmessage = ({ data }: MessageEvent<News>) => this.#hear(data);
  }

  send(data: string | ArrayBuffer): void {
    this.#worker.postMessage(data);
  }

  close(): void {
    this.#worker.postMessage(null);
  }

  #hear(news: News): void {
    if (typeof news === 'string' || news instanceof ArrayBuffer) this.onmessage?.({ data: news });
    else if ('event' in news) this[`on${news.event}`]?.();
    else if ('entries' in news) this.#keep(news);
    else this.#finish(news);
  }

  #keep({ value, field, entries }: Entries): void {
    const place = `${value} ${field}`;
    const list = this.#lists.get(place)?.list ?? [];
    for (const entry of JSON.parse(entries)) list.push(entry);
    this.#lists.set(place, { value, field, list });
  }

  #finish({ type, nsp, id, rest }: Rest): void {
    const values: unknown[] = JSON.parse(rest);
    for (const { value, field, list } of this.#lists.values()) {
      Reflect.set(Object(values[value]), field, list);
    }
    this.#lists.clear();
    this.onPacket(new ReadPacket(type, nsp, id, values));
  }
}
