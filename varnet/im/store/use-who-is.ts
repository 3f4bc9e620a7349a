import { useEffect } from 'react';
import { askWhoIs } from './who-is';

/** Asks who people are as soon as something shows them. */
export function useWhoIs(uids: readonly string[]): void {
  const all = uids.join();
  useEffect(() => {
    for (const uid of all.split(',')) if (uid) askWhoIs(uid);
  }, [all]);
}
