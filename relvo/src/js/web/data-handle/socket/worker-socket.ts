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

/** What the page gives the worker. */
interface Orders {
  messages: readonly (string | ArrayBuffer)[];
  /** The page has handled a lot of messages, and can take another. */
  hasHeard?: boolean;
  closes?: boolean;
}

/** The most short messages that the page handles together. Between two lots, it can draw. */
const AT_ONCE = 32;

/** The worker's whole program: its source text is all that reaches the worker. */
function runSocket(atOnce: number): void {
  /** So many characters the page reads in a few milliseconds. */
  const PART = 200_000;
  const SHORT = 5000;
  /**
   * How many more lots the page can take: it handles one while another lies ready. With more, it
   * would draw a frame only after all of them.
   */
  let room = 2;
  const turns = new MessageChannel();
  const lots: News[][] = [];
  let untold: News[] = [];

  function tellNext(): void {
    while (room > 0) {
      const lot = lots.shift() ?? untold.splice(0);
      if (lot.length === 0) return;
      room -= 1;
      self.postMessage(lot);
    }
  }

  function finishLot(): void {
    lots.push(untold);
    untold = [];
    tellNext();
  }

  function tell(news: News): void {
    untold.push(news);
    finishLot();
  }

  /** Waits for what else is there already. Told one by one, many messages cost the page more than it does with them. */
  function tellSoon(message: string): void {
    if (untold.push(message) >= atOnce) finishLot();
    else if (untold.length === 1) turns.port2.postMessage(null);
  }
  turns.port1.onmessage = tellNext;

  /** The texts of a list in parts: a few entries can be as long as thousands of others. */
  function partsOf(list: unknown[]): string[] {
    const parts: string[] = [];
    let part: string[] = [];
    let length = 0;
    for (const entry of list) {
      const text = JSON.stringify(entry);
      if (length > 0 && length + text.length > PART) {
        parts.push(`[${part}]`);
        part = [];
        length = 0;
      }
      part.push(text);
      length += text.length;
    }
    return [...parts, `[${part}]`];
  }

  /** Takes the long lists out of the values of a message, and tells them first. */
  function tellLists(values: unknown[]): void {
    for (const [value, record] of values.entries()) {
      if (typeof record !== 'object' || record === null) continue;
      for (const [field, list] of Object.entries(record)) {
        const parts = Array.isArray(list) ? partsOf(list) : [];
        if (parts.length < 2) continue;
        for (const entries of parts) tell({ value, field, entries });
        Reflect.set(record, field, []);
      }
    }
  }

  function tellInParts(message: string): boolean {
    const [head, type, nsp = '/', id] = /^4([23])(?:(\/[^,]*),)?(\d*)(?=\[)/.exec(message) ?? [];
    if (head === undefined) return false;
    const values: unknown[] = JSON.parse(message.slice(head.length));
    tellLists(values);
    const rest = JSON.stringify(values);
    tell({ type: Number(type), nsp, id: id ? Number(id) : undefined, rest });
    return true;
  }

  function hear(message: string | ArrayBuffer): void {
    try {
      if (typeof message === 'string' && message.length > PART && tellInParts(message)) return;
    } catch {
      // If the message can't be read here, the page gets it whole, and deals with it.
    }
    if (typeof message === 'string' && message.length < SHORT) tellSoon(message);
    else tell(message);
  }

  const socket = new WebSocket(self.name);
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => tell({ event: 'open' });
  socket.onerror = () => tell({ event: 'error' });
  socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => hear(data);
  socket.onclose = () => {
    // All that is left is sent now, since the worker ends.
    room = Number.POSITIVE_INFINITY;
    tell({ event: 'close' });
    self.close();
  };
  self.onmessage = ({ data }: MessageEvent<Orders>) => {
    for (const message of data.messages) socket.send(message);
    if (data.closes) socket.close();
    if (!data.hasHeard) return;
    room += 1;
    tellNext();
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
  #unsent: (string | ArrayBuffer)[] = [];
  #isHearing = false;

  constructor(
    address: string,
    private readonly onPacket: (packet: ReadPacket) => void,
  ) {
    program ??= URL.createObjectURL(
      new Blob([`(${runSocket})(${AT_ONCE})`], { type: 'text/javascript' }),
    );
    this.#worker = new Worker(program, { name: address });
    this.#worker.onerror = (event) => {
      this.#worker.terminate();
      this.onerror?.(event);
    };
    // One listener for each message of a lot: the browser lets promises settle between them, and goes on when one
    // fails, as it does between the messages of any socket.
    for (let place = 0; place <= AT_ONCE; place += 1) {
      this.#worker.addEventListener('message', (event) => this.#hearOne(event, place));
    }
  }

  send(data: string | ArrayBuffer): void {
    this.#unsent.push(data);
    if (!this.#isHearing) this.#order();
  }

  close(): void {
    this.#order({ closes: true });
  }

  #order(order: Omit<Orders, 'messages'> = {}): void {
    const messages = this.#unsent;
    this.#unsent = [];
    this.#worker.postMessage({ ...order, messages } satisfies Orders);
  }

  /**
   * Handles one message of a lot. What the page sends in answer goes out together, after the last
   * one.
   */
  #hearOne(event: MessageEvent<News[]>, place: number): void {
    const news = event.data[place];
    this.#isHearing = news !== undefined;
    if (news === undefined) {
      event.stopImmediatePropagation();
      this.#order({ hasHeard: true });
    } else this.#hear(news);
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
