import { sortBy, uniqBy } from 'lodash-es';
import { isLost, isResSuccess } from '../../../shared/answers/answer';
import type { FreshAnswers } from '../../../shared/answers/fresh-answers';
import { Latest } from '../../../shared/answers/latest';
import { missing } from '../../../shared/answers/missing';
import { sharedRequests } from '../../../shared/answers/shared-requests';
import { loginText, mainState } from '../../../shared/page';
import { list, type Rec, record, shortText, text } from '../../../shared/values/read';
import { io } from '../io';
import type { GroupRecords } from './records';
import type { GroupSnapshots } from './snapshot';
import type { GroupMemberRecord } from './state';

const SCENE = 'groupMembers_ferrow';
const PRESENT = ['0', '1'];

/** Proves to the server that the list behind a counter is still complete. */
const checksumOf = (members: readonly GroupMemberRecord[]): string =>
  String(members.reduce((sum, { uid }) => sum + (/^\d+$/.test(uid) ? BigInt(uid) : 0n), 0n));

const readMember = (value: unknown): GroupMemberRecord[] => {
  const member = record(value);
  const uid = text(member.uid);
  return uid ? [{ ...member, uid, name: shortText(member.name) }] : [];
};

/**
 * Applies the server's changes: people who left go, and new or changed ones stand behind the
 * others.
 */
function withChanges(
  members: readonly GroupMemberRecord[],
  changes: readonly GroupMemberRecord[],
): GroupMemberRecord[] {
  const byUid = new Map(members.map((member) => [member.uid, member]));
  for (const change of changes) {
    byUid.delete(change.uid);
    if (PRESENT.includes(text(change.operator_type) ?? '')) byUid.set(change.uid, change);
  }
  return [...byUid.values()];
}

/** The owner, then the managers, then everybody else. */
const inRanks = (members: readonly GroupMemberRecord[]): GroupMemberRecord[] =>
  sortBy(uniqBy(members, 'uid'), ({ memtype }) => Number(memtype));

/** A person may have a new picture since the list was read. */
function withPictures(members: readonly GroupMemberRecord[]): readonly GroupMemberRecord[] {
  const users = mainState()?.userInfo.userInfo;
  return members.map((member) => {
    const avatar = users?.get(member.uid)?.avatar;
    return avatar && avatar !== member.avatar ? { ...member, avatar } : member;
  });
}

/** Asks the server what has changed since the known list. */
async function askForChanges(records: GroupRecords, group_id: string) {
  const known = records.membersOf(group_id);
  const client_uc = known.members.length > 0 ? known.counter : '0';
  const answer: Rec = await io().group.GoSyncGroupMemberList({
    group_id,
    client_uc,
    uc_verify: client_uc === '0' ? '0' : checksumOf(known.members),
    sceneName: SCENE,
  });
  return { ...known, client_uc, answer };
}

/** Keeps the lists of members in step with the server, which tells what has changed in one. */
export function groupMembers(records: GroupRecords, snapshots: GroupSnapshots, news: FreshAnswers) {
  const answers = new Latest(() => loginText('uid'));

  const sync = sharedRequests(async (id: string): Promise<readonly GroupMemberRecord[]> => {
    const counts = answers.join();
    const asked = await news.ask(() => askForChanges(records, id), id);
    const { members, counter, client_uc, answer } = asked.answer;
    if (!counts()) return members;
    if (isLost(answer) || answer.isPartial) unanswered.add(id);
    else unanswered.drop(id);
    if (!isResSuccess(answer)) return members;
    const now = records.membersOf(id);
    // A later request was answered first: these changes belong to an older list.
    if (now.counter !== counter) return now.members;
    const changes = list(answer.members).flatMap(readMember);
    const given = text(answer.server_uc) ?? '';
    // The server tells again only what has changed since the counter.
    const isNewer = given !== '' && given !== client_uc && !answer.isPartial;
    const isWhole = text(answer.update_all) === '1' && changes.length > 0;
    const next =
      changes.length === 0 ? members : inRanks(isWhole ? changes : withChanges(members, changes));
    if (isNewer || changes.length > 0) records.setMembers(id, next, isNewer ? given : undefined);
    // The count comes from the list: notices don't always tell it, and an older one may arrive
    // after the list.
    if (next.length > 0) records.mergeGroupInfo(id, { number: String(next.length) });
    return next;
  }, news);

  const unanswered = missing('members', async (ids) => {
    const left = new Set<string>();
    for (const id of ids) {
      // `sync` notes those that fail again.
      unanswered.drop(id);
      await sync(id);
      if (unanswered.has(id)) left.add(id);
    }
    return [...left];
  });

  return {
    /** With `useCache` a list that is known is good enough. */
    async syncGroupMemberList(id: string, useCache = false): Promise<readonly GroupMemberRecord[]> {
      await snapshots.idxDbReady();
      const { members } = records.membersOf(id);
      if (members.length > 0 && useCache) return withPictures(members);
      return withPictures(await sync(id));
    },
  };
}
