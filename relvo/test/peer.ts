/*
 * Lets a test drive a client that runs in a child process. An order goes out with a number, and
 * its promise waits in a map until the report with that number comes back. Pushes carry no number:
 * they are kept in order of arrival until a test takes them by event name.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { RunningServer } from 'server';
import type { Rec, Result } from '../src/js/types';
import type { Order, Report } from './peer-process';

const PROGRAM = fileURLToPath(new URL('./peer-process.ts', import.meta.url));

/** One user's client in a process of its own, since the library keeps one session for each page. */
export class Peer {
  readonly #process: ChildProcess = fork(PROGRAM, { execArgv: ['--import', 'tsx'] });
  readonly #answers = new Map<number, (result: Result) => void>();
  readonly #heard: { event: string; push: Rec }[] = [];
  #listeners: (() => void)[] = [];
  #orders = 0;

  constructor() {
    this.#process.on('message', (report: Report) => {
      if ('event' in report) {
        this.#heard.push(report as { event: string; push: Rec });
        // `splice(0)` empties the list, so a waiter is woken once and has to register again if the
        // push was not the one it wants.
        for (const listener of this.#listeners.splice(0)) listener();
        return;
      }
      this.#answers.get(report.id)?.(report.result as Result);
      this.#answers.delete(report.id);
    });
  }

  /** Calls an operation by its path: `call('single.GoMsg', { … })`. */
  call(path: string, ...args: unknown[]): Promise<Result> {
    this.#orders += 1;
    const order: Order = { id: this.#orders, path, args };
    return new Promise((resolve) => {
      this.#answers.set(order.id, resolve);
      this.#process.send(order);
    });
  }

  /** The next push of an event that nobody has taken yet: `next('single.ToMsgNotice')`. */
  async next(event: string, fits: (push: Rec) => boolean = () => true): Promise<Rec> {
    for (;;) {
      // Pushes that came before this call are searched too, and those that don't fit stay for
      // others. With A, B, A kept, asking for B removes index 1 and leaves both As.
      const at = this.#heard.findIndex((heard) => heard.event === event && fits(heard.push));
      const [found] = at < 0 ? [] : this.#heard.splice(at, 1);
      if (found) return found.push;
      // Nothing is awaited between the search and this registration, so no push can arrive
      // unnoticed in between.
      await new Promise<void>((resolve) => this.#listeners.push(resolve));
    }
  }

  logIn({ address }: RunningServer, account: string): Promise<Result> {
    return this.call('logIn', address, account);
  }

  stop(): void {
    this.#process.kill();
  }
}
