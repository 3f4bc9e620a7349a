import ondrel from 'ondrel';
import { codeOf } from '../../../shared/answers/answer';
import type { Lookup } from '../../../shared/answers/changes';
import { CONSTANTS } from '../../../shared/app-config';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../io';

/** The server's codes for a group that the user isn't in any more. */
const ENDS = [CONSTANTS.GROUP_STATUS_kick, CONSTANTS.GROUP_STATUS_DISBAND].map(Number);
const OUT = '0';

/** Whether a change of a group is done, as the server's record of the group tells. */
export const byRecord = (
  group_id: string,
  isDone: (group: Rec) => ReturnType<Lookup['isDone']>,
): Lookup => ({
  ask: () => io().group.GoGetInfo({ group_id }),
  isDone: (answer) => isDone(record(answer.datas)),
});

/** Whether the user has left a group, or it is gone. */
export const byAbsence = (group_id: string): Lookup => ({
  async ask() {
    const answer = await io().group.GoGetInfo({ group_id });
    const isGone = ENDS.includes(codeOf(answer));
    return isGone ? { err_code: ondrel.SUCCESS, datas: { in_group: OUT } } : answer;
  },
  isDone: ({ datas }) => text(record(datas).in_group) === OUT,
});

/** Finds out by the group's members and their roles whether a change is done. */
export const byMembers = (
  group_id: string,
  isDone: (roles: ReadonlyMap<string, unknown>) => boolean,
): Lookup => ({
  ask: () => io().group.GoSyncGroupMemberList({ group_id, client_uc: '0', uc_verify: '0' }),
  isDone(answer) {
    const members = list(answer.members).map(record);
    return isDone(new Map(members.map(({ uid, memtype }) => [text(uid) ?? '', text(memtype)])));
  },
});
