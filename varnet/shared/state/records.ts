import { intercept, type ObservableMap, observable } from 'mobx';
import { freeze } from './freeze';
import { requireAction } from './guard';

/** A record that others may hold: it is replaced, never changed. */
export type Value<Record> = { readonly [Field in keyof Record]: Record[Field] };

/**
 * A large collection. Only the map is observed: a hundred thousand messages then cost hardly more than
 * plain records, and whoever reads one entry hears of that entry alone.
 */
export type RecordMap<Record extends object> = ObservableMap<string, Value<Record>>;

/** A map of anything, whose entries are replaced inside actions alone. */
export function valueMap<Held>(): ObservableMap<string, Held> {
  const map = observable.map<string, Held>(undefined, { deep: false });
  intercept(map, (change) => {
    requireAction();
    if (change.type !== 'delete') freeze(change.newValue);
    return change;
  });
  return map;
}

export const recordMap = <Record extends object>(): RecordMap<Record> => valueMap();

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
