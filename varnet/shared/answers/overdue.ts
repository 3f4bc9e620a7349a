/**
 * What the server should have told and hasn't: it was silent, broke down or made no sense. All of it stands in one
 * row for the whole page, so that a server that has just come back isn't asked for everything by everybody at once.
 *
 *   const answer = await overdue.ask('emojis', readEmojis); // asks at once, and on until the server has answered
 *   overdue.add('pictures', askForMissing); // it has failed; `ask` answers whether the server has answered now
 *   overdue.first('pictures');              // somebody looks at it: it is the next one, but no earlier
 *   overdue.drop('pictures');               // it has come another way, or nobody needs it any more
 *
 * One thing is asked for at a time, after a pause. While nothing comes, the pauses grow; after an answer, the rest
 * follows. A refusal is an answer, too. What one request asks for (the names of many people) stands there as one thing.
 */
import { loginText } from '../page';
import { isLost, isResSuccess } from './answer';
import { wait } from './wait';

interface Thing {
  readonly key: string;
  readonly ask: () => Promise<boolean>;
}

declare global {
  var __zxOverdue__: Overdue | undefined;
}

/** A request without an end holds up the others only this long. */
const PATIENCE_MS = 60_000;

class Overdue {
  /** Milliseconds. Pauses last up to twice as long as they must, at random, so that not all clients ask at once. */
  readonly pauses = { first: 5000, longest: 300_000 };
  #row: Thing[] = [];
  /** A refusal may be another one after the next logon. */
  readonly #refused = new Map<string, Thing['ask']>();
  #user = '';
  #failures = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #wakesAt = Number.POSITIVE_INFINITY;
  #running: Thing | undefined;

  /** What the answer brings is up to `ask`, which runs again and again. Answers what the server said first. */
  async ask<Answer>(key: string, ask: () => Promise<Answer>): Promise<Answer> {
    const user = loginText('uid');
    const answer = await ask();
    if (user !== loginText('uid')) return answer;
    if (this.#user !== user) this.clear();
    const again = async (): Promise<boolean> => !isLost(await this.ask(key, ask));
    this.#refused.delete(key);
    if (isLost(answer)) this.add(key, again);
    else this.drop(key);
    if (!isLost(answer) && !isResSuccess(answer)) this.#refused.set(key, again);
    return answer;
  }

  add(key: string, ask: Thing['ask']): void {
    if (this.#user !== loginText('uid')) this.clear();
    const at = this.#row.findIndex((one) => one.key === key);
    if (at >= 0) {
      this.#row[at] = { key, ask };
      return;
    }
    // It needn't wait for what has failed for hours.
    this.#row.unshift({ key, ask });
    this.#wakeIn(this.pauses.first);
  }

  first(key: string): void {
    this.#row.sort((one, other) => Number(other.key === key) - Number(one.key === key));
  }

  drop(key: string): void {
    this.#row = this.#row.filter((one) => one.key !== key);
  }

  /** After a break the pauses are short again. */
  onReconnect(): void {
    this.#failures = 0;
    for (const [key, ask] of this.#refused) this.add(key, ask);
    this.#refused.clear();
    this.#wakeIn(this.pauses.first);
  }

  /** The user has logged out. */
  clear(): void {
    clearTimeout(this.#timer);
    this.#wakesAt = Number.POSITIVE_INFINITY;
    this.#running = undefined;
    this.#row = [];
    this.#refused.clear();
    this.#failures = 0;
    this.#user = loginText('uid');
  }

  #wakeIn(pause: number): void {
    const now = Date.now();
    const at = now + pause * (1 + Math.random());
    if (this.#running || this.#row.length === 0 || at >= this.#wakesAt) return;
    clearTimeout(this.#timer);
    this.#wakesAt = at;
    this.#timer = setTimeout(() => void this.#work(), at - now);
  }

  async #work(): Promise<void> {
    this.#wakesAt = Number.POSITIVE_INFINITY;
    let goesOn = true;
    while (goesOn && this.#row[0]) {
      if (this.#user !== loginText('uid')) return this.clear();
      const thing = this.#row[0];
      this.#running = thing;
      const answer = thing.ask().catch((): false => false);
      const hasAnswered = await Promise.race([answer, wait(PATIENCE_MS)]);
      if (this.#running !== thing) return;
      // What has failed again goes to the end, and so does what was added again meanwhile.
      const left = this.#row.filter(
        (one) => one.key === thing.key && !(hasAnswered && one === thing),
      );
      this.drop(thing.key);
      this.#row.push(...left);
      this.#failures = hasAnswered ? 0 : this.#failures + 1;
      goesOn = hasAnswered === true && left.length === 0;
    }
    this.#running = undefined;
    this.#wakeIn(Math.min(this.pauses.first * 2 ** this.#failures, this.pauses.longest / 2));
  }
}

/** The modules of the page have a copy of this file each, and the first that loads makes the row. */
globalThis.__zxOverdue__ ??= new Overdue();
export const overdue = globalThis.__zxOverdue__;
