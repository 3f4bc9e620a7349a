import { io, loginText } from '../page';
import type { Rec } from '../values/read';
import { codeOf, isUnanswered } from './answer';
import { inTurn } from './in-turn';
import { Latest } from './latest';
import { wait } from './wait';

/** Whether the server has done it; nothing while nobody knows. */
export type Look = () => Promise<boolean | undefined>;

const DONE = { err_code: '0', err_msg: '' };
/** The HTTP status of a server that broke down over a request. */
const BROKE_DOWN = 500;
const PAUSE_MS = 2000;

const isLost = (answer: Rec): boolean => isUnanswered(answer) || codeOf(answer) === BROKE_DOWN;

/**
 * For what the user changes at the server. Changes of one thing go out one after the other, each made of what the last
 * one has left: his last choice wins. None is sent twice, since he may have chosen otherwise on his phone by then:
 * when the line breaks behind a request, the client looks whether it is done as soon as the line is back.
 *
 *   const change = changes();
 *   const answer = await change(`name of ${id}`, () => ask(name), async () => (await read())?.name === name);
 *
 * Who logs out meanwhile gets no answer any more.
 */
export function changes() {
  const user = new Latest(() => loginText('uid'));
  const turns = new Map<string, ReturnType<typeof inTurn>>();

  async function isDone(look: Look, counts: () => boolean): Promise<boolean> {
    for (;;) {
      await io().login.whenLoggedOn();
      const found = counts() ? await look() : undefined;
      if (!counts()) return new Promise(() => {});
      if (found !== undefined) return found;
      await wait(PAUSE_MS);
    }
  }

  return <Answer extends Rec>(
    thing: string,
    ask: () => Promise<Answer>,
    look?: Look,
  ): Promise<Answer> => {
    const counts = user.join();
    const takeTurn = turns.get(thing) ?? inTurn();
    turns.set(thing, takeTurn);
    return takeTurn(async () => {
      if (!counts()) return new Promise(() => {});
      // Without a line nothing went out.
      const hadLine = io().login.isLoggedOn;
      const answer = await ask();
      if (!look || !hadLine || !isLost(answer) || !(await isDone(look, counts))) return answer;
      return { ...answer, ...DONE, res: DONE };
    });
  };
}

export type Change = ReturnType<typeof changes>;
