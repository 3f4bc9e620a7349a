import type { Visit } from './handler';
import type { Fields } from './wire/fields';

/** Tells whoever asks what has arrived here of it. */
export const echo = (fields: Fields, { files }: Visit): Fields => ({
  fields,
  files: files.map(({ head: { name }, size }) => ({ name, size })),
});
