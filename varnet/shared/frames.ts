import { runInAction } from 'mobx';

type Job = () => void;

/** What a frame has for the stores; the rest of it draws the screen. */
const BUDGET_MS = 8;
/** A hidden page draws no frames, and badge and notifications must still come. */
const WITHOUT_FRAME_MS = 50;

/**
 * Does what arrives in a burst in one action for each frame, so that everything that is drawn from the
 * store is drawn once, and a long burst never holds up the page.
 */
class Frames {
  readonly #waiting: { job: Job; done(): void }[] = [];
  #frame = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** Settles once the job has run. */
  do(job: Job): Promise<void> {
    return new Promise((done) => {
      this.#waiting.push({ job, done });
      this.#schedule();
    });
  }

  #schedule(): void {
    if (this.#timer !== undefined) return;
    this.#frame = requestAnimationFrame(this.#run);
    this.#timer = setTimeout(this.#run, WITHOUT_FRAME_MS);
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
      } while (performance.now() < end);
    });
    if (this.#waiting.length > 0) this.#schedule();
  };
}

export const frames = new Frames();
