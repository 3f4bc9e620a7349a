/** The parameters behind the last "#" of an address, or of the whole text when there is none. */
export function getParamsByHash(address: string): Record<string, string> {
  const hash = address.slice(address.lastIndexOf('#') + 1);
  return Object.fromEntries(new URLSearchParams(hash));
}

export type Query = Record<string, string | string[]>;

/** A name that occurs more than once gives the list of its values. */
export function readQuery(params: URLSearchParams): Query {
  const names = new Set(params.keys());
  return Object.fromEntries(
    [...names].map((name) => {
      const values = params.getAll(name);
      return [name, values.length > 1 ? values : (values[0] ?? '')];
    }),
  );
}

export function parseUrl(address: string, base?: string): URL | undefined {
  try {
    return new URL(address, base);
  } catch {
    return undefined;
  }
}

export function isWebAddress(address: string): boolean {
  return /^https?:$/.test(parseUrl(address)?.protocol ?? '');
}
