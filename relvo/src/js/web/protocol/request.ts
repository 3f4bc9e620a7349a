import type { RequestDescriptor } from '../../types';
import { toPlainObject } from '../../util/to-plain-object';

/** A command that is sent, with the record that it makes of the caller's data. */
export const request = <Data>(
  key: string,
  record: (data?: Data) => object,
): RequestDescriptor<Data> => ({
  key,
  interface: (data) => toPlainObject(record(data)),
});
