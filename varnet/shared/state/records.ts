import { intercept, type ObservableMap, observable } from 'mobx';
import { requireAction } from './guard';

/** A record that others may hold: it is replaced, never changed. */
export type Value<Record> = { readonly [Field in keyof Record]: Record[Field] };

/**
 * A large collection. Only the map is observed: a hundred thousand messages then cost hardly more than
 * plain records, and whoever reads one entry hears of that entry alone.
 */
export type RecordMap<Record extends object> = ObservableMap<string, Value<Record>>;

/** The built client trusts what development has proved. */
const isFreezing = process.env.NODE_ENV !== 'production';

const isPlain = (value: unknown): value is object => {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null || Array.isArray(value);
};

function freeze(value: unknown): void {
  if (!isPlain(value) || Object.isFrozen(value)) return;
  Object.freeze(value);
  for (const part of Object.values(value)) freeze(part);
}

export function recordMap<Record extends object>(): RecordMap<Record> {
  const map: RecordMap<Record> = observable.map(undefined, { deep: false });
  intercept(map, (change) => {
    requireAction();
    if (isFreezing && change.type !== 'delete') freeze(change.newValue);
    return change;
  });
  return map;
}

/** Replaces the record of `id` by one with these fields, if there is one; says whether there was. */
export function patch<Record extends object>(
  map: RecordMap<Record>,
  id: string,
  fields: Partial<Record>,
): boolean {
  const known = map.get(id);
  if (!known) return false;
  const names = Object.keys(fields) as (keyof Record)[];
  if (names.some((name) => known[name] !== fields[name])) map.set(id, { ...known, ...fields });
  return true;
}
