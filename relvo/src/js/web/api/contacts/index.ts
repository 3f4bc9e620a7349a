import { ask, type Callback, type Scene } from '../../../helpers/ask';
import { decoratorTool } from '../../../helpers/decorator-tool';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { records } from '../../../util/records';
import { Socket } from '../../data-handle/main';
import { getCollapse } from '../../fetch/contacts';
import type {
  GetCorpRoleData,
  GetCorpUserPosData,
  GetDeptRelationData,
  GetDeptVisibleData,
  GetUserCorpDeptDataData,
  InCorp,
} from '../../interface/contacts';
import { corpPos, corpRoleInfo, deptInfo } from '../../mask/contacts';
import type { FieldNames } from '../../mask/mask-min';
import * as commands from '../../protocol/contacts';
import { type CorpsQuery, getCorps } from './corps';
import { type DeptsQuery, getAllDepts, getDepts } from './depts';
import { getTreeRows, type TreeQuery } from './tree';
import { getUserDepts, type UserDeptsQuery } from './user-depts';

const go = decoratorTool('contacts');

/** A request whose callers name the wanted fields. */
type Named<Data> = Omit<Data, 'mask'> & Scene & { mask?: FieldNames };

/** The organisation: departments, posts and who stands where. */
export class Contacts extends Socket {
  readonly GoGetDeptAmount = go('GoGetDeptAmount', (query?: InCorp, fn?: Callback) =>
    ask(this, commands.getDeptAmount, query, { fn }),
  );

  readonly GoGetCorpInfo = go('GoGetCorpInfo', (query?: CorpsQuery) => getCorps(this, query));

  /** Departments by id, however many. The callback hears of each request. */
  readonly GoGetDeptInfo = (query?: DeptsQuery, fn?: Callback) =>
    getAllDepts((part) => this._GoGetDeptInfo(part, fn), query);

  readonly _GoGetDeptInfo = go('_GoGetDeptInfo', (query?: DeptsQuery, fn?: Callback) =>
    getDepts(this, query, fn),
  );

  readonly GoGetCorpRole = go(
    'GoGetCorpRole',
    (query: Named<GetCorpRoleData> = {}, fn?: Callback) =>
      ask(this, commands.getCorpRole, { ...query, mask: corpRoleInfo.Get(query.mask) }, { fn }),
  );

  readonly GoGetCorpPos = go('GoGetCorpPos', (query: Named<GetCorpRoleData> = {}) => {
    const readPost = ({ datas }: Rec) => corpPos.GetObj(datas);
    return ask(
      this,
      commands.getCorpPos,
      { ...query, mask: corpPos.Get(query.mask) },
      {
        fnData: (answer) =>
          isSuccess(answer)
            ? { ...answer, post_datas: records(answer.post_datas).map(readPost) }
            : answer,
      },
    );
  });

  readonly GoGetCorpData = go('GoGetCorpData', (query?: TreeQuery, fn?: Callback) =>
    getTreeRows(this, query, fn),
  );

  readonly GoGetUserDeptList = go('GoGetUserDeptList', (query?: UserDeptsQuery) =>
    getUserDepts(this, query),
  );

  readonly GoGetUserCorpDeptData = go('GoGetUserCorpDeptData', (query?: GetUserCorpDeptDataData) =>
    ask(this, commands.getUserCorpDeptData, query),
  );

  readonly GoGetCorpUserPos = go('GoGetCorpUserPos', (query?: GetCorpUserPosData) =>
    ask(this, commands.getCorpUserPos, query),
  );

  readonly GoGetDeptRelation = go(
    'GoGetDeptRelation',
    (query?: GetDeptRelationData, fn?: Callback) =>
      ask(this, commands.getDeptRelation, query, { fn }),
  );

  readonly GoGetCollapse = go('GoGetCollapse', getCollapse);

  readonly GoGetVisibleCollapse = go(
    'GoGetVisibleCollapse',
    (query: Named<GetDeptVisibleData> = {}, fn?: Callback) =>
      ask(this, commands.getDeptVisible, { ...query, mask: deptInfo.Get(query.mask) }, { fn }),
  );
}
