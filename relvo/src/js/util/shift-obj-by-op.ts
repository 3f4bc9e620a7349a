import { get, has, set, unset } from 'lodash-es';

/** Moves fields inside a record: target path -> source path, where something stands there. */
export function shiftObjByOp<T extends object>(record: T, moves: Record<string, string> = {}): T {
  for (const [target, source] of Object.entries(moves)) {
    if (!has(record, source)) continue;
    const value: unknown = get(record, source);
    unset(record, source);
    set(record, target, value);
  }
  return record;
}
