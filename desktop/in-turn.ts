/** Runs the tasks of each owner one after the other; those of different owners don't wait for one another. */
export function inTurn() {
  const last = new Map<unknown, Promise<unknown>>();
  return <Value>(owner: unknown, task: () => Promise<Value>): Promise<Value> => {
    const result = (last.get(owner) ?? Promise.resolve()).then(task);
    const end = () => {
      if (last.get(owner) === ended) last.delete(owner);
    };
    const ended = result.then(end, end);
    last.set(owner, ended);
    return result;
  };
}
