import { ask, type Scene } from '../../helpers/ask';
import { decoratorTool } from '../../helpers/decorator-tool';
import { isSuccess } from '../../helpers/is-success';
import { isRecord } from '../../util/is-record';
import { records } from '../../util/records';
import { Socket } from '../data-handle/main';
import { getConfig } from '../fetch/corp';
import type { Member } from '../interface/corp';
import { user, userCorp } from '../mask/corp';
import type { FieldNames } from '../mask/mask-min';
import { getCorpUserInfo } from '../protocol/corp';

const go = decoratorTool('corp');

type CorpUsersQuery = Scene & {
  users?: readonly Member[];
  info_mask?: FieldNames;
  user_corp_mask?: FieldNames;
};

/** Members and settings of organisations. */
export class Corp extends Socket {
  readonly GoGetConfig = go('GoGetConfig', getConfig);

  readonly GoGetCorpUserInfo = go('GoGetCorpUserInfo', (query: CorpUsersQuery) => {
    const info_mask = user.Get(query.info_mask);
    const user_corp_mask = userCorp.Get(query.user_corp_mask);
    const readDatas = (datas: unknown) => {
      if (!isRecord(datas)) throw new Error('a member without data');
      return user.GetObj(datas.datas, info_mask);
    };
    return ask(
      this,
      getCorpUserInfo,
      { ...query, info_mask, user_corp_mask },
      {
        fnData: (answer) => {
          if (!isSuccess(answer)) return answer;
          const users = records(answer.users).map((member) => ({
            ...member,
            info_datas: readDatas(member.info_datas),
          }));
          return { ...answer, users };
        },
      },
    );
  });
}
