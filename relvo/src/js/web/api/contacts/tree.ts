import { get, isEmpty, keyBy, mapValues, orderBy, toString as toText, uniq } from 'lodash-es';
import { ask, type Callback, type Scene } from '../../../helpers/ask';
import { isSuccess } from '../../../helpers/is-success';
import type { PlainRecord, Rec, Result } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { SELF, type Socket, socketSymbol } from '../../data-handle/main';
import type { GetCorpDataData } from '../../interface/contacts';
import { getCorpData } from '../../protocol/contacts';

declare global {
  /** Sees every row of the organisation tree; those it gives nothing for are left out. */
  var _wsfd_debug: (row: Rec) => unknown;
}
globalThis._wsfd_debug = (row) => row;

export type TreeQuery = GetCorpDataData & Scene;

const isShown = (row: Rec): boolean =>
  Boolean(globalThis._wsfd_debug(row)) &&
  isRecord(row.sync_data) &&
  !isEmpty(row.sync_data) &&
  row.hide_flag === '0';

/** Row types. The field `info` of a request names them too, and "0" both. */
const DEPT = '1';
const USER = '2';

interface Details {
  type: string;
  /** Path to the id in a row by which its details are looked up. */
  idPath: string;
  /** The field of the row that gets the details. */
  field: string;
  lookUp(ids: string[]): Promise<Result>;
  /** The details of an answer by id. */
  read(answer: Rec): Rec;
}

/** Gives the rows of one type their details, or else the answer of the look-up that failed. */
async function addDetails(rows: Rec[], details: Details): Promise<Result | undefined> {
  const { type, idPath, field, lookUp, read } = details;
  const wanted = rows.filter((row) => row.type === type && get(row, idPath));
  if (wanted.length === 0) return undefined;
  const idOf = (row: Rec) => toText(get(row, idPath));
  const answer = await lookUp(uniq(wanted.map(idOf)));
  if (!isSuccess(answer)) return answer;
  const found = read(answer);
  for (const row of wanted) {
    const known = found[idOf(row)];
    if (known) row[field] = known;
  }
  return undefined;
}

/** Rows of the organisation tree, with what is shown of their departments and users. */
export function getTreeRows(
  facade: Socket,
  { sceneName, ...query }: TreeQuery = {},
  fn?: Callback,
): Promise<Rec> {
  const { contacts, user } = facade[socketSymbol][SELF];
  const fnData = async (answer: Rec, { info }: PlainRecord): Promise<Rec> => {
    if (!isSuccess(answer)) return answer;
    const other_cid = toText(answer.other_cid);
    const rows: Rec[] = records(answer.datas)
      .filter(isShown)
      .map((row) => ({
        ...row,
        other_cid: other_cid || toText(get(answer, 'res.cid')),
        order: Number(row.order),
      }));
    const kinds: Details[] = [
      {
        type: DEPT,
        idPath: 'sync_data.dept_data.dept_id',
        field: 'dept_datas',
        lookUp: (dept_ids) => contacts.GoGetDeptInfo({ dept_ids, other_cid }),
        read: ({ depts }) => mapValues(keyBy(records(depts), 'dept_id'), 'datas'),
      },
      {
        type: USER,
        idPath: 'sync_data.user_data.uid',
        field: 'user_datas',
        lookUp: (uids) => user.GoGetUserInfo({ uids, if_dept_list: '1', other_cid, sceneName }),
        read: ({ users }) => keyBy(records(users), 'uid'),
      },
    ];
    for (const details of kinds.filter(({ type }) => info === '0' || info === type)) {
      const failure = await addDetails(rows, details);
      // Callers must not take half a tree for the whole: after a failure, they keep the tree that
      // they have.
      if (failure) return { ...answer, datas: rows, res: failure.res };
    }
    return { ...answer, datas: orderBy(rows, ['type', 'order'], ['desc', 'asc']) };
  };
  return ask(facade, getCorpData, query, { fn, fnData });
}
