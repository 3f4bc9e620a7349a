/** Who never gets an answer holds up those behind him only for so long. */
const PATIENCE_MS = 60_000;

/** Lets each task begin when those before it have ended: it then finds what they have left. The first begins at once. */
export function inTurn() {
  let last: Promise<void> | undefined;
  return <Value>(task: () => Promise<Value>): Promise<Value> => {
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
