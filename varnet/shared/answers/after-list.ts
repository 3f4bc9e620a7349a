import { when } from 'mobx';
import { imState, loginText } from '../page';

/** Who never gets a list gets the rest all the same. */
const PATIENCE_MS = 3000;
/** The list is drawn by then. */
const DRAWN_MS = 150;

/** Whether there is no list of conversations to wait for: it is here, or nobody loads it yet. */
function isListed(): boolean {
  const list = imState()?.session.sesListUc;
  return !list || list.cli_conversation_uc !== undefined;
}

/**
 * At a login the conversations come first. What the user doesn't see yet is asked for as soon as they are in view,
 * unless he has gone by then.
 */
export function afterList(ask: () => unknown): void {
  if (isListed()) return void ask();
  const uid = loginText('uid');
  const begin = () => setTimeout(() => uid === loginText('uid') && ask(), DRAWN_MS);
  when(isListed, { timeout: PATIENCE_MS }).then(begin, begin);
}
