import { castArray, clone, get, setWith, toString as toText, uniq } from 'lodash-es';
import { ask, type Scene } from '../../../helpers/ask';
import { decoratorTool } from '../../../helpers/decorator-tool';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import type { SocketProps } from '../../data-handle/main';
import { Notice, type NoticeOn } from '../../data-handle/notice';
import { getImgUrls } from '../../fetch/avatar';
import { getImgUrl } from '../../fetch/file';
import type { GetUserInfoAccData, GetUserInfoData, SetUserStatusData } from '../../interface/user';
import type { FieldNames } from '../../mask/mask-min';
import { user, userCorp } from '../../mask/user';
import * as commands from '../../protocol/user';
import { getUserCorps, type UserCorpsQuery } from './corps';
import { enrich, lookUp } from './enrich';
import { UserServices } from './services';

const go = decoratorTool('user');

type UserInfoQuery = Omit<GetUserInfoData, 'mask'> & Scene & { mask?: FieldNames };

type UserInfoAccQuery = Omit<GetUserInfoAccData, 'user_mask' | 'user_corp_mask'> & {
  user_mask?: FieldNames;
  user_corp_mask?: FieldNames;
};

/** People: their records, states and settings. */
export class User extends UserServices {
  declare readonly ToMsgTrainNotice: NoticeOn;
  declare readonly ToStickerNotice: NoticeOn;
  declare readonly ToSetFollowNotice: NoticeOn;
  declare readonly ToDealLaterNotice: NoticeOn;
  readonly monitor = [
    { name: 'ToMsgTrainNotice', protocol: commands.msgTrainNotice, explain: '消息直通车设置' },
    { name: 'ToStickerNotice', protocol: commands.stickerNotice, explain: '收藏表情变更' },
    { name: 'ToSetFollowNotice', protocol: commands.setFollowNotice, explain: '特别关注变更' },
    { name: 'ToDealLaterNotice', protocol: commands.dealLaterNotice, explain: '稍后处理变更' },
  ];

  constructor(props: SocketProps) {
    super(props);
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  /** Users by id, with picture, organisations and departments, as far as the screen shows them. */
  readonly GoGetUserInfo = go(
    'GoGetUserInfo',
    ({ sceneName, ...query }: UserInfoQuery = {}): Promise<Rec> => {
      const { uids = [], if_dept_list = '0' } = query;
      const answer = ask(
        this,
        commands.getUserInfo,
        { ...query, mask: user.Get(query.mask) },
        { fnData: (found, asked) => enrich(this, found, asked, { sceneName, known }) },
      );
      const known = uids.length
        ? lookUp(this, uniq(uids), toText(if_dept_list), sceneName)
        : undefined;
      return answer;
    },
  );

  /** The same by account name or mobile number. */
  readonly GoGetUserInfoAcc = go('GoGetUserInfoAcc', (query: UserInfoAccQuery = {}) =>
    ask(
      this,
      commands.getUserInfoAcc,
      {
        ...query,
        user_mask: user.Get(query.user_mask),
        user_corp_mask: userCorp.Get(query.user_corp_mask),
      },
      { fnData: (answer, asked) => enrich(this, answer, asked) },
    ),
  );

  readonly GoGetUserStatus = go('GoGetUserStatus', (data: { uids?: readonly string[] }) =>
    ask(this, commands.getUserStatus, data),
  );

  readonly GoSetUserStatus = go('GoSetUserStatus', (data?: SetUserStatusData) =>
    ask(this, commands.setUserStatus, data),
  );

  readonly GoGetUserCorpList = go('GoGetUserCorpList', (query?: UserCorpsQuery) =>
    getUserCorps(this, query),
  );

  readonly GoGetUserAvatarUrl = go('GoGetUserAvatarUrl', getImgUrl);
  readonly GoGetUserAvatarUrls = go('GoGetUserAvatarUrls', getImgUrls);

  /** Copies of the records, each with the address of its picture beside the file id at `path`. */
  readonly _getUserAvatarUrls = async (
    list: readonly Rec[],
    path: string | readonly string[],
    name = 'avatar_url',
  ): Promise<Rec[]> => {
    const fidPath = castArray(path);
    const urlPath = [...fidPath.slice(0, -1), name];
    const fids = list.map((record) => get(record, fidPath));
    const answer = await this.GoGetUserAvatarUrls({ fids });
    const urls = isSuccess(answer) && isRecord(answer.datas) ? answer.datas : {};
    return list.map((record, at) =>
      setWith(clone(record), urlPath, toText(urls[toText(fids[at])]), clone),
    );
  };
}
