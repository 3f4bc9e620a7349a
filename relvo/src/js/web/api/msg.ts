/*
 * Offers what can be done to messages after sending: edit, recall, mark, stick and ask who has
 * read them. Requests go out in three ways: through `ask` with a protocol, through the `Single` of
 * the same connection, or through a function of the fetch module. A recall is built as an edit and
 * takes the same path as one. Pushes from the server arrive through the notices that the
 * constructor sets up.
 */
import { mapValues, omit, pick, toString as toText } from 'lodash-es';
import { ask, type Callback } from '../../helpers/ask';
import { decoratorTool } from '../../helpers/decorator-tool';
import { isSuccess } from '../../helpers/is-success';
import type { Leaf, Rec } from '../../types';
import { isRecord } from '../../util/is-record';
import { records } from '../../util/records';
import { msgStatus, msgType } from '../const';
import { SELF, Socket, type SocketProps, socketSymbol } from '../data-handle/main';
import { decode, msgParse } from '../data-handle/msg-analysis';
import { Notice, type NoticeOn } from '../data-handle/notice';
import * as fetch from '../fetch/msg';
import type { EmojiReplyMsgData, GetAtMsgReadStatusData, SetMsgData } from '../interface/msg';
import {
  emojiReplyMsg,
  getAtMsgReadStatus,
  msgStickNotice,
  setMsg,
  transferNoticeArriving,
} from '../protocol/msg';
import type { Single } from './single';

const go = decoratorTool('msg');

type RevokeMsgData = {
  object_id?: Leaf;
  conv_type?: Leaf;
  cli_msg_id?: Leaf;
  modify_msg_id?: Leaf;
  modify_msg_order?: Leaf;
  /** The body of the message to recall. */
  msg: Rec;
};

/**
 * Drops these four fields from one level only; a value that is no record passes unchanged.
 */
const withoutDisplay = (fields: unknown) =>
  isRecord(fields) ? omit(fields, ['dynamic', 'hd', 'ft', 'tip']) : fields;

/** What the sender may take up again after a recall. */
function draftOf({ r, u, dt, at, rf }: Rec): string {
  // The fields to drop lie inside each part of an item, so `{ text: { content: 'a', hd: 1 } }`
  // becomes `{ text: { content: 'a' } }`.
  const items = records(dt).map((item) => mapValues(item, withoutDisplay));
  // `at` and `rf` are left out when empty, and `JSON.stringify` leaves out `r` and `u` when they
  // are undefined.
  return JSON.stringify({ r, u, dt: items, ...(at ? { at } : {}), ...(rf ? { rf } : {}) });
}

/** What can be done to messages that were sent. */
export class Msg extends Socket {
  /**
   * `declare` gives a type but creates no field; the event itself comes with the `Notice` made in
   * the constructor.
   */
  declare readonly ToTransferNoticeArriving: NoticeOn;
  declare readonly ToMsgStickNotice: NoticeOn;
  readonly monitor = [
    {
      name: 'ToTransferNoticeArriving',
      protocol: {
        ...transferNoticeArriving,
        fnData: (push: Rec) => msgParse(push, 'notice'),
      },
      explain: '点对点透传',
    },
    { name: 'ToMsgStickNotice', protocol: msgStickNotice, explain: '消息置顶' },
  ];

  constructor(props: SocketProps) {
    super(props);
    // Has to follow `super`: the field initialisers run right after it, and `monitor` is unset
    // until then.
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  /** Replaces the content of a message by new items. */
  readonly GoSetMsg = go('GoSetMsg', (data: SetMsgData) =>
    ask(this, setMsg, data, {
      // The new content is decoded from what was sent, not from the answer. A failed answer goes
      // back as it is, without `msg`.
      fnData: (answer, { modify_msg_content }) =>
        isSuccess(answer) ? { ...answer, msg: decode(modify_msg_content) } : answer,
    }),
  );

  /** Changes a message by content that the caller wrote: emoji replies, edits and marks. */
  readonly GoEmojiReplyMsg = go('GoEmojiReplyMsg', (data: EmojiReplyMsgData) =>
    ask(this, emojiReplyMsg, {
      ...data,
      modify_status: toText(data.modify_status) || msgStatus.MODIFY,
    }),
  );

  /**
   * `#single` is read at each call, so the `Single` need not exist yet when this object is built.
   */
  readonly GoSetMsgReadStatus = go(
    'GoSetMsgReadStatus',
    (...args: Parameters<Single['GoSetMsgReadStatus']>) => this.#single.GoSetMsgReadStatus(...args),
  );
  readonly GoGetMsgReadUids = go(
    'GoGetMsgReadUids',
    (...args: Parameters<Single['GoGetMsgReadUids']>) => this.#single.GoGetMsgReadUids(...args),
  );
  readonly GoGetMsgReadStatus = go(
    'GoGetMsgReadStatus',
    (...args: Parameters<Single['GoGetMsgReadStatus']>) => this.#single.GoGetMsgReadStatus(...args),
  );

  readonly GoGetAtMsgReadStatus = go(
    'GoGetAtMsgReadStatus',
    (data: GetAtMsgReadStatusData, fn?: Callback) => ask(this, getAtMsgReadStatus, data, { fn }),
  );

  /** Replaces a message by the line that it was recalled. */
  readonly GoRevokeMsg = go('GoRevokeMsg', ({ msg, ...data }: RevokeMsgData) => {
    // A body without a sender record still gives a valid request, with name and uid undefined.
    const sender = isRecord(msg.u) ? msg.u : {};
    // Going through `GoSetMsg` means that the answer also carries the decoded line as `msg`.
    // `pick` keeps any other field of the caller out of the request. The time is in whole seconds,
    // as text: 1700000000499 ms gives '1700000000'.
    return this.GoSetMsg({
      ...pick(data, ['object_id', 'conv_type', 'cli_msg_id', 'modify_msg_id', 'modify_msg_order']),
      modify_status: msgStatus.RECALL,
      modify_msg_type: msgType.TIPS,
      old_msg: { u: sender, r: isRecord(msg.r) ? msg.r : undefined },
      new_msg: {
        key: 'tips',
        event: 'recallMsg',
        // How long the sender may take the text up again is counted from here.
        recallTime: String(Math.round(Date.now() / 1000)),
        notify: draftOf(msg),
        receiver: [{ name: sender.n, uid: sender.uid }],
      },
    });
  });

  /**
   * From here on the fetch functions are wrapped as they are, and use nothing of this object.
   */
  readonly GoActionMsg = go('GoActionMsg', fetch.actionMsg);
  readonly GoStickMessage = go('GoStickMessage', fetch.stickMessage);
  readonly GoCancelStickMessage = go('GoCancelStickMessage', fetch.cancelStickMessage);
  readonly GoGetStickMessage = go('GoGetStickMessage', fetch.getStickMessage);
  readonly GoGetPinMsgs = go('GoGetPinMsgs', fetch.getPinMsgs);
  readonly GoGetCallListOffline = go('GoGetCallListOffline', fetch.getCallListOffline);
  readonly GoGetCallListMissed = go('GoGetCallListMissed', fetch.getCallListMissed);
  readonly GoGetCallList = go('GoGetCallList', fetch.getCallList);
  readonly GoResponseCall = go('GoResponseCall', fetch.responseCall);
  readonly GoCreateCall = go('GoCreateCall', fetch.createCall);
  readonly GoTransFile2Korrin = go('GoTransFile2Korrin', fetch.transFile2Korrin);

  get #single(): Single {
    return this[socketSymbol][SELF].single;
  }
}
