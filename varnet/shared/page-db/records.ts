import { type ObservableMap, observe, runInAction } from 'mobx';
import type { RecordMap } from '../state';
import { isRecord, record } from '../values/read';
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

type Check = (value: unknown) => boolean;

const isPlain: Check = (value) => typeof value !== 'object';
const isText: Check = (value) => typeof value === 'string';
/** Must be a number, since ids and times are calculated with. */
const isNumeric: Check = (value) => isText(value) && /^\d*$/.test(String(value));

function checkOf(like: unknown): Check {
  if (Array.isArray(like)) return Array.isArray;
  if (isRecord(like)) return isMadeLike(like);
  if (like === undefined || like === '') return isText;
  return isText(like) ? isNumeric : isPlain;
}

/**
 * Tells damaged records, which a screen could not draw: where the model, made of an empty answer, has a text,
 * theirs is one too. They may lack fields.
 */
export function isMadeLike(model: object): Check {
  const checks = Object.entries(model).map(([name, like]) => [name, checkOf(like)] as const);
  return (value) =>
    isRecord(value) &&
    checks.every(([name, isRight]) => value[name] === undefined || isRight(value[name]));
}

/** Stored records were this store's own; what is damaged is left out. */
export const readRecords = <Known>(
  data: unknown,
  isWhole: Check,
  idField = 'id',
): Record<string, Known> =>
  Object.fromEntries(
    Object.entries(record(data)).filter(([id, one]) => isWhole(one) && record(one)[idField] === id),
  ) as Record<string, Known>;

interface KeptRecords<Known> extends Pick<SnapshotParts<unknown>, 'prefix' | 'delay' | 'labels'> {
  /** What of a record outlives the page. */
  kept(known: Known): Known;
  /** A record of an empty answer, without the fields that may hold anything. */
  model: object;
  /** The field that holds a record's own id. */
  idField?: string;
}

/** Keeps a map of records in the page database, whoever changes it. */
export function recordSnapshot<Known extends object>(
  records: RecordMap<Known>,
  { kept, model, idField, ...parts }: KeptRecords<Known>,
): Snapshot<Record<string, Known>> {
  const { restore, watch } = watcher();
  const isWhole = isMadeLike(model);
  const snapshot = new Snapshot<Record<string, Known>>({
    ...parts,
    pieceOf: (name) => bucketIn(records, name, kept),
    read: (data) => readRecords(data, isWhole, idField),
    restore: (buckets) =>
      restore(() => {
        for (const bucket of buckets.values()) records.merge(bucket);
      }),
    split: (former) => inBuckets(record(former)),
  });
  watch(records, (id) => snapshot.changed(bucketOf(id)));
  return snapshot;
}
