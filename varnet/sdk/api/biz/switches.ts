import { list, text } from '../../../shared/values/read';

/** Apps write their switches as what they are, or as words. */
export const isOn = (value: unknown, standard = false): boolean =>
  value === undefined ? standard : value === true || value === 'true';

export const textsOf = (values: unknown): string[] =>
  list(values).flatMap((one) => text(one) || []);
