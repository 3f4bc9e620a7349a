import { toString as toText } from 'lodash-es';
import { ask } from '../../helpers/ask';
import { decoratorTool } from '../../helpers/decorator-tool';
import { getNoticeMsg } from '../../helpers/get-notice-msg';
import type { Rec } from '../../types';
import { base64Text } from '../../util/base64-text';
import { isRecord } from '../../util/is-record';
import { records } from '../../util/records';
import { SELF, Socket, type SocketProps, socketSymbol } from '../data-handle/main';
import { decode, msgParse } from '../data-handle/msg-analysis';
import { Notice, type NoticeOn } from '../data-handle/notice';
import { pulled, sent } from '../data-handle/single';
import { getAppMsg, getAppsBadge, getInfo } from '../fetch/application';
import type { AppMsgData, AppSyncMsgData } from '../interface/application';
import * as commands from '../protocol/application';
import type { Single } from './single';

const go = decoratorTool('application');

/** Read states are those of one-to-one messages, asked for this type of conversation. */
const conversation_type = '3';

/** The messages of channels come over HTTP in a form of their own. */
function readWebMessage({ msg_content, ...message }: Rec): Rec {
  return {
    ...message,
    msg: decode(base64Text(toText(msg_content))),
    msg_time: message.update_time,
  };
}

/** Messages and notices of applications. */
export class Application extends Socket {
  declare readonly ToVantryNotice: NoticeOn;
  declare readonly ToMsgNotice: NoticeOn;
  declare readonly ToMsgReadStatusNotice: NoticeOn;
  declare readonly ToTodoNotice: NoticeOn;
  declare readonly ToAliasChangeNotice: NoticeOn;
  readonly monitor = [
    { name: 'ToVantryNotice', protocol: commands.vantryNotice, explain: '团队空间数据变更' },
    {
      name: 'ToMsgNotice',
      protocol: { ...commands.msgNotice, fnData: (push: Rec) => this.#readNotice(push) },
      explain: '应用新消息',
    },
    {
      name: 'ToMsgReadStatusNotice',
      protocol: commands.msgReadStatusNotice,
      explain: '应用已读状态',
    },
    { name: 'ToTodoNotice', protocol: commands.todoNotice, explain: '应用待办变更' },
    { name: 'ToAliasChangeNotice', protocol: commands.aliasChangeNotice, explain: '备注名变更' },
  ];

  constructor(props: SocketProps) {
    super(props);
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  readonly GoSyncMsg = go('GoSyncMsg', (data: AppSyncMsgData) =>
    ask(this, commands.syncMsg, data, { fnData: pulled }),
  );

  readonly GoMsg = go('GoMsg', (data: AppMsgData) =>
    ask(this, commands.msg, data, { fnData: sent }),
  );

  readonly GoGetInfo = go('GoGetInfo', getInfo);

  readonly GoSetMsgReadStatus = go(
    'GoSetMsgReadStatus',
    (data: Parameters<Single['GoSetMsgReadStatus']>[0]) =>
      this.#io.single.GoSetMsgReadStatus({ ...data, conversation_type }),
  );
  readonly GoGetMsgReadUids = go(
    'GoGetMsgReadUids',
    (data: Parameters<Single['GoGetMsgReadUids']>[0]) =>
      this.#io.single.GoGetMsgReadUids({ ...data, conversation_type }),
  );
  readonly GoGetMsgReadStatus = go(
    'GoGetMsgReadStatus',
    (data: Parameters<Single['GoGetMsgReadStatus']>[0]) =>
      this.#io.single.GoGetMsgReadStatus({ ...data, conversation_type }),
  );

  /** Messages of a channel application. */
  readonly GoSyncMsgWeb = go('GoSyncMsgWeb', async (data: Parameters<typeof getAppMsg>[0]) => {
    const { datas, timestamp, ...answer } = await getAppMsg(data);
    return { ...answer, msg_list: records(datas).reverse().map(readWebMessage), time: timestamp };
  });

  readonly GoGetAppsBadge = go('GoGetAppsBadge', getAppsBadge);

  get #io() {
    return this[socketSymbol][SELF];
  }

  async #readNotice(given: Rec): Promise<Rec> {
    msgParse(given, 'push_msg');
    // The server leaves out the content of long notices, and it has to be fetched.
    const push = isRecord(given.push_msg) ? given : await getNoticeMsg(given, this.#io);
    const { push_msg } = push;
    if (!isRecord(push_msg)) return push;
    const { content } = push_msg;
    if (!isRecord(content) || !content.msg_content) return push;
    const msg_content = decode(content.msg_content);
    return { ...push, push_msg: { ...push_msg, content: { ...content, msg_content } } };
  }
}
