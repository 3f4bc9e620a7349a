const NAME = 'PageOutdated';

/** Why a module can't be had: the client was updated under the page, which has older ones already. */
export function outdated(): Error {
  const error = new Error('The client was updated: this page is older than its files');
  error.name = NAME;
  return error;
}

export const isOutdated = (error: unknown): boolean =>
  error instanceof Error && error.name === NAME;
