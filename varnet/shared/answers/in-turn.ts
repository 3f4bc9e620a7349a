/** Who never gets an answer holds up those behind him only for so long. */
const PATIENCE_MS = 60_000;

/** Lets each task begin when those before it have ended: it then finds what they have left. */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve();
  return <Value>(task: () => Promise<Value>): Promise<Value> => {
    const result = last.then(task);
    last = new Promise<void>((next) => {
      const timer = setTimeout(next, PATIENCE_MS);
      const end = () => {
        clearTimeout(timer);
        next();
      };
      result.then(end, end);
    });
    return result;
  };
}
