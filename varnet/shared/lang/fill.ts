type Value = string | number | null | undefined;

/** What a text has places for: `$0` and `$1` by a list, `{name}` and `${name}` by a record. */
export type Values = readonly Value[] | Readonly<Record<string, Value>>;

const PLACE = /\$(\d)|\$?\{(\w+)\}/g;

/** In one pass, so that a value that looks like a place stays as it is. */
export function fill(text: string, values: Values): string {
  const known = new Map<string, Value>(Object.entries(values));
  return text.replace(PLACE, (place, index, name) => String(known.get(index ?? name) ?? place));
}
