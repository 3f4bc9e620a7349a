import { loginText, mainIo } from '../page';
import { type Rec, record } from '../values/read';
import { isLost, isResSuccess } from './answer';
import { inTurn } from './in-turn';
import { Latest } from './latest';
import { wait } from './wait';

/** How the client finds out what became of a change. */
export interface Lookup {
  /** Where a refusal tells it (the group is gone), it answers a success instead: any other refusal tells nothing. */
  ask(): Promise<Rec>;
  /** Answers true, or what the server would have said. It hears successes only. */
  isDone(answer: Rec): boolean | Rec;
}

const DONE = { err_code: '0', err_msg: '' };
const PAUSE_MS = 2000;
const COMEBACK_MS = 5000;
/** So often the client looks in vain while it has a line. */
const MOST_LOOKS = 5;

/**
 * For what the user changes at the server. Changes of one thing go out one after the other, each made of what the last
 * one has left: his last choice wins. None is sent twice, since he may have chosen otherwise on his phone by then:
 * when the line breaks behind a request, the client looks whether it is done as soon as the line is back.
 *
 *   const change = changes();
 *   const answer = await change(`name of ${id}`, () => save(name), {
 *     ask: () => read(id),
 *     isDone: (stored) => stored.name === name,
 *   });
 *
 * After a logout the promise never settles.
 */
export function changes() {
  const user = new Latest(() => loginText('uid'));
  const turns = new Map<string, ReturnType<typeof inTurn>>();

  async function lookUp({ ask, isDone }: Lookup, counts: () => boolean, hadLine: boolean) {
    const login = mainIo()?.login;
    for (let looks = 1; looks <= MOST_LOOKS; looks += 1) {
      // If the line was broken from the start, the change fails soon, unless the line comes back
      // within `COMEBACK_MS`.
      const patience = hadLine ? [] : [wait(COMEBACK_MS)];
      await Promise.race([login?.whenLoggedOn(), ...patience]);
      if (!hadLine && !login?.isLoggedOn) return false;
      const answer = counts() ? await ask() : {};
      if (!counts()) return new Promise<false>(() => {});
      if (!isLost(answer)) return isResSuccess(answer) && isDone(answer);
      await wait(PAUSE_MS);
    }
    return false;
  }

  return <Answer extends Rec>(
    thing: string,
    ask: () => Promise<Answer>,
    lookup: Lookup,
  ): Promise<Answer> => {
    const counts = user.join();
    const takeTurn = turns.get(thing) ?? inTurn();
    turns.set(thing, takeTurn);
    return takeTurn(async () => {
      if (!counts()) return new Promise(() => {});
      const hadLine = mainIo()?.login.isLoggedOn === true;
      const answer = await ask();
      if (!isLost(answer)) return answer;
      const found = await lookUp(lookup, counts, hadLine);
      return found ? { ...answer, ...DONE, ...record(found), res: DONE } : answer;
    });
  };
}
