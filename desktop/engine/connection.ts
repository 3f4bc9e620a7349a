import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
// The package hides these types from its door, though they describe the engine's own protocol.
import type { Protocol } from '../../node_modules/playwright-core/types/protocol';

export type { Protocol };

type Commands = Protocol.CommandParameters;
type Answers = Protocol.CommandReturnValues;

/** Speaks to one page, or to the browser itself. */
export interface Session {
  send<Name extends keyof Commands & keyof Answers>(
    name: Name,
    ...params: object extends Commands[Name] ? [Commands[Name]?] : [Commands[Name]]
  ): Promise<Answers[Name]>;
  on<Name extends keyof Protocol.Events>(
    name: Name,
    listener: (event: Protocol.Events[Name]) => void,
  ): void;
}

class PageSession implements Session {
  readonly events = new EventEmitter();
  readonly #ask: (name: string, params: unknown) => Promise<never>;

  constructor(ask: (name: string, params: unknown) => Promise<never>) {
    this.#ask = ask;
  }

  send: Session['send'] = (name, ...[params]) => this.#ask(name, params);

  on: Session['on'] = (name, listener) => {
    this.events.on(name, listener);
  };
}

interface Waiting {
  name: string;
  resolve: (answer: never) => void;
  reject: (error: Error) => void;
  sessionId?: string;
}

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
  sessionId?: string;
}

/** The page or the browser went away before it could answer. */
class GoneError extends Error {}

/** Warns of a failed request, unless it failed only because the page has gone. */
export function unlessGone(error: unknown): void {
  if (!(error instanceof GoneError)) console.warn(error instanceof Error ? error.message : error);
}

function describe(name: string, message: string): Error {
  const isGone =
    /with (?:given|specified) id|Not attached to an active page|navigated or closed|No dialog|window not found|Invalid InterceptionId/.test(
      message,
    );
  return isGone ? new GoneError(message) : new Error(`${name}: ${message}`);
}

/** The browser's end of its debugging pipe. When we let go of the pipe, by will or by a crash, it ends. */
export class Connection {
  readonly #output: Writable;
  readonly #sessions = new Map<string | undefined, PageSession>();
  readonly #waiting = new Map<number, Waiting>();
  #parts: Buffer[] = [];
  #lastId = 0;
  #isClosed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    input.on('data', (chunk: Buffer) => this.#read(chunk));
    input.on('close', () => this.#close());
    output.on('error', () => this.#close());
  }

  /** Without an id: the browser itself. */
  session(id?: string): Session {
    const known = this.#sessions.get(id);
    if (known) return known;
    const session = new PageSession((name, params) => this.#ask(name, params, id));
    this.#sessions.set(id, session);
    return session;
  }

  #ask(name: string, params: unknown, sessionId?: string): Promise<never> {
    return new Promise((resolve, reject) => {
      if (this.#isClosed) return reject(new GoneError('The browser has ended'));
      const id = ++this.#lastId;
      this.#waiting.set(id, { name, resolve, reject, sessionId });
      this.#output.write(`${JSON.stringify({ id, method: name, params, sessionId })}\0`);
    });
  }

  /** Messages end with a zero byte and come in pieces of any length. */
  #read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      const parts = [...this.#parts, chunk.subarray(start, end)];
      this.#parts = [];
      start = end + 1;
      try {
        this.#receive(JSON.parse(Buffer.concat(parts).toString('utf8')));
      } catch (error) {
        // A message too long for a text, or an error in a listener, must not keep the next ones from being read.
        queueMicrotask(() => {
          throw error;
        });
      }
    }
    if (start < chunk.length) this.#parts.push(chunk.subarray(start));
  }

  #receive({ id, method, params, result, error, sessionId }: Message): void {
    if (id === undefined) {
      if (method === 'Target.detachedFromTarget') this.#forget(params as { sessionId: string });
      this.#sessions.get(sessionId)?.events.emit(method ?? '', params);
      return;
    }
    const waiting = this.#waiting.get(id);
    if (!waiting) return;
    this.#waiting.delete(id);
    if (error) waiting.reject(describe(waiting.name, error.message));
    else waiting.resolve(result as never);
  }

  #forget({ sessionId }: { sessionId: string }): void {
    this.#sessions.delete(sessionId);
    this.#abandon((waiting) => waiting.sessionId === sessionId, 'The page has gone');
  }

  #close(): void {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.#abandon(() => true, 'The browser has ended');
  }

  #abandon(concerns: (waiting: Waiting) => boolean, reason: string): void {
    for (const [id, waiting] of this.#waiting) {
      if (!concerns(waiting)) continue;
      this.#waiting.delete(id);
      waiting.reject(new GoneError(reason));
    }
  }
}
