import { keyBy, toString as toText } from 'lodash-es';
import { ask, type Scene } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import { isAnswered } from '../../../helpers/outcome';
import { pages } from '../../../helpers/pages';
import type { Rec } from '../../../types';
import { mapInSlices } from '../../../util/in-slices';
import { records } from '../../../util/records';
import { SELF, type Socket, socketSymbol } from '../../data-handle/main';
import type { SyncGroupMemberListData } from '../../interface/group';
import { groupMember } from '../../mask/group';
import { syncGroupMemberList } from '../../protocol/group';

const isPresent = ({ operator_type }: Rec): boolean => ['0', '1'].includes(toText(operator_type));

const readMember = ({ datas, ...member }: Rec): Rec => ({
  ...groupMember.GetObj(datas),
  ...member,
});

/** The users' records of members. Members who have left get none. */
async function usersOf(facade: Socket, members: Rec[], sceneName?: string): Promise<Rec> {
  const uids = members.filter(isPresent).map(({ uid }) => toText(uid));
  if (uids.length === 0) return {};
  const { user } = facade[socketSymbol][SELF];
  return user.GoGetUserInfo({ uids, if_dept_list: '0', sceneName });
}

/**
 * The members that have changed since the caller's version, or all of them (`update_all` "1"). `isPartial`: the server
 * hasn't told everything of them.
 */
export async function syncMembers(
  facade: Socket,
  { sceneName, ...data }: SyncGroupMemberListData & Scene = {},
): Promise<Rec> {
  const next = (answer: Rec) =>
    isSuccess(answer) && answer.continue_type === '1'
      ? { ...data, client_uc: toText(answer.server_uc), begin_id: toText(answer.begin_id) }
      : undefined;
  const askFor = (page: SyncGroupMemberListData) => ask(facade, syncGroupMemberList, page);
  const answers = await pages(await askFor(data), data, next, askFor);
  const last = answers.at(-1) ?? {};
  // Fails as a whole if a page fails: callers would take half a list for the whole one.
  if (!isSuccess(last)) return last;

  // When the list changes between two pages, the server starts again with the whole of it.
  const valid = answers.filter(({ server_uc }) => server_uc === last.server_uc);
  const members = valid.flatMap((answer) => records(answer.members)).map(readMember);
  const isWhole = valid.some(({ update_all }) => update_all === '1');
  const found = await usersOf(facade, members, sceneName);
  // Members without names would stay so: the server tells only what has changed.
  if (!isAnswered(found)) return found;
  const users = keyBy(records(found.users), 'uid');
  const isPartial = records(found.users).some((user) => user.isPartial);
  return {
    ...last,
    update_all: isWhole ? '1' : '0',
    members: await mapInSlices(members, (member) => ({ ...users[toText(member.uid)], ...member })),
    ...(isPartial && { isPartial }),
  };
}
