import { keyBy, toString as toText } from 'lodash-es';
import { ask } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import { pages } from '../../../helpers/pages';
import type { Rec } from '../../../types';
import { records } from '../../../util/records';
import { other } from '../../const';
import type { Socket } from '../../data-handle/main';
import type { GetListUcData } from '../../interface/group';
import { getCloudListData, getList } from '../../protocol/group';
import { addAvatarUrls } from './infos';

const nextPage = (answer: Rec): GetListUcData | undefined =>
  isSuccess(answer) && answer.continue_type === '1'
    ? { client_uc: toText(answer.server_uc), begin_id: toText(answer.begin_id) }
    : undefined;

/** The list knows little of groups that another cloud keeps. */
async function completeForeign(facade: Socket, groups: Rec[]): Promise<Rec[]> {
  const group_ids = groups
    .filter(({ group_type }) => group_type === other.GROUP_TYPE_OUTTER)
    .map(({ group_id }) => toText(group_id));
  if (group_ids.length === 0) return groups;
  const answer = await ask(facade, getCloudListData, { group_ids });
  const found = keyBy(records(answer.groups), 'group_id');
  return groups.map((group) => ({
    ...group,
    ...found[toText(group.group_id)],
    group_type: group.group_type,
  }));
}

/** All groups of the user, the last of the server's list first. Pages that fail are left out. */
export async function getAllGroups(facade: Socket, cursor: GetListUcData = {}): Promise<Rec> {
  const askFor = (page: GetListUcData) => ask(facade, getList, page);
  const first = await askFor(cursor);
  if (!isSuccess(first)) return first;
  const answers = await pages(first, cursor, nextPage, askFor);
  const listed = answers
    .filter((answer) => isSuccess(answer))
    .flatMap((each) => records(each.groups));
  const groups = await completeForeign(facade, listed.reverse());
  return { ...first, groups: await addAvatarUrls(facade, groups, 'group_icon') };
}
