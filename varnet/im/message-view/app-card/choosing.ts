import { list, number, type Rec, record, text } from '../../../shared/values/read';
import {
  type CardField,
  type CardFields,
  enteredIn,
  isFolded,
  kindOf,
  withInput,
} from './card-fields';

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
