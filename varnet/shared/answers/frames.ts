import { runInAction } from 'mobx';

type Job = () => void;

/** The part of a frame that changes of the stores may take. The rest is for drawing. */
const BUDGET_MS = 8;
/** A hidden page draws no frames, and badge and notifications must still come. */
const HIDDEN_MS = 50;
/**
 * A visible page's frame may be late. Working before it would only delay it further, so the timer
 * waits long.
 */
const LATE_MS = 500;

/**
 * Does what arrives in a burst in one action for each frame, so that everything that is drawn from the
 * store is drawn once, and a long burst never holds up the page.
 */
class Frames {
  readonly #waiting: { job: Job; fillsFrame: boolean; done(): void }[] = [];
  #frame = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /**
   * Settles once the job has run. A job that changes much of the screen gets a frame to itself by
   * `fillsFrame`.
   */
  do(job: Job, { fillsFrame = false } = {}): Promise<void> {
    return new Promise((done) => {
      this.#waiting.push({ job, fillsFrame, done });
      this.#schedule();
    });
  }

  #schedule(): void {
    if (this.#timer !== undefined) return;
    this.#frame = requestAnimationFrame(this.#run);
    this.#timer = setTimeout(this.#run, document.hidden ? HIDDEN_MS : LATE_MS);
  }

  readonly #run = (): void => {
    cancelAnimationFrame(this.#frame);
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const end = performance.now() + BUDGET_MS;
    runInAction(() => {
      do {
        const next = this.#waiting.shift();
        if (!next) return;
        try {
          next.job();
        } catch (error) {
          console.error('What came from the server could not be applied', error);
        }
        next.done();
        if (next.fillsFrame || this.#waiting[0]?.fillsFrame) return;
      } while (performance.now() < end);
    });
    if (this.#waiting.length > 0) this.#schedule();
  };
}

export const frames = new Frames();
