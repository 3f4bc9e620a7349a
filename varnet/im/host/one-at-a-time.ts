/**
 * Links of other programs and any window ask the user as often as they like: while one question stands, the answer to
 * further ones is no.
 */
export function oneAtATime<Args extends unknown[]>(ask: (...args: Args) => Promise<boolean>) {
  let isAsking = false;
  return async (...args: Args): Promise<boolean> => {
    if (isAsking) return false;
    isAsking = true;
    try {
      return await ask(...args);
    } finally {
      isAsking = false;
    }
  };
}
