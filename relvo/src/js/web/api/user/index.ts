import { ask } from '../../../helpers/ask';
import { decoratorTool } from '../../../helpers/decorator-tool';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import type { SocketProps } from '../../data-handle/main';
import { Notice, type NoticeOn } from '../../data-handle/notice';
import type { GetUserInfoData, SetUserStatusData } from '../../interface/user';
import { user } from '../../mask/user';
import * as commands from '../../protocol/user';
import { UserServices } from './services';

const go = decoratorTool('user');

export type UserInfoQuery = Omit<GetUserInfoData, 'mask'> & {
  /** Names of the wanted fields; all of them when absent. */
  mask?: readonly string[] | Record<string, unknown>;
  sceneName?: string;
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

  readonly GoGetUserInfo = go('GoGetUserInfo', (query: UserInfoQuery = {}) => {
    const mask = user.Get(query.mask);
    const readUser = (entry: unknown): Rec => {
      const { uid, datas } = isRecord(entry) ? entry : {};
      return user.GetObj(datas, mask, { uid });
    };
    return ask(
      this,
      commands.getUserInfo,
      { ...query, mask },
      {
        fnData: (answer) =>
          isSuccess(answer) && Array.isArray(answer.users)
            ? { ...answer, users: answer.users.map(readUser) }
            : answer,
      },
    );
  });

  readonly GoGetUserStatus = go('GoGetUserStatus', (data: { uids?: readonly string[] }) =>
    ask(this, commands.getUserStatus, data),
  );

  readonly GoSetUserStatus = go('GoSetUserStatus', (data?: SetUserStatusData) =>
    ask(this, commands.setUserStatus, data),
  );
}
