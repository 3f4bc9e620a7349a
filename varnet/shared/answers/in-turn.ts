import { loginText } from '../page';

/** A task without an end holds up the next one only this long. */
const PATIENCE_MS = 60_000;

/**
 * Lets each task begin when those before it have ended: it then finds what they have left. The first begins at once,
 * and so does the first of the next user.
 */
export function inTurn() {
  let last: Promise<void> | undefined;
  let user = '';
  return <Value>(task: () => Promise<Value>): Promise<Value> => {
    const uid = loginText('uid');
    if (uid !== user) last = undefined;
    user = uid;
    const result = last ? last.then(task) : task();
    const turn = new Promise<void>((next) => {
      const timer = setTimeout(next, PATIENCE_MS);
      const end = () => {
        clearTimeout(timer);
        next();
      };
      result.then(end, end);
    }).then(() => {
      if (last === turn) last = undefined;
    });
    last = turn;
    return result;
  };
}
