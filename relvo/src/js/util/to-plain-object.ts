import { toString as toText } from 'lodash-es';
import type { Plain, PlainRecord } from '../types';

const isTree = (value: unknown): value is object =>
  (typeof value === 'object' && value !== null) || typeof value === 'function';

function plain(value: unknown): Plain {
  // Most are texts already.
  if (typeof value === 'string') return value;
  return isTree(value) ? toPlainObject(value) : toText(value);
}

/**
 * The form in which every value goes to the server: each leaf is a text, files stay as they are.
 * Computed fields are read now, so one record gives a new request id each time.
 */
export function toPlainObject(value: Blob): Blob;
export function toPlainObject(value: readonly unknown[]): Plain[];
export function toPlainObject(value: object | null | undefined): PlainRecord;
export function toPlainObject(value: unknown): Plain {
  if (value instanceof Blob) return value;
  if (Array.isArray(value)) return value.map(plain);
  const record: PlainRecord = {};
  if (!isTree(value)) return record;
  // Inherited fields count too, so this walks them all.
  for (const key in value) {
    if (key !== '__proto__') record[key] = plain(Reflect.get(value, key));
  }
  return record;
}
