import { when } from 'mobx';
import { imState, loginText } from '../page';

/** Without an answer to the list's request, the rest is asked for after 3 s. */
const PATIENCE_MS = 3000;
/** Time for the list to be drawn. */
const DRAWN_MS = 150;

/**
 * Whether nobody has to wait for the list of conversations: it is here, or isn't loaded in this
 * page.
 */
function isListed(): boolean {
  const list = imState()?.session.sesListUc;
  return !list || list.cli_conversation_uc !== undefined;
}

/**
 * At a login, asks for what the user doesn't see yet only after the conversations are on the
 * screen. Does nothing if he has logged out by then.
 */
export function afterList(ask: () => unknown): void {
  if (isListed()) return void ask();
  const uid = loginText('uid');
  const begin = () => setTimeout(() => uid === loginText('uid') && ask(), DRAWN_MS);
  when(isListed, { timeout: PATIENCE_MS }).then(begin, begin);
}
