/** Lets no second call begin before the first has ended: it answers nothing. */
export function oneAtATime<Args extends unknown[], Result>(
  work: (...args: Args) => Promise<Result>,
) {
  let isBusy = false;
  return async (...args: Args): Promise<Result | undefined> => {
    if (isBusy) return undefined;
    isBusy = true;
    return work(...args).finally(() => {
      isBusy = false;
    });
  };
}
