/** Text of an address, or as it stands when it isn't encoded soundly. */
export function decode(text: string): string {
  const spaced = text.replaceAll('+', ' ');
  try {
    return decodeURIComponent(spaced);
  } catch {
    return spaced;
  }
}

/** The query parameters of an address; a name may hold "=" itself. */
export function getParam(address: string): Record<string, string> {
  const query = /\?([^#]*)/.exec(address)?.[1] ?? '';
  const pairs = query.split('&').map((piece) => /^(.+)=(.*)$/s.exec(piece));
  return Object.fromEntries(
    pairs.flatMap((pair) => (pair ? [[pair[1], decode(pair[2] ?? '')]] : [])),
  );
}

/** What an address holds after its first "#", if it has one. */
export function getGash(address: string): string | undefined {
  const start = address.indexOf('#');
  return start < 0 ? undefined : decode(address.slice(start + 1));
}
