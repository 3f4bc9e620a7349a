import { wait } from '../../shared/answers/wait';
import { isInView } from '../../shared/widgets/in-view';

/** Windows and tabs that apps open: one in so long, whichever app it is. */
const BETWEEN_MS = 2000;

let openedAt = Number.NEGATIVE_INFINITY;
/** One call waits for its time; more than that nobody can have asked for. */
let isWaiting = false;

/** Whether an app may open a window or a tab, which only one that the user looks at may. */
export async function mayOpenWindow(app?: Element): Promise<boolean> {
  const canOpen = () => app !== undefined && isInView(app);
  if (isWaiting || !canOpen()) return false;
  const left = openedAt + BETWEEN_MS - Date.now();
  if (left > 0) {
    isWaiting = true;
    await wait(left);
    isWaiting = false;
    if (!canOpen()) return false;
  }
  openedAt = Date.now();
  return true;
}
