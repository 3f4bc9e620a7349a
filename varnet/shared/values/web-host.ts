/** The host and port of a web address, or an empty text for any other. */
export function webHost(address: string): string {
  const { protocol, host } = URL.canParse(address) ? new URL(address) : new URL('about:blank');
  return protocol === 'https:' || protocol === 'http:' ? host : '';
}

/** An app signs on in its own domain alone, and below it. */
export function belongsTo(address: string, domain = ''): boolean {
  const host = webHost(address);
  const own = domain.toLowerCase();
  return Boolean(own && host) && (host === own || host.endsWith(`.${own}`));
}
