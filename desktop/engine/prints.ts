import { randomBytes } from 'node:crypto';
import { type Session, unlessGone } from './connection';
import type { WatchedFrame } from './frames';

/** Lets frames print for which others of their app answer, and remembers who has printed. */
export class Prints {
  /** Names what our watcher scripts tell one another. */
  readonly secret = randomBytes(16).toString('hex');
  readonly #worldName: string;
  /** By frame: where its watcher script runs. */
  readonly #watched = new Map<string, WatchedFrame>();
  /** By session: the script that tells its next pages that they have printed already. */
  readonly #notes = new Map<Session, Promise<string>>();

  constructor(worldName: string) {
    this.#worldName = worldName;
  }

  watch(frame: WatchedFrame): void {
    this.#watched.set(frame.id, frame);
  }

  knows(frameId: string): boolean {
    return this.#watched.has(frameId);
  }

  /** Whether the next page in the frames of a session may print as well. */
  note(session: Session, mayPrint: boolean): void {
    const script = this.#notes.get(session);
    if (mayPrint) {
      this.#notes.delete(session);
      script
        ?.then((identifier) =>
          session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier }),
        )
        .catch(unlessGone);
    } else if (!script) {
      const source = 'var hasPrinted = true';
      const added = session
        .send('Page.addScriptToEvaluateOnNewDocument', { source, worldName: this.#worldName })
        .then(({ identifier }) => identifier);
      added.catch(unlessGone);
      this.#notes.set(session, added);
    }
  }

  /** Prints a frame if one of those around it may, the nearest first: a click in any of them counts once. */
  async printFor(frame: WatchedFrame, around: string[]): Promise<void> {
    const question = `dispatchEvent(new Event('${this.secret}-may-print', { cancelable: true }))`;
    for (const id of around) {
      const answer = this.#watched.get(id);
      if (!answer || !(await this.#run(answer, question))) continue;
      await this.#run(frame, 'print()');
      return;
    }
  }

  async #run({ session, world }: WatchedFrame, expression: string): Promise<unknown> {
    const { result } = await session.send('Runtime.evaluate', { expression, contextId: world });
    return result.value;
  }
}
