const pageScheme = (): string | undefined => globalThis.location?.protocol;

/** Was the page opened from a local file? */
export const isFile = (): boolean => pageScheme() === 'file:';

export const isHttpUrl = (address: string): boolean => /^https?:/i.test(address);

/** The desktop page sets this flag: the servers take its socket over TLS only. */
const mustBeSecure = (): boolean => Boolean(Reflect.get(globalThis, '_tv_im_wss'));

function withScheme(address: string): string {
  if (isHttpUrl(address)) return address.replace(/^http/i, 'ws');
  if (/^wss?:/i.test(address)) return address;
  if (pageScheme() !== undefined && !isFile() && !mustBeSecure()) return address;
  return address.startsWith('//') ? `ws:${address}` : `ws://${address}`;
}

/** The address of the server's socket. One without a scheme takes that of a page from the network. */
export function wsProtocol(address: string): string {
  const socketAddress = withScheme(address);
  return mustBeSecure() ? socketAddress.replace(/^ws:/i, 'wss:') : socketAddress;
}
