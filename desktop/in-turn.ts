/** Lets what is done for the same one be done one after the other. */
export function inTurn() {
  const last = new Map<unknown, Promise<unknown>>();
  return <Value>(whose: unknown, task: () => Promise<Value>): Promise<Value> => {
    const result = (last.get(whose) ?? Promise.resolve()).then(task);
    const end = () => {
      if (last.get(whose) === ended) last.delete(whose);
    };
    const ended = result.then(end, end);
    last.set(whose, ended);
    return result;
  };
}
