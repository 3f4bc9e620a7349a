/*
 * Keeps a copy of the conversation list in the page database and merges it back into the state at
 * the start. The copy is in pieces: one holds the order and the server cursor, the others hold
 * records grouped into buckets by id, so a changed record marks just its own bucket. Writing goes
 * through `pieceOf`, reading through `readPiece` and then `merge`. Since pieces can disagree with
 * each other, `merge` keeps the cursor only if the records are at least as new as their places in
 * the order.
 */
import { mapValues, omit, uniqBy } from 'lodash-es';
import { reaction } from 'mobx';
import { readOwnBody } from '../../../shared/messages/body';
import { cliendDt2dt } from '../../../shared/messages/items';
import { pageDatabase } from '../../../shared/page-db';
import { bucketIn, bucketOf, inBuckets } from '../../../shared/page-db/buckets';
import { isMadeLike, readRecords, watcher } from '../../../shared/page-db/records';
import { Snapshot } from '../../../shared/page-db/snapshot';
import { sessionFormat } from '../../../shared/records';
import type { MessageBody, SessionRecord } from '../../../shared/types';
import { list, number, type Rec, record, text } from '../../../shared/values/read';
import type { States } from '../states';
import { sorted } from './order';
import { removedIds } from './removed-ids';
import type { ListCursor, SessionListEntry } from './state';

/** One piece has the order and the cursor, the others have the records. */
interface Piece {
  sessionInfo: Record<string, SessionRecord>;
  sessionList?: readonly SessionListEntry[];
  uc?: ListCursor;
}

const ORDER = 'list';

/** What a row shows of the last message. */
function keptMessage(msg: SessionRecord['msg']): MessageBody | null {
  if (!msg) return null;
  const { dt, client_dt, r, u } = msg;
  // A message that has just the client's form of its items is stored with them converted, so a
  // restored row reads `dt` in both cases.
  return { dt: dt ?? cliendDt2dt(client_dt), r, u };
}

/** Addresses of pictures run out. */
const kept = (session: SessionRecord): SessionRecord => ({
  ...session,
  avatarUrl: '',
  msg: keptMessage(session.msg),
});

const readEntry = (entry: Rec): SessionListEntry => ({
  id: text(entry.id) ?? '',
  updateTime: text(entry.updateTime) ?? '0',
  topTime: text(entry.topTime) ?? '0',
  sortWeight: number(entry.sortWeight),
});

const readSessions = (data: unknown): Record<string, SessionRecord> => {
  // The record made from an empty entry serves twice: as the shape that stored records are tested
  // against, and as the source of fields that they lack.
  const model = sessionFormat({}, '');
  // Without a last message there is a text in its place.
  const isWhole = isMadeLike({ ...omit(model, 'msg'), countedId: '0', stickMsgs: [] });
  const found = readRecords<SessionRecord>(data, isWhole);
  return mapValues(found, (session) => ({
    ...model,
    ...session,
    msg: session.msg && readOwnBody(session.msg),
  }));
};

function readPiece(data: unknown, name: string): Piece {
  const { sessionInfo, sessionList, uc } = record(data);
  if (name !== ORDER) return { sessionInfo: readSessions(sessionInfo) };
  const { cli_conversation_uc, cli_max_msg_id } = record(uc);
  return {
    sessionInfo: {},
    sessionList: list(sessionList).map((entry) => readEntry(record(entry))),
    uc: {
      cli_conversation_uc: text(cli_conversation_uc),
      cli_max_msg_id: text(cli_max_msg_id),
    },
  };
}

/**
 * Turns a copy that was stored as one record into pieces: the records go into their buckets, and
 * whatever else it had stays under the order's name.
 */
function split(former: unknown): Record<string, unknown> {
  const { sessionInfo, ...order } = record(former);
  const buckets = Object.entries(inBuckets(record(sessionInfo)));
  return {
    [ORDER]: order,
    ...Object.fromEntries(buckets.map(([name, bucket]) => [name, { sessionInfo: bucket }])),
  };
}

/**
 * The list's copy in the page database, so that it stands there before the server has answered.
 * `onRestored` runs after it was read.
 */
export function sessionSnapshot(
  { session: state }: Pick<States, 'session'>,
  onRestored: () => void,
) {
  const { restore, watch } = watcher();

  const snapshot = new Snapshot<Piece>({
    prefix: 'session_data_',
    delay: pageDatabase().sesStoreSetDelay,
    labels: ['SessionData 处理', 'SessionData Save'],
    pieceOf(name) {
      const { sessionInfo, sessionList, sesListUc } = state;
      if (name === ORDER) return { sessionInfo: {}, sessionList, uc: sesListUc };
      // Without a bucket of that name the answer is empty instead of a piece with no records.
      const bucket = bucketIn(sessionInfo, name, kept);
      return bucket && { sessionInfo: bucket };
    },
    read: readPiece,
    split,
    restore(pieces) {
      restore(() => merge([...pieces.values()], pieces.get(ORDER)));
      onRestored();
    },
  });

  /** What came in the meantime is newer than what was stored. */
  function merge(pieces: readonly Piece[], order: Piece | undefined): void {
    const stored = new Map(pieces.flatMap(({ sessionInfo }) => Object.entries(sessionInfo)));
    // `delete` answers whether the id had a stored copy, so this one pass takes removed
    // conversations out of `stored` and collects those that were really there. The list of removed
    // ids then shrinks to these.
    const removed = removedIds.get().filter((id) => stored.delete(id));
    removedIds.set(removed);
    // Marks the buckets that still contain removed conversations, so that they are written again
    // without them.
    for (const id of removed) snapshot.changed(bucketOf(id));
    for (const [id, session] of stored) {
      state.sessionInfo.set(id, filledUp(state.sessionInfo.get(id), session));
    }

    const here = new Set(state.sessionList.map(({ id }) => id));
    const listed = uniqBy(order?.sessionList, 'id').filter(({ id }) => !removed.includes(id));
    // A place needs a record to go with it, and a conversation that is already listed keeps its
    // present place.
    const added = listed.filter(({ id }) => stored.has(id) && !here.has(id));
    state.sessionList = sorted([...state.sessionList, ...added]);
    // With a record missing or older than its place, only the whole list helps.
    const isWhole = listed.every(
      ({ id, updateTime }) => Number(stored.get(id)?.updateTime) >= Number(updateTime),
    );
    // An empty cursor makes up for pieces that don't match: a place at 1700000005 whose record
    // says 1700000003 fails the test, and so does a place without a record, as NaN compares false.
    // Removed conversations were filtered out before and don't count against it.
    state.sesListUc = isWhole ? { ...order?.uc } : {};
  }

  watch(state.sessionInfo, (id) => snapshot.changed(bucketOf(id)));
  // The array is new at each run, so replacing either the list or the cursor marks the order as
  // changed.
  reaction(
    () => [state.sessionList, state.sesListUc],
    () => snapshot.changed(ORDER),
  );

  return snapshot;
}

/**
 * What is known now wins. An empty title or avatar is filled from the copy, but an empty
 * `stickMsgs` list stays, because there just null and undefined give way.
 */
const filledUp = (known: SessionRecord | undefined, stored: SessionRecord): SessionRecord =>
  known
    ? {
        ...known,
        title: known.title || stored.title,
        avatar: known.avatar || stored.avatar,
        stickMsgs: known.stickMsgs ?? stored.stickMsgs,
      }
    : stored;

export type SessionSnapshot = ReturnType<typeof sessionSnapshot>;
