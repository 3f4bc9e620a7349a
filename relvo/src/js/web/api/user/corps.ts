import { chunk, toString as toText } from 'lodash-es';
import { ask } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import { isAnswered } from '../../../helpers/outcome';
import type { Leaf, PlainRecord, Rec } from '../../../types';
import { mapInSlices } from '../../../util/in-slices';
import { records } from '../../../util/records';
import { SELF, type Socket, socketSymbol } from '../../data-handle/main';
import type { FieldNames } from '../../mask/mask-min';
import { userCorp } from '../../mask/user';
import { getUserCorpInfo } from '../../protocol/user';

export type UserCorpsQuery = {
  uids?: readonly string[];
  mask?: FieldNames;
  /** "1" adds the departments. */
  if_dept_list?: Leaf;
};

/** A user in one of his organisations, with the record that says so. */
type Place = { uid: string; cid: string; entry: Rec };

const keyOf = ({ uid, cid }: Rec) => `${toText(uid)} ${toText(cid)}`;

/** How many members one request may name. The server says it with each answer, also when it refuses too many. */
let membersAtOnce = Number.POSITIVE_INFINITY;

/** Nothing stands for those of whom the server has said nothing. */
async function membersAt(facade: Socket, places: Place[]): Promise<(Rec | undefined)[]> {
  const answers = chunk(places, membersAtOnce).map(async (part) => {
    const answer = await facade[socketSymbol][SELF].corp.GoGetCorpUserInfo({
      users: part.map(({ cid, uid }) => ({ cid, uid })),
      info_mask: ['uid'],
      user_corp_mask: ['cid'],
    });
    if (Number(answer.data_limit) > 0) membersAtOnce = Number(answer.data_limit);
    if (isSuccess(answer)) return records(answer.users);
    if (part.length > membersAtOnce) return membersAt(facade, part);
    return isAnswered(answer) ? [] : [undefined];
  });
  return (await Promise.all(answers)).flat();
}

/** Adds what the organisations are called, and who is hidden there. Answers whether the server has told it. */
async function addNames(facade: Socket, places: Place[]): Promise<boolean> {
  const answered = await membersAt(facade, places);
  const members = answered.filter((member) => member !== undefined);
  const known = new Map(members.map((member) => [keyOf(member), member]));
  for (const place of places) {
    const member = known.get(keyOf(place));
    if (!member) continue;
    place.entry.name = toText(member.corp_name);
    place.entry.hide_flag = toText(member.hide_flag);
  }
  return members.length === answered.length;
}

async function addDepartments(facade: Socket, { uid, cid, entry }: Place): Promise<boolean> {
  const { contacts } = facade[socketSymbol][SELF];
  const answer = await contacts.GoGetUserDeptList({ corp_user: { uid, cid } });
  if (isSuccess(answer)) entry.dept_list = answer.dept_list;
  return isAnswered(answer) && !answer.isPartial;
}

/**
 * The organisations of users, and where they stand in each. Robots have none. `isPartial`: the server hasn't told all.
 */
export function getUserCorps(facade: Socket, query: UserCorpsQuery = {}): Promise<Rec> {
  const mask = userCorp.Get(query.mask);
  const fnData = async (answer: Rec, { if_dept_list }: PlainRecord): Promise<Rec> => {
    if (!isSuccess(answer)) return answer;
    const user_infos = await mapInSlices(records(answer.user_infos), (user) => ({
      ...user,
      uid: toText(user.uid),
      infos: records(user.infos).map(({ datas }) => userCorp.GetObj(datas)),
    }));
    const places = user_infos.flatMap(({ uid, infos }) =>
      infos.filter(({ cid }) => cid).map((entry) => ({ uid, cid: toText(entry.cid), entry })),
    );
    const departments = if_dept_list === '1' ? places : [];
    const added = await Promise.all([
      addNames(facade, places),
      ...departments.map((place) => addDepartments(facade, place)),
    ]);
    return { ...answer, user_infos, ...(added.includes(false) && { isPartial: true }) };
  };
  return ask(facade, getUserCorpInfo, { ...query, mask }, { fnData });
}
