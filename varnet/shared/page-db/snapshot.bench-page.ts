/*
 * Fills two stores with invented people and conversations and keeps them through real snapshots,
 * one in buckets and one with a piece for each conversation. Three functions on `window` let a
 * bench drive it from outside. `fill` and `write` come first; after a reload the maps are empty,
 * and `read` gets everything back from the page database.
 */
import { runInAction } from 'mobx';
import { fakePage } from '../page/page.fake';
import { recordMap } from '../state';
import { pageDatabase } from '.';
import { bucketIn, bucketOf, inBuckets } from './buckets';
import { Snapshot } from './snapshot';

interface Person {
  uid: string;
  name: string;
  department: { dept: string; depts: string[] }[];
}

interface Message {
  serverId: string;
  msg: { dt: { t: string; v: string }[]; at: string[] };
}

const PEOPLE = 5000;
const CONVERSATIONS = 300;
const WINDOW = 20;

/**
 * Numbers repeat after 80: person 85 has the uid 90000086 and belongs to D5.
 */
const person = (index: number): Person => ({
  uid: String(90_000_001 + index),
  name: `Member ${index} of the organisation`,
  department: [{ dept: `D${index % 80}`, depts: ['Company', 'Division', `Team ${index % 80}`] }],
});

const message = (id: string): Message => ({
  serverId: id,
  msg: { dt: [{ t: '0', v: '会议改到下午三点，请大家准时参加。'.repeat(5) }], at: [] },
});

// Without a user and this preference the snapshots would neither read nor write.
fakePage({ login: { uid: '1' }, mainInfo: { locaIdxDb: true } });

const people = recordMap<Person>();
const windows = recordMap<{ list: Message[] }>();

const peopleSnapshot = new Snapshot<Record<string, Person>>({
  prefix: 'people_',
  delay: 100,
  pieceOf: (name) => bucketIn(people, name, (record) => record),
  read: (data) => data as Record<string, Person>,
  restore: (pieces) =>
    runInAction(() => {
      for (const piece of pieces.values()) people.merge(piece);
    }),
  split: (former) => inBuckets(former as Record<string, Person>),
});

const windowsSnapshot = new Snapshot<{ list: Message[] }>({
  prefix: 'windows_',
  delay: 100,
  pieceOf: (name) => windows.get(name),
  read: (data) => data as { list: Message[] },
  restore: (pieces) => runInAction(() => windows.merge(pieces)),
});

/**
 * One piece for each of the 300 conversations, and 100 buckets for the people: 400 entries.
 */
const PIECES = CONVERSATIONS + 100;

async function countPieces(): Promise<number> {
  const opening = await pageDatabase().openDb();
  if ('error' in opening) throw new Error(opening.error);
  const request = opening.db.transaction('any_store').objectStore('any_store').count();
  return new Promise((resolve) => {
    request.onsuccess = () => resolve(request.result);
  });
}

/** What the bench calls in the page. */
Object.assign(window, {
  fill: () =>
    runInAction(() => {
      for (let index = 0; index < PEOPLE; index += 1) {
        const record = person(index);
        people.set(record.uid, record);
      }
      for (let index = 0; index < CONVERSATIONS; index += 1) {
        // Conversation 3 gets the ids 3000 to 3019, so no two conversations share one.
        const ids = Array.from({ length: WINDOW }, (_, at) => String(index * 1000 + at));
        windows.set(String(index), { list: ids.map(message) });
      }
    }),
  write: async () => {
    // Names are collected in a set, so people of the same bucket cause one write together.
    for (const uid of people.keys()) peopleSnapshot.changed(bucketOf(uid));
    for (const id of windows.keys()) windowsSnapshot.changed(id);
    // `changed` returns nothing to wait for, so the entries on the disk tell when the writing is
    // over.
    while ((await countPieces()) < PIECES) {
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  },
  read: async () => {
    await Promise.all([peopleSnapshot.ready(), windowsSnapshot.ready()]);
    if (people.size + windows.size !== PEOPLE + CONVERSATIONS)
      throw new Error('Records are missing');
  },
});
