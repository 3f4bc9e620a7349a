import { isEqual, pickBy } from 'lodash-es';

/**
 * Makes the same changes again that turned `shown` into `edited`, to a list that has gone on meanwhile:
 * what was added, removed, moved, and which fields are others.
 */
export function redo<Entry extends object>(
  shown: readonly Entry[],
  edited: readonly Entry[],
  now: readonly Entry[],
  key: keyof Entry,
): Entry[] {
  const find = (list: readonly Entry[], one: Entry) => list.find((each) => each[key] === one[key]);
  const kept = edited.flatMap((one) => {
    const known = find(shown, one);
    const newest = find(now, one);
    if (!known || !newest) return known ? [] : one;
    const isOther = (value: unknown, field: string) => !isEqual(value, Reflect.get(known, field));
    return { ...newest, ...pickBy(one, isOther) };
  });
  return [...kept, ...now.filter((one) => !find(shown, one) && !find(edited, one))];
}
