import { chunk, difference, toString as toText } from 'lodash-es';
import { ask, type Callback, type Scene } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import { isAnswered } from '../../../helpers/outcome';
import type { Rec, Result } from '../../../types';
import { records } from '../../../util/records';
import { texts } from '../../../util/texts';
import type { Socket } from '../../data-handle/main';
import { DEPTS_AT_ONCE, type GetDeptInfoData } from '../../interface/contacts';
import { deptInfo } from '../../mask/contacts';
import type { FieldNames } from '../../mask/mask-min';
import { getDeptInfo } from '../../protocol/contacts';

export type DeptsQuery = Omit<GetDeptInfoData, 'mask'> & Scene & { mask?: FieldNames };

/** How many people work there, and how many accounts of them are disabled. */
export const COUNTS = ['dept_mem_num', 'fdept_disabled_num'];

/** Departments by id, in one request. */
export function getDepts(facade: Socket, query: DeptsQuery = {}, fn?: Callback): Promise<Rec> {
  const mask = deptInfo.Get(query.mask);
  const readDept = (dept: Rec) => ({ ...dept, datas: deptInfo.GetObj(dept.datas, mask) });
  const fnData = (answer: Rec) =>
    isSuccess(answer) ? { ...answer, depts: records(answer.depts).map(readDept) } : answer;
  return ask(facade, getDeptInfo, { ...query, mask }, { fn, fnData });
}

/**
 * Looks up any number of departments. Those beyond the first `DEPTS_AT_ONCE` are asked for first,
 * in one request, and again if the server leaves some out or says nothing. The result is that of the request for
 * the first ones.
 */
export async function getAllDepts(
  askFor: (query: DeptsQuery) => Promise<Result>,
  query: DeptsQuery = {},
): Promise<Result> {
  const askAbout = (dept_ids: string[]) => askFor({ ...query, dept_ids });
  const ids = texts(query.dept_ids);
  const further = ids.slice(DEPTS_AT_ONCE);
  if (further.length === 0) return askAbout(ids);

  const rest = await askAbout(further);
  const first = await askAbout(ids.slice(0, DEPTS_AT_ONCE));
  const answered = records(rest.depts).map(({ dept_id }) => toText(dept_id));
  const isCut = !isAnswered(rest) || (isSuccess(rest) && further.length > DEPTS_AT_ONCE);
  const missing = isCut ? difference(further, answered) : [];
  const repairs = await Promise.all(chunk(missing, DEPTS_AT_ONCE).map(askAbout));
  return { ...first, depts: [first, rest, ...repairs].flatMap((part) => records(part.depts)) };
}
