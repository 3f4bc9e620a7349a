import { decoratorTool } from '../../helpers/decorator-tool';
import type { Rec } from '../../types';
import { toPlainObject } from '../../util/to-plain-object';
import { emit, Socket, socketSymbol } from '../data-handle/main';
import { ReqConfig } from '../fetch/config';

const go = decoratorTool('user');

/** People: their records, states and settings. */
export class User extends Socket {
  readonly GoGetUserInfo = go('GoGetUserInfo', ({ sceneName: _, ...data }: Rec = {}) => {
    const req = new ReqConfig();
    const record = toPlainObject({ if_dept_list: '0', mask: 62914303, ...data, req });
    return this[socketSymbol][emit]({ key: '2008', data: record });
  });
}
