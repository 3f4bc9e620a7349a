import { ipcRenderer } from 'electron';
import { turnChannel } from '../channel';
import type { Link } from './link';

const MESSAGES_OF_TURN = 200;
/** As long as the host rests. */
const PAUSE_MS = 50;
// The page could replace it later.
const now = performance.now.bind(performance);
let messages = 0;

/**
 * Before each message of a page that isn't ours. The engine carries what the user types beside them: of a flood
 * that never waits, it would let no key through in any window.
 */
export function waitForTurn(): void {
  messages += 1;
  if (messages % MESSAGES_OF_TURN !== 0) return;
  try {
    ipcRenderer.sendSync(turnChannel);
  } catch {
    // The page's own content policy can refuse the question.
    const end = now() + PAUSE_MS;
    while (now() < end);
  }
}

/** The way to the host for a page that may say as much as it likes, at the host's pace. */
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
