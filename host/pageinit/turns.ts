import { ipcRenderer } from 'electron';
import { turnChannel } from '../channel';
import type { Link } from './link';

const MESSAGES_OF_TURN = 200;
/** The same time as the host's pause. */
const PAUSE_MS = 50;
// Kept here because the page could replace `performance.now` later.
const now = performance.now.bind(performance);
let messages = 0;

/**
 * Called before each message of a page that isn't ours. Messages and the user's keys reach the host
 * the same way: if a page sends without a pause, no key gets through in any window.
 */
export function waitForTurn(): void {
  messages += 1;
  if (messages % MESSAGES_OF_TURN !== 0) return;
  try {
    ipcRenderer.sendSync(turnChannel);
  } catch {
    // The page's content policy can forbid the synchronous request. Then the page is blocked here
    // for the same time.
    const end = now() + PAUSE_MS;
    while (now() < end);
  }
}

/** Slows a page that isn't ours down to what the host can handle. */
export const inTurns = (link: Link): Link => ({
  ...link,
  ask(envelope) {
    waitForTurn();
    return link.ask(envelope);
  },
  answer(...answer) {
    waitForTurn();
    link.answer(...answer);
  },
});
