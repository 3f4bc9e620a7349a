import type { Answer } from './wire/answer';
import type { Fields } from './wire/fields';
import type { FilePace } from './wire/stored';

/** A request as it came in: a command of the socket (named by its number) or a path of HTTP. */
export interface ReceivedRequest {
  via: 'socket' | 'http';
  name: string;
  data: Fields;
  at: number;
}

/** What a bad line swallows: a request on its way in, or its answer on the way out. */
export type Loss = 'request' | 'answer';

interface Rule {
  answer?: Answer;
  wait?: Promise<void>;
  lost?: Loss;
}

/** What a test has asked to happen out of the ordinary, and what the server was asked. */
export class Script {
  readonly requests: ReceivedRequest[] = [];
  readonly #rules = new Map<string, Rule[]>();
  readonly #delays = new Map<string, number>();
  readonly #paces: FilePace[] = [];
  readonly #waiting: { name: string; found: (request: ReceivedRequest) => void }[] = [];

  constructor(private readonly keepsRequests: boolean) {}

  note(request: ReceivedRequest): void {
    if (this.keepsRequests) this.requests.push(request);
    for (const [at, waiting] of [...this.#waiting.entries()].reverse()) {
      if (waiting.name !== request.name) continue;
      this.#waiting.splice(at, 1);
      waiting.found(request);
    }
  }

  received(name: string): ReceivedRequest[] {
    return this.requests.filter((request) => request.name === name);
  }

  next(name: string): Promise<ReceivedRequest> {
    return new Promise((found) => this.#waiting.push({ name, found }));
  }

  answerOnce(name: string, answer: Answer): void {
    this.#add(name, { answer });
  }

  hold(name: string, ms?: number): () => void {
    let release = () => {};
    const wait = new Promise<void>((done) => {
      release = done;
    });
    if (ms !== undefined) setTimeout(release, ms).unref();
    this.#add(name, { wait });
    return release;
  }

  pass(name: string, count: number): void {
    for (let at = 0; at < count; at += 1) this.#add(name, {});
  }

  slow(names: readonly string[], ms: number): void {
    for (const name of names) this.#delays.set(name, ms);
  }

  lose(name: string, lost: Loss): void {
    this.#add(name, { lost });
  }

  forget(): void {
    this.#rules.clear();
    this.#delays.clear();
  }

  paceFile(pace: FilePace): void {
    this.#paces.push(pace);
  }

  takePace(): FilePace | undefined {
    return this.#paces.shift();
  }

  /** The rule for a request that has just come in, used up by it. */
  take(name: string): Rule | undefined {
    const rule = this.#rules.get(name)?.shift();
    const ms = this.#delays.get(name);
    if (rule || ms === undefined) return rule;
    return { wait: new Promise((done) => setTimeout(done, ms)) };
  }

  #add(name: string, rule: Rule): void {
    const rules = this.#rules.get(name);
    if (rules) rules.push(rule);
    else this.#rules.set(name, [rule]);
  }
}
