import { fields, list } from '../../util/read';

/** A number stands for its digits. */
export const textOf = (value: unknown): string | undefined =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : undefined;

export const numberOf = (value: unknown): number | undefined =>
  textOf(value)?.trim() && Number.isFinite(Number(value)) ? Number(value) : undefined;

/** Each keeps its place in the list: the answer names the place. */
export const labels = (value: unknown): string[] => list(value).map((item) => textOf(item) ?? '');

/** The members of these names that can be read; the others stay out. */
function pick<Value, Name extends string>(
  read: (value: unknown) => Value | undefined,
  data: unknown,
  names: Name[],
): Partial<Record<Name, Value>> {
  const given = fields(data);
  const picked: Partial<Record<Name, Value>> = {};
  for (const name of names) {
    const value = read(given[name]);
    if (value !== undefined) picked[name] = value;
  }
  return picked;
}

export const pickTexts = <Name extends string>(data: unknown, ...names: Name[]) =>
  pick(textOf, data, names);

export const pickNumbers = <Name extends string>(data: unknown, ...names: Name[]) =>
  pick(numberOf, data, names);

/** What is written as it stands, to a file or a server. */
export function requireText(data: unknown): string {
  if (typeof data !== 'string') throw new TypeError(`"data" must be text, not ${typeof data}`);
  return data;
}
