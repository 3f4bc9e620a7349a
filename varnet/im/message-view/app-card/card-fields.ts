import { list, type Rec, record, text } from '../../../shared/values/read';

/** A file that the user has chosen. It has an id once it is on the server. */
export interface CardFile {
  readonly key: string;
  readonly name: string;
  readonly id?: string;
  readonly size?: number;
  /** The file itself, until it is uploaded. */
  readonly file?: File;
}

/** A field of a card's form. */
export interface CardField {
  /** The same one while the app means the same field, wherever that stands. */
  readonly key: string;
  /** The field as the app wrote it. The app gets it back with what the user has entered. */
  readonly main: Rec;
  /** What kind of field it is, its rules, and its value under the name of the kind. */
  readonly input: Rec;
  /** Folded away until the user asks for more. */
  readonly isDetail: boolean;
  /** All files that the field lists. Its value only has those on the server. */
  readonly files?: readonly CardFile[];
}

export type CardFields = readonly CardField[];

/** A flag also comes back as text once an app has stored it. */
export const isOn = (flag: unknown): boolean =>
  flag === true || flag === 'true' || text(flag) === '1';

const isOff = (flag: unknown): boolean => flag === false || flag === 'false' || text(flag) === '0';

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

export const withInput = (fields: CardFields, key: string, values: Rec): CardFields =>
  fields.map((field) =>
    field.key === key ? { ...field, input: { ...field.input, ...values } } : field,
  );
