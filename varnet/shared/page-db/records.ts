import { type ObservableMap, observe, runInAction } from 'mobx';
import { record } from '../read';
import type { RecordMap } from '../state';
import { bucketIn, bucketOf, inBuckets } from './buckets';
import { Snapshot, type SnapshotParts } from './snapshot';

/** Tells snapshots what changes in the store, whoever changes it. */
export function watcher() {
  let isRestoring = false;
  return {
    /** Puts back what was stored, which needn't be written again. */
    restore(put: () => void): void {
      isRestoring = true;
      try {
        runInAction(put);
      } finally {
        isRestoring = false;
      }
    },
    watch<Value>(map: ObservableMap<string, Value>, changed: (key: string) => void): void {
      observe(map, ({ name }) => {
        if (!isRestoring) changed(name);
      });
    },
  };
}

/** Stored records were this store's own; only a damaged one has lost its id. */
export const readRecords = <Known>(data: unknown, idField = 'id'): Record<string, Known> =>
  Object.fromEntries(
    Object.entries(record(data)).filter(([id, one]) => record(one)[idField] === id),
  ) as Record<string, Known>;

interface KeptRecords<Known> extends Pick<SnapshotParts<unknown>, 'prefix' | 'delay' | 'labels'> {
  /** What of a record outlives the page. */
  kept(known: Known): Known;
  /** The field that holds a record's own id. */
  idField?: string;
}

/** Keeps a map of records in the page database, whoever changes it. */
export function recordSnapshot<Known extends object>(
  records: RecordMap<Known>,
  { kept, idField, ...parts }: KeptRecords<Known>,
): Snapshot<Record<string, Known>> {
  const { restore, watch } = watcher();
  const snapshot = new Snapshot<Record<string, Known>>({
    ...parts,
    pieceOf: (name) => bucketIn(records, name, kept),
    read: (data) => readRecords(data, idField),
    restore: (buckets) =>
      restore(() => {
        for (const bucket of buckets.values()) records.merge(bucket);
      }),
    split: (former) => inBuckets(record(former)),
  });
  watch(records, (id) => snapshot.changed(bucketOf(id)));
  return snapshot;
}
