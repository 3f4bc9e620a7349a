import { wait } from '../../shared/answers/wait';
import { isInView } from '../../shared/widgets/in-view';

const BETWEEN_MS = 2000;
/** People look at one picture after the other: so many come without a pause. */
const PICTURES_AT_ONCE = 5;

const canOpen = (app?: Element): boolean => app !== undefined && isInView(app);

/** Lets apps open one thing in so long, some after a rest at once, and only an app that the user looks at. */
class Brake {
  /** When the time of all that has opened is over. */
  #busyUntil = Number.NEGATIVE_INFINITY;
  /** Whether a call already waits for its time. Further ones are refused. */
  #isWaiting = false;
  /** So long before that, the next may open. */
  readonly #ahead: number;

  constructor(atOnce = 1) {
    this.#ahead = (atOnce - 1) * BETWEEN_MS;
  }

  async mayOpen(app?: Element): Promise<boolean> {
    if (this.#isWaiting || !canOpen(app)) return false;
    const left = this.#busyUntil - this.#ahead - performance.now();
    if (left > 0) {
      this.#isWaiting = true;
      await wait(left);
      this.#isWaiting = false;
      if (!canOpen(app)) return false;
    }
    this.#busyUntil = Math.max(this.#busyUntil, performance.now()) + BETWEEN_MS;
    return true;
  }
}

/** All apps together open windows and tabs, since each of these can hold another app. */
const windows = new Brake();

/** What one app may open at the moment. */
export class Openings {
  /** By operation, so that an app can open a file and a chat at once. */
  readonly #views = new Map<string, Brake>();

  async may(key: string, opens: 'window' | 'view' | 'picture', app?: Element): Promise<boolean> {
    if (opens === 'window') return windows.mayOpen(app);
    const brake = this.#views.get(key) ?? new Brake(opens === 'picture' ? PICTURES_AT_ONCE : 1);
    this.#views.set(key, brake);
    return brake.mayOpen(app);
  }
}
