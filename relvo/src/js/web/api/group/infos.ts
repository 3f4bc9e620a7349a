import { chunk, toString as toText } from 'lodash-es';
import type { Scene } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import { isAnswered } from '../../../helpers/outcome';
import type { Rec } from '../../../types';
import { Cloud } from '../../../util/cloud';
import { records } from '../../../util/records';
import { texts } from '../../../util/texts';
import { other } from '../../const';
import { emit, SELF, type Socket, socketSymbol } from '../../data-handle/main';
import { binIntJsonParse } from '../../data-handle/msg-analysis';
import { GROUPS_AT_ONCE } from '../../interface/group';
import { groupInfo } from '../../mask/group';
import type { FieldNames } from '../../mask/mask-min';
import { getInfo } from '../../protocol/group';

export type GroupsQuery = Scene & {
  group_ids?: readonly string[];
  mask?: FieldNames;
};

/** Notices are records in JSON text; those that a group was made with are plain. */
export const readAnnounce = (announce: unknown): unknown =>
  typeof announce === 'string' && announce.startsWith('{') ? binIntJsonParse(announce) : announce;

/** Groups of other clouds count as external, whatever their own cloud takes them for. */
export const typeOf = (groupId: unknown, type: unknown): unknown =>
  new Cloud(toText(groupId)).isEq() ? type : other.GROUP_TYPE_OUTTER;

/** Copies of the records, each with the address of the picture whose file id stands in `field`. */
export const addAvatarUrls = (facade: Socket, groups: readonly Rec[], field: string) =>
  facade[socketSymbol][SELF].user._getUserAvatarUrls(groups, field);

function readGroup({ group_id, datas }: Rec, mask: number | '0'): Rec {
  const group = groupInfo.GetObj(datas, mask, { id: group_id });
  if (group.announce) group.announce = readAnnounce(group.announce);
  if (groupInfo.isState(mask, 'type')) group.type = typeOf(group_id, group.type);
  return group;
}

/**
 * Groups by id, in as many requests as the server wants. `unanswered` are those of which it has said nothing: the others
 * make a success all the same.
 */
export async function getInfos(facade: Socket, query: GroupsQuery = {}): Promise<Rec> {
  const mask = groupInfo.Get(query.mask);
  const record = getInfo.interface({ group_ids: query.group_ids, mask });
  const parts = chunk(texts(record.group_ids), GROUPS_AT_ONCE);
  const answers = await Promise.all(
    parts.map((group_ids) =>
      facade[socketSymbol][emit]({ key: getInfo.key, data: { ...record, group_ids } }),
    ),
  );
  const answer = answers.find((each) => isSuccess(each)) ?? answers[0];
  const groups = answers
    .flatMap((each) => records(each.groups))
    .map((entry) => readGroup(entry, mask));
  const unanswered = parts.filter((_, at) => !isAnswered(answers[at] ?? {})).flat();
  // The conversation list wants to show soon, and loads the pictures itself later.
  const isHurried = query.sceneName === 'sessionList_ferrow';
  return {
    ...answer,
    unanswered,
    groups: isHurried ? groups : await addAvatarUrls(facade, groups, 'icon'),
  };
}
