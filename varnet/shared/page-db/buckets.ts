/** The piece of a snapshot that a record belongs to: ids that end alike lie together. */
export const bucketOf = (id: string): string => id.slice(-2);

/** What a bucket holds, each record as `keep` gives it; nothing when it is empty. */
export function bucketIn<Record, Kept>(
  records: ReadonlyMap<string, Record>,
  name: string,
  keep: (record: Record) => Kept,
): { [id: string]: Kept } | undefined {
  const found: { [id: string]: Kept } = {};
  let isEmpty = true;
  for (const id of records.keys()) {
    if (bucketOf(id) !== name) continue;
    const record = records.get(id);
    if (record === undefined) continue;
    found[id] = keep(record);
    isEmpty = false;
  }
  return isEmpty ? undefined : found;
}

/** Divides the one object that earlier versions kept. */
export function inBuckets<Record>(records: { [id: string]: Record }): {
  [name: string]: { [id: string]: Record };
} {
  const buckets: { [name: string]: { [id: string]: Record } } = {};
  for (const [id, record] of Object.entries(records)) {
    const name = bucketOf(id);
    buckets[name] ??= {};
    buckets[name][id] = record;
  }
  return buckets;
}
