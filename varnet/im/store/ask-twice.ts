import { isResSuccess } from '../../shared/answers/answer';
import type { Rec } from '../../shared/values/read';

/** An answer that got lost is asked for again, long before the request runs out: somebody waits for it. */
const REPEAT_MS = 10_000;

export const SILENCE = '-5';

/** Asks a second time when there is no answer. The server must not mind to hear the same twice. */
export async function askTwice(ask: () => Promise<Rec>): Promise<Rec> {
  const first = ask();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), REPEAT_MS);
  });
  const early = await Promise.race([first, late]);
  clearTimeout(timer);
  if (early && !isResSuccess(early, SILENCE)) return early;
  const second = ask();
  const answer = await Promise.race([first, second]);
  return isResSuccess(answer, SILENCE) ? second : answer;
}
