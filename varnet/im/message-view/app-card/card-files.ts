/*
 * Reads and changes the files of a field, keeping the full list apart from the value that the app
 * gets.
 */
import { list, number, record, text } from '../../../shared/values/read';
import type { CardField, CardFields, CardFile } from './card-fields';

/**
 * Until a first change sets files, the list comes from the app's value, where entries without an
 * id are dropped.
 */
export const filesOf = ({ files, input }: CardField): readonly CardFile[] =>
  files ??
  list(input.filepicker).flatMap((entry) => {
    const { id, name, size } = record(entry);
    const key = text(id);
    return key ? { key, id: key, name: text(name) ?? '', size: number(size) } : [];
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
    // Of one uploaded and one pending file, only the first enters the value.
    const filepicker = files.flatMap(({ id, name, size }) => (id ? { id, name, size } : []));
    return { ...field, files, input: { ...field.input, filepicker } };
  });
}
