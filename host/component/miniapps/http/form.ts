/** Member by member, in their order; one without a value gives its name and "=". */
export function encodeForm(record: Record<string, unknown>): string {
  return Object.entries(record)
    .map(([name, value]) => [name, value ?? ''].map((part) => encode(String(part))).join('='))
    .join('&');
}

/** Half a character, as a cut text may end with, can't be encoded. */
const encode = (text: string) => encodeURIComponent(Buffer.from(text).toString());
