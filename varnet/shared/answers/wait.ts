/** Resolves later: after so many milliseconds, or as soon as the page has done what waits already. */
export const wait = (ms = 0): Promise<undefined> =>
  new Promise((resolve) => setTimeout(() => resolve(undefined), ms));
