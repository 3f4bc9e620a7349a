import { codeOf } from '../../../shared/answers/answer';
import { store } from '../../store';
import type { StatusReport } from '../../store/meetings';
import { USER_STATUS_OUT } from '../../store/meetings/constants';
import { log } from './log';

/** Whoever ends something doesn't wait longer than this for a server that doesn't answer. */
const FAREWELL_MS = 3000;

export async function atMost(work: Promise<unknown>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const enough = new Promise((resolve) => {
    timer = setTimeout(resolve, FAREWELL_MS);
  });
  await Promise.race([work.catch((error: unknown) => log('退出会议', error)), enough]);
  clearTimeout(timer);
}

/** The last status that the server hasn't confirmed. */
let unheard: StatusReport | undefined;

async function tell(word: StatusReport): Promise<void> {
  unheard = word;
  const answer = await store.action.conference.updateStatus(word);
  // Below 0 the server wasn't reached.
  if (unheard === word && codeOf(answer) >= 0) unheard = undefined;
}

/** Tells the server that the user has refused or left. */
export const sayGoodbye = (status: string, roomId = store.state.conference.roomId): Promise<void> =>
  atMost(tell({ roomId, status }));

/** Before a logout: afterwards the server hears nothing, and the others would wait for the user. */
export async function leaveMeeting(): Promise<void> {
  if (store.state.conference.isStart) await sayGoodbye(USER_STATUS_OUT);
}

/**
 * Repeats a goodbye that a broken line has swallowed: the others would go on ringing or waiting for
 * the user.
 */
export async function repeatGoodbye(): Promise<void> {
  if (unheard && unheard.roomId !== store.state.conference.roomId) await atMost(tell(unheard));
}
