/*
 * Keeps copies of groups and member lists in the page database, so that a start can show them
 * before the server answers. Changes in the observable maps mark what has to be saved, and
 * restored lists go back through the records. A member list and its counter are saved as one
 * piece, because a counter means nothing without the list it belongs to.
 */
import { omit } from 'lodash-es';
import { pageDatabase } from '../../../shared/page-db';
import { recordSnapshot, watcher } from '../../../shared/page-db/records';
import { Snapshot } from '../../../shared/page-db/snapshot';
import { groupInfoFormat } from '../../../shared/records';
import { list, type Rec, record, text } from '../../../shared/values/read';
import type { States } from '../states';
import type { GroupRecords } from './records';
import type { GroupInfo, GroupMemberRecord } from './state';

/** The members of one group. */
interface Members {
  members: readonly GroupMemberRecord[];
  counter: string;
}

/** Longer lists are asked for anew rather than read at every start. */
const LONGEST_LIST = 5000;
const COUNTER = '_uc';

/** Addresses of pictures run out. */
const kept = ({ avatarUrl: _, reqTs: __, ...group }: GroupInfo): GroupInfo => group;

/** Earlier versions kept lists and counters side by side. */
function splitMembers(former: Rec): Record<string, unknown> {
  // Turns { "5": [...], "5_uc": "17" } into { "5": { members: [...], counter: "17" } }.
  const ids = Object.keys(former).filter((key) => !key.endsWith(COUNTER));
  return Object.fromEntries(
    ids.map((id) => [id, { members: former[id], counter: former[id + COUNTER] }]),
  );
}

function readMembers(data: unknown): Members | undefined {
  const { members, counter } = record(data);
  const known = list(members) as GroupMemberRecord[];
  // One member without a uid spoils the whole copy: the counter vouches for a complete list, and
  // later changes are matched by uid.
  const isWhole = known.every((member) => text(record(member).uid));
  // A list of 5000 is still read, one of 5001 isn't.
  if (known.length === 0 || known.length > LONGEST_LIST || !isWhole) return undefined;
  return { members: known, counter: text(counter) || '0' };
}

/** The copies of groups and member lists in the page database. */
export function groupSnapshots({ group: state }: Pick<States, 'group'>, records: GroupRecords) {
  const { restore, watch } = watcher();
  const infos = recordSnapshot(state.groupInfo, {
    prefix: 'group_info_',
    delay: pageDatabase().giStoreSetDelay,
    labels: ['GroupInfo 处理', 'GroupInfo Save'],
    model: omit(groupInfoFormat({}), 'notice'),
    kept,
  });

  const members = new Snapshot<Members>({
    prefix: 'group_user_',
    delay: pageDatabase().guStoreSetDelay,
    labels: ['GroupMembers 处理', 'GroupMembers Save'],
    // An empty list yields no piece, just as `readMembers` takes none back.
    pieceOf(id) {
      const known = records.membersOf(id);
      return known.members.length > 0 ? known : undefined;
    },
    read: readMembers,
    restore: (groups) =>
      restore(() => {
        for (const [id, known] of groups) {
          // A list that is already in the state arrived while the copy was being read, so the copy
          // must not replace it.
          if (!state.groupMembers.has(id)) records.setMembers(id, known.members, known.counter);
        }
      }),
    split: (former) => splitMembers(record(former)),
  });

  // The keys "5" and "5_uc" both report group "5", so a change of either the list or its counter
  // saves the pair.
  watch(state.groupMembers, (key) => members.changed(key.replace(COUNTER, '')));

  return {
    restart: () => Promise.all([infos.restart(), members.restart()]),
    idxDbReady: async (): Promise<void> => {
      await Promise.all([infos.ready(), members.ready()]);
    },
  };
}

export type GroupSnapshots = ReturnType<typeof groupSnapshots>;
