/** An entry of the session's address table; servers send both forms. */
type Entry = string | { address?: string };

function addressOf(entry: unknown): string {
  if (typeof entry === 'string') return entry;
  if (entry && typeof entry === 'object' && 'address' in entry) return String(entry.address ?? '');
  return '';
}

/** The first address of a host type, or an empty text. */
export function firstAddress(addrConf: unknown, hostType: string): string {
  const table = (addrConf ?? {}) as Record<string, Entry | Entry[] | undefined>;
  const entries = table[hostType];
  return addressOf(Array.isArray(entries) ? entries[0] : entries);
}

/** Puts addresses in the place of the names in angle brackets; unknown names stay. */
export function fillAddresses(url: string, addrConf: unknown): string {
  return url.replace(/<([^<>]+)>/g, (whole, name: string) => firstAddress(addrConf, name) || whole);
}
