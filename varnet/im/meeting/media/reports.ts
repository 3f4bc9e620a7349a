import { isEmpty } from 'lodash-es';
import { isLost } from '../../../shared/answers/answer';
import { wait } from '../../../shared/answers/wait';
import { io } from '../../../shared/page';
import type { Rec } from '../../../shared/values/read';
import { store } from '../../store';
import type { StatusReport } from '../../store/meetings';
import type { MediaSession } from './session';

/** A report without an answer is repeated after this time. */
const PATIENCE_MS = 10_000;
const PAUSE_MS = 2000;

/**
 * Tells the others how the user takes part. They know it only from the server, so that what got lost is repeated until
 * it has answered, or until the meeting is left.
 */
export function reporting({ turns }: MediaSession) {
  let unheard: StatusReport = {};
  let counts = turns.join();

  async function send(): Promise<Rec> {
    const told = unheard;
    const isSameMeeting = counts;
    const sent = store.action.conference.updateStatus(told);
    const answer = (await Promise.race([sent, wait(PATIENCE_MS)])) ?? {};
    if (!isSameMeeting()) return answer;
    if (isLost(answer)) void repeat();
    else if (unheard === told) unheard = {};
    return answer;
  }

  async function repeat(): Promise<void> {
    const isSameMeeting = counts;
    await wait(PAUSE_MS);
    await io().login.whenLoggedOn();
    if (isSameMeeting() && !isEmpty(unheard)) await send();
  }

  return function report(news: StatusReport): Promise<Rec> {
    unheard = counts() ? { ...unheard, ...news } : news;
    counts = turns.join();
    return send();
  };
}
