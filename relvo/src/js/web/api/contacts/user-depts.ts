import { findLast, toString as toText } from 'lodash-es';
import { ask, type Scene } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import { isAnswered } from '../../../helpers/outcome';
import type { PlainRecord, Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { SELF, type Socket, socketSymbol } from '../../data-handle/main';
import type { GetUserDeptListData } from '../../interface/contacts';
import { getUserDeptList } from '../../protocol/contacts';
import { COUNTS } from './depts';

export type UserDeptsQuery = GetUserDeptListData & Scene & { showDepartmentNumbers?: boolean };

type Io = Socket[typeof socketSymbol][typeof SELF];

/**
 * Adds the user's posts, and each department in words: "Company-Centre-Team(Engineer)". Answers whether the server has
 * told them.
 */
async function addPosts(depts: Rec[], asked: Promise<Rec>): Promise<boolean> {
  const answer = await asked;
  if (!isSuccess(answer)) return isAnswered(answer);
  const posts = records(answer.results).flatMap(({ pos_datas }) => records(pos_datas));
  for (const dept of depts) {
    const post = findLast(posts, { dept_id: dept.dept_id }) ?? {};
    const names = records(dept.depts).map(({ dept_name }) => toText(dept_name));
    const title = post.pos_name ? `(${toText(post.pos_name)})` : '';
    dept.pos_text = names.reverse().join('-') + title;
    dept.pos_info = post;
  }
  return true;
}

async function addCounts(io: Io, depts: Rec[]): Promise<void> {
  const dept_ids = depts.map(({ dept_id }) => toText(dept_id));
  const answer = await io.contacts.GoGetDeptInfo({ dept_ids, mask: COUNTS });
  if (!isSuccess(answer)) return;
  for (const { dept_id, datas } of records(answer.depts)) {
    const dept = findLast(depts, { dept_id });
    if (!dept || !isRecord(datas)) continue;
    for (const name of COUNTS) dept[name] = datas[name];
  }
}

/** The departments of a user, each with the chain above it. */
export function getUserDepts(
  facade: Socket,
  { showDepartmentNumbers, ...query }: UserDeptsQuery = {},
): Promise<Rec> {
  const io = facade[socketSymbol][SELF];
  const askPosts = (corp_user: unknown) =>
    io.contacts.GoGetCorpUserPos({ corp_users: [corp_user] });
  // The contacts screen names no posts.
  const hasPosts = query.sceneName !== 'contacts_ferrow';
  const posts = hasPosts && query.corp_user ? askPosts(query.corp_user) : undefined;
  const fnData = async (answer: Rec, { corp_user }: PlainRecord): Promise<Rec> => {
    const depts = isSuccess(answer) ? records(answer.dept_list) : [];
    if (depts.length === 0) return answer;
    const isPartial = hasPosts && !(await addPosts(depts, posts ?? askPosts(corp_user)));
    if (showDepartmentNumbers) await addCounts(io, depts);
    return { ...answer, dept_list: depts, ...(isPartial && { isPartial }) };
  };
  return ask(facade, getUserDeptList, query, { fnData });
}
