import { isEqual } from 'lodash-es';
import { list, number, type Rec, record, text } from '../../../shared/read';

/** A file that the user has chosen. It has an id once it is on the server. */
export interface CardFile {
  readonly key: string;
  readonly name: string;
  readonly id?: string;
  readonly size?: number;
  /** What is to be uploaded. */
  readonly file?: File;
}

/** A field of a card's form. */
export interface CardField {
  /** The same one while the app means the same field, wherever that stands. */
  readonly key: string;
  /** As the app wrote it, which gets it back with what the user has entered. */
  readonly main: Rec;
  /** What kind of field it is, its rules, and its value under the name of the kind. */
  readonly input: Rec;
  /** Folded away until the user asks for more. */
  readonly isDetail: boolean;
  /** All that a file field lists; its value has only what is on the server. */
  readonly files?: readonly CardFile[];
}

export type CardFields = readonly CardField[];

/** A flag also comes back as text once an app has stored it. */
export const isOn = (flag: unknown): boolean =>
  flag === true || flag === 'true' || text(flag) === '1';

export const isOff = (flag: unknown): boolean =>
  flag === false || flag === 'false' || text(flag) === '0';

export const isFolded = ({ input }: CardField): boolean => isOff(input.expand);

export const kindOf = ({ input }: CardField): string => text(input.type) ?? '';

export const enteredIn = (field: CardField): unknown => field.input[kindOf(field)];

const identityOf = ({ name, input }: Rec): string => {
  const { type, childtype, group, name: option, id } = record(input);
  return JSON.stringify([name, type, childtype, group, option, id].map(text));
};

export function readFields(value: unknown): CardFields {
  const seen = new Map<string, number>();
  return list(value).map((field) => {
    const main = record(field);
    const identity = identityOf(main);
    const count = seen.get(identity) ?? 0;
    seen.set(identity, count + 1);
    const input = record(main.input);
    return { key: `${identity} ${count}`, main, input, isDetail: isOff(input.expand) };
  });
}

/** The fields of a changed card under the keys that they had. One may only have got another label. */
export function withKnownKeys(next: CardFields, before: CardFields): CardFields {
  const keysOf = (fields: CardFields) => new Set(fields.map(({ key }) => key));
  const [now, then] = [keysOf(next), keysOf(before)];
  return next.map((field, index) => {
    const known = before[index];
    const isSame = known !== undefined && kindOf(known) === kindOf(field);
    return isSame && !now.has(known.key) && !then.has(field.key)
      ? { ...field, key: known.key }
      : field;
  });
}

export const withInput = (fields: CardFields, key: string, values: Rec): CardFields =>
  fields.map((field) =>
    field.key === key ? { ...field, input: { ...field.input, ...values } } : field,
  );

export const filesOf = ({ files, input }: CardField): readonly CardFile[] =>
  files ??
  list(input.filepicker).map((entry, index) => {
    const { id, name, size } = record(entry);
    const key = text(id) ?? String(index);
    return { key, id: key, name: text(name) ?? '', size: number(size) };
  });

export const isUploading = ({ files = [] }: CardField): boolean => files.some(({ id }) => !id);

export function withFiles(
  fields: CardFields,
  key: string,
  change: (files: readonly CardFile[]) => readonly CardFile[],
): CardFields {
  return fields.map((field) => {
    if (field.key !== key) return field;
    const files = change(filesOf(field));
    const filepicker = files.flatMap(({ id, name, size }) => (id ? { id, name, size } : []));
    return { ...field, files, input: { ...field.input, filepicker } };
  });
}

const isOptionOf =
  (group: unknown) =>
  ({ input }: CardField): boolean =>
    input.type === 'radio' && text(input.group) === text(group);

export const optionsOf = (fields: CardFields, { input }: CardField): CardFields =>
  fields.filter(isOptionOf(input.group));

/** Each option of a group is a field of its own; one is chosen. */
export function withChosen(fields: CardFields, key: string): CardFields {
  const chosen = fields.find((field) => field.key === key);
  if (!chosen) return fields;
  const isOption = isOptionOf(chosen.input.group);
  return fields.map((field) =>
    isOption(field) ? { ...field, input: { ...field.input, radio: field.key === key } } : field,
  );
}

const hasOwn = (owner: unknown, name: string): owner is Rec =>
  typeof owner === 'object' && owner !== null && Object.hasOwn(owner, name);

/** The paths come from the card's author: nothing but the option's own members is read. */
const memberAt = (option: unknown, path: readonly string[]): unknown =>
  path.reduce((owner, name) => (hasOwn(owner, name) ? owner[name] : undefined), option);

const FORBIDDEN = ['__proto__', 'constructor', 'prototype'];

/** What the option chosen in a data field says for members of other fields. */
function boundMembers({ input }: CardField, source: string, option: unknown): Rec {
  const members: Rec = {};
  for (const [name, path] of Object.entries(record(input.bind))) {
    const [id, ...rest] = (text(path) ?? '').split('.');
    if (id !== source || [name, ...rest].some((part) => FORBIDDEN.includes(part))) continue;
    members[name] = rest.length > 0 ? memberAt(option, rest) : undefined;
  }
  return members;
}

/** Chooses the one option of a data field, which may fill members of other fields. */
export function withOption(fields: CardFields, key: string, option: unknown): CardFields {
  const chosen = fields.find((field) => field.key === key);
  if (!chosen) return fields;
  const source = text(chosen.input.id) ?? '';
  let hasFolded = false;
  const bound = withInput(fields, key, { datapicker: [option] }).map((field) => {
    const members = boundMembers(field, source, option);
    hasFolded ||= 'expand' in members;
    return { ...field, input: { ...field.input, ...members } };
  });
  if (!hasFolded) return bound;
  return bound.map((field) => ({ ...field, isDetail: field.isDetail || isFolded(field) }));
}

export const isSingle = ({ input }: CardField): boolean => number(input.limit) <= 1;

/** An option that the app has chosen fills the other fields, too. */
export const withStoredOptions = (fields: CardFields): CardFields =>
  fields
    .filter((field) => kindOf(field) === 'datapicker' && isSingle(field))
    .reduce((result, field) => {
      const [option] = list(enteredIn(field));
      return option === undefined ? result : withOption(result, field.key, option);
    }, fields);

/** A chosen option brings what it says of others, which the user may have changed since. */
const byPrecedence = (a: CardField, b: CardField): number =>
  Number(kindOf(b) === 'datapicker') - Number(kindOf(a) === 'datapicker');

/**
 * The fields of a changed card, with what the user has entered since `before` in those that the app
 * still asks for.
 */
export function withEntries(next: CardFields, now: CardFields, before: CardFields): CardFields {
  const stored = new Map(before.map((field) => [field.key, enteredIn(field)]));
  const open = new Set(next.filter(({ input }) => !isOn(input.readonly)).map(({ key }) => key));
  const isEntered = (field: CardField): boolean =>
    isUploading(field) || !isEqual(enteredIn(field), stored.get(field.key));
  const entered = now.filter((field) => open.has(field.key) && isEntered(field));
  return entered.toSorted(byPrecedence).reduce((fields, field) => {
    const [kind, value] = [kindOf(field), enteredIn(field)];
    if (kind === 'radio') return isOn(value) ? withChosen(fields, field.key) : fields;
    if (kind === 'filepicker') return withFiles(fields, field.key, () => filesOf(field));
    const [option] = kind === 'datapicker' && isSingle(field) ? list(value) : [];
    if (option !== undefined) return withOption(fields, field.key, option);
    return withInput(fields, field.key, { [kind]: value });
  }, next);
}
