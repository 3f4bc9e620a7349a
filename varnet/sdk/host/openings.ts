import { wait } from '../../shared/answers/wait';
import { isInView } from '../../shared/widgets/in-view';

const BETWEEN_MS = 2000;

const canOpen = (app?: Element): boolean => app !== undefined && isInView(app);

/** Lets apps open one thing in so long, and only an app that the user looks at. */
class Brake {
  #openedAt = Number.NEGATIVE_INFINITY;
  /** Whether a call already waits for its time. Further ones are refused. */
  #isWaiting = false;

  async mayOpen(app?: Element): Promise<boolean> {
    if (this.#isWaiting || !canOpen(app)) return false;
    const left = this.#openedAt + BETWEEN_MS - performance.now();
    if (left > 0) {
      this.#isWaiting = true;
      await wait(left);
      this.#isWaiting = false;
      if (!canOpen(app)) return false;
    }
    this.#openedAt = performance.now();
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
    if (opens === 'picture') return canOpen(app);
    if (opens === 'window') return windows.mayOpen(app);
    const brake = this.#views.get(key) ?? new Brake();
    this.#views.set(key, brake);
    return brake.mayOpen(app);
  }
}
