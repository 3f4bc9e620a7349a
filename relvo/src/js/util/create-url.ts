import { toString as toText } from 'lodash-es';

type Pair = [name: string, value: string];

const isTree = (value: unknown): value is object => typeof value === 'object' && value !== null;

function pairs(name: string, value: unknown): Pair[] {
  if (!isTree(value)) return [[name, toText(value)]];
  if (!Array.isArray(value)) {
    return Object.entries(value).flatMap(([key, field]) => pairs(`${name}[${key}]`, field));
  }
  if (name.endsWith('[]')) return value.map((element) => [name, toText(element)]);
  return value.flatMap((element, index) =>
    pairs(`${name}[${isTree(element) ? index : ''}]`, element),
  );
}

// Half a surrogate pair, as a cut emoji leaves it, can't be encoded.
const encode = (text: string): string =>
  encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'));

function formText(value: object): string {
  return Object.entries(value)
    .flatMap(([key, field]) => pairs(key, field))
    .map(([name, text]) => `${encode(name)}=${encode(text)}`)
    .join('&')
    .replaceAll('%20', '+');
}

/** The form encoding of a record, or the address with it in front of its query. */
export function createUrl(value: object, address?: string): string {
  const form = formText(value);
  if (address === undefined) return form;
  const [proper = '', ...hashes] = address.split('#');
  const [path, ...query] = proper.split('?');
  const rest = query.join('?');
  return [`${path}?${form}${rest && '&'}${rest}`, ...hashes].join('#');
}
