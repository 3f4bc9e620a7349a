import { getDomain } from 'tldts';

/** Whose an address is: the servers of one owner may call each other. */
export function siteOf(address: string): string {
  const { hostname } = new URL(address);
  return getDomain(hostname, { allowPrivateDomains: true }) ?? hostname;
}

/** Stands for pages that belong to no site. */
export const NOWHERE = 'data:,';

/** Whose page this is; undefined if it belongs to the page around it. */
export function makerOf(address: string): string | undefined {
  if (/^https?:/.test(address)) return address;
  if (/^(about:|file:|$)/.test(address)) return undefined;
  const { origin } = new URL(address);
  return /^https?:/.test(origin) ? origin : NOWHERE;
}

/** The site of all these pages, if it is one. */
export function siteOfAll(pages: readonly string[]): string {
  const [site = '', ...others] = new Set(pages.map(siteOf));
  return others.length > 0 ? '' : site;
}
