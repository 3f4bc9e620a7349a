import { ipcRenderer } from 'electron';
import { turnChannel } from '../channel';
import type { Link } from './link';

const MESSAGES_OF_TURN = 200;
let messages = 0;

/**
 * Before each message of a page that isn't ours. The engine carries what the user types beside them: of a flood
 * that never waits, it would let no key through in any window.
 */
export function waitForTurn(): void {
  messages += 1;
  if (messages % MESSAGES_OF_TURN === 0) ipcRenderer.sendSync(turnChannel);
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
