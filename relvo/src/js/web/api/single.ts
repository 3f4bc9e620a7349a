import { compact, keyBy, xor } from 'lodash-es';
import { ask, type Callback, type Scene } from '../../helpers/ask';
import { decoratorTool } from '../../helpers/decorator-tool';
import { isSuccess } from '../../helpers/is-success';
import type { Rec } from '../../types';
import { records } from '../../util/records';
import { texts } from '../../util/texts';
import { SELF, Socket, type SocketProps, socketSymbol } from '../data-handle/main';
import { Notice, type NoticeOn } from '../data-handle/notice';
import { pulled, sent } from '../data-handle/single';
import type {
  GetMsgReadStatusData,
  MsgData,
  SetMsgReadStatusData,
  SingleSyncMsgData,
} from '../interface/single';
import {
  getMsgReadStatus,
  msg,
  msgNotice,
  msgReadStatusNotice,
  setMsgReadStatus,
  singleSyncMsg,
  userStatusNotice,
} from '../protocol/single';

const go = decoratorTool('single');

/** One-to-one messages, and who has read messages of any kind. */
export class Single extends Socket {
  declare readonly ToMsgNotice: NoticeOn;
  declare readonly ToMsgReadStatusNotice: NoticeOn;
  declare readonly ToUserStatusNotice: NoticeOn;
  readonly monitor = [
    { name: 'ToMsgNotice', protocol: msgNotice, explain: '单聊新消息' },
    { name: 'ToMsgReadStatusNotice', protocol: msgReadStatusNotice, explain: '单聊已读状态' },
    { name: 'ToUserStatusNotice', protocol: userStatusNotice, explain: '用户在线状态' },
  ];

  constructor(props: SocketProps) {
    super(props);
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  readonly GoMsg = go('GoMsg', (data: MsgData, fn?: Callback) =>
    ask(this, msg, data, { fn, fnData: sent }),
  );

  readonly GoSyncMsg = go('GoSyncMsg', (data: SingleSyncMsgData, fn?: Callback) =>
    ask(this, singleSyncMsg, data, { fn, fnData: pulled }),
  );

  readonly GoSetMsgReadStatus = go(
    'GoSetMsgReadStatus',
    (data: SetMsgReadStatusData, fn?: Callback) => ask(this, setMsgReadStatus, data, { fn }),
  );

  /** Who has read messages: counts or user ids, as the server gives them. */
  readonly GoGetMsgReadUids = go('GoGetMsgReadUids', (data: GetMsgReadStatusData, fn?: Callback) =>
    ask(this, getMsgReadStatus, data, { fn }),
  );

  /** The same with the users' records, and those who have not read yet. */
  readonly GoGetMsgReadStatus = go(
    'GoGetMsgReadStatus',
    (data: GetMsgReadStatusData & Scene, fn?: Callback) =>
      ask(this, getMsgReadStatus, data, {
        fn,
        fnData: (answer) => this.#withReaders(answer, data.sceneName),
      }),
  );

  async #withReaders(answer: Rec, sceneName?: string): Promise<Rec> {
    if (!isSuccess(answer) || answer.get_type !== '2') return answer;
    const states = records(answer.read_status_list);
    const found = await this[socketSymbol][SELF].user.GoGetUserInfo({
      uids: states.flatMap(({ total_uids }) => texts(total_uids)),
      mask: ['uid', 'name', 'avatar', 'account'],
      if_dept_list: '0',
      sceneName,
    });
    if (!isSuccess(found)) return answer;

    const users = keyBy(records(found.users), 'uid');
    const recordsOf = (uids: string[]) => compact(uids.map((uid) => users[uid]));
    const read_status_list = states.map((state) => {
      const total = texts(state.total_uids);
      const read = texts(state.uids);
      return {
        ...state,
        total_uids: total.map((uid) => users[uid]),
        uids: recordsOf(read),
        unread_uids: recordsOf(xor(total, read)),
      };
    });
    return { ...answer, read_status_list };
  }
}
