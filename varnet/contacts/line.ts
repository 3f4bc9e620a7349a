import { useState } from 'react';
import { contactKey } from '../shared/app-config';
import { mainState } from '../shared/page';

/** Counts the lines to the server. What was told on an older one may have changed without a word. */
let line = 0;

export const noteNewLine = (): void => {
  line += 1;
};

const isInFront = (): boolean => {
  const current = mainState()?.mainInfo.currNav.key;
  return current === undefined || current === contactKey;
};

/**
 * The line on which the user has last seen a part of the contacts. After a broken line its content
 * is asked for again, but only when he looks. For observers.
 */
export function useSeenLine(isOpen = true): number {
  const [seen, setSeen] = useState(line);
  const now = isOpen && isInFront() ? line : seen;
  if (now !== seen) setSeen(now);
  return now;
}
