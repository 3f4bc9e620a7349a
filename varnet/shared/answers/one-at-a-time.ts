/**
 * Ignores calls while an earlier one is running: they answer undefined. Links from other programs,
 * which may call as often as they like, thereby ask the user one question at a time.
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
