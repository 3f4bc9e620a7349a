/**
 * Lets no second call begin before the first has ended: it answers nothing. So links of other programs, which ask as
 * often as they like, put one question to the user at a time.
 */
export function oneAtATime<Args extends unknown[], Result>(
  work: (...args: Args) => Promise<Result>,
) {
  let isBusy = false;
  return async (...args: Args): Promise<Result | undefined> => {
    if (isBusy) return undefined;
    isBusy = true;
    try {
      return await work(...args);
    } finally {
      isBusy = false;
    }
  };
}
