/** Servers send an address as a text or as a record, alone or as the first of a list. */
function addressOf(entry: unknown): string {
  if (typeof entry === 'string') return entry;
  if (Array.isArray(entry)) return addressOf(entry[0]);
  if (entry && typeof entry === 'object' && 'address' in entry) return String(entry.address ?? '');
  return '';
}

/** The first address of a host type, or an empty text. */
export function firstAddress(addrConf: unknown, hostType: string): string {
  return addressOf((addrConf as Record<string, unknown> | undefined)?.[hostType]);
}

/** Puts addresses in the place of the names in angle brackets; unknown names stay. */
export function fillAddresses(url: string, addrConf: unknown): string {
  return url.replace(/<([^<>]+)>/g, (whole, name: string) => firstAddress(addrConf, name) || whole);
}
