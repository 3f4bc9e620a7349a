import { getDomain } from 'tldts';

/** Whose an address is: the servers of one owner may call each other. */
export function siteOf(address: string): string {
  const { hostname } = new URL(address);
  return getDomain(hostname, { allowPrivateDomains: true }) ?? hostname;
}
