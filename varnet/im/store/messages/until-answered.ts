import { outcomeOf } from 'relvo';
import { isResSuccess } from '../../../shared/answers/answer';
import type { StillCounts } from '../../../shared/answers/latest';
import { wait } from '../../../shared/answers/wait';
import type { Rec } from '../../../shared/values/read';
import { SILENCE } from '../ask-twice';
import { io } from '../io';

/** Pause before the next try while the link stands and still no answer comes. */
const PAUSE_MS = 1000;
/** After this many unclear answers the request counts as failed. */
const MOST_RIDDLES = 2;

const BROKEN = '-6';

/**
 * Asks until the server has said yes or no: what may have got lost goes out again as soon as the user is logged on.
 * For requests that the server takes once, however often they come. `counts` tells whether anybody still wants it.
 */
export async function untilAnswered(ask: () => Promise<Rec>, counts: StillCounts): Promise<Rec> {
  let riddles = 0;
  for (;;) {
    const answer = await ask();
    const outcome = outcomeOf(answer);
    if (outcome === 'unknown' && !isResSuccess(answer, BROKEN)) riddles += 1;
    const isSilent = isResSuccess(answer, SILENCE) || riddles === MOST_RIDDLES;
    if (outcome === 'done' || outcome === 'refused' || isSilent || !counts()) return answer;
    if (io().login.isLoggedOn) await wait(PAUSE_MS);
    await io().login.whenLoggedOn();
    if (!counts()) return answer;
  }
}
