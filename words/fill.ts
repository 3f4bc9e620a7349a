type Value = string | number | null | undefined;

/** What a text has places for: `$0` and `$1` by a list, `{name}` and `${name}` by a record. */
export type Values = readonly Value[] | Readonly<Record<string, Value>>;

/** The last two: a word for one, and its plural for any other number that stands before it. */
const PLACE = /\$(\d)|\$?\{(\w+)\}|\{(\w+)\|(\w+)\}/g;

/** In one pass, so that a value that looks like a place stays as it is. */
export function fill(text: string, values: Values): string {
  const known = new Map<string, Value>(Object.entries(values));
  let last = '';
  return text.replace(PLACE, (place, index, name, one, many) => {
    if (one) return last === '1' ? one : many;
    last = String(known.get(index ?? name) ?? place);
    return last;
  });
}
