import { useEffect } from 'react';
import { startUpdater } from './updater';

/** Stays for as long as the page lives, and shows nothing of its own. */
export function ClientUpdater(): null {
  useEffect(startUpdater, []);
  return null;
}
