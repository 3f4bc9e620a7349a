import { decoratorTool } from '../../helpers/decorator-tool';
import { isSuccess } from '../../helpers/is-success';
import type { Rec } from '../../types';
import { isRecord } from '../../util/is-record';
import { emit, Socket, socketSymbol } from '../data-handle/main';
import type { GetUserInfoData } from '../interface/user';
import { user } from '../mask/user';
import { getUserInfo } from '../protocol/user';

const go = decoratorTool('user');

export type UserInfoQuery = Omit<GetUserInfoData, 'mask'> & {
  /** Names of the wanted fields; all of them when absent. */
  mask?: readonly string[] | Record<string, unknown>;
  sceneName?: string;
};

/** People: their records, states and settings. */
export class User extends Socket {
  readonly GoGetUserInfo = go('GoGetUserInfo', ({ sceneName, ...data }: UserInfoQuery = {}) => {
    const mask = user.Get(data.mask);
    const readUser = (entry: unknown): Rec => {
      const { uid, datas } = isRecord(entry) ? entry : {};
      return user.GetObj(datas, mask, { uid });
    };
    return this[socketSymbol][emit]({
      key: getUserInfo.key,
      data: getUserInfo.interface({ ...data, mask }),
      fnData: (answer) =>
        isSuccess(answer) && Array.isArray(answer.users)
          ? { ...answer, users: answer.users.map(readUser) }
          : answer,
    });
  });
}
