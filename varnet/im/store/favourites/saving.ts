/*
 * Brings messages into the form that the server keeps and saves them as one favourite. Nothing is
 * sent unless the conversation is given and each message can be converted. The result is undefined
 * when the saving was refused beforehand, and otherwise tells whether it worked; a toast says so
 * in each case.
 */
import { isEqual, sortBy } from 'lodash-es';
import { action } from 'mobx';
import { isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { getText } from '../../../shared/lang';
import { filterDtInvalidField } from '../../../shared/messages';
import { loginText } from '../../../shared/page';
import type { MessageBody, MessageRecord, SessionRecord } from '../../../shared/types';
import { encodeBase64 } from '../../../shared/values/base64';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import { io } from '../io';

type Kept = Readonly<{ msg?: MessageBody } & Partial<Omit<MessageRecord, 'msg'>>>;

interface SavingRequest {
  sessionData?: Readonly<Pick<SessionRecord, 'id' | 'type'>>;
  msgsData?: readonly Kept[] | null;
}

const REFUSAL_SECONDS = 5;
const RESULT_SECONDS = 3;
/** When an answer got lost, the client looks for the favourite among this many of the newest. */
const NEWEST = 15;

function refuse(tag: 'DataErr' | 'MsgErr' | 'MsgsErr'): undefined {
  const reason = getText('mycollection.collectionFail', '无法收藏该消息');
  toast.error({ content: `[${tag}] ${reason}`, duration: REFUSAL_SECONDS });
}

/** A message as the server keeps it; nothing while it isn't wholly sent. */
function savedForm(message: Kept): Rec | undefined {
  // What the message itself tells comes before what its body says. The content is packed anew from
  // `dt`, `r` and `u`, so other parts of the body aren't saved.
  const { sendError, sendLoading, uploadError, uploadLoading, msg } = message;
  if (sendError || sendLoading || uploadError || uploadLoading) return undefined;
  if (!msg?.dt || !msg.r || !msg.u) return undefined;
  const { r, u } = msg;
  return {
    sender_cid: u.cid || loginText('cid'),
    sender_uid: message.fromId || u.uid,
    msg_srv_id: message.serverId,
    msg_cli_id: message.clientId,
    msg_type: message.type || r.type,
    msg_time: message.time || r.ts,
    msg_summary: '',
    msg_content: encodeBase64(JSON.stringify({ dt: filterDtInvalidField(msg.dt), r, u })),
  };
}

const change = changes();

const idsOf = (messages: unknown): unknown[] =>
  list(messages).map((message) => text(record(message).msg_srv_id));

/** Saves messages as one favourite: all of them or none. */
export const addCollection = action(
  '添加收藏',
  async ({ sessionData, msgsData = [] }: SavingRequest): Promise<boolean | undefined> => {
    // `null` for the messages ends here, while leaving them out counts as an empty list and ends
    // at 'MsgsErr'.
    if (!sessionData?.id || !sessionData.type || !msgsData) return refuse('DataErr');
    const saved = msgsData.map(savedForm);
    const msgs = saved.filter((message) => message !== undefined);
    // One unfit message stops the whole: of 3 messages with one still being sent, 2 are left, and
    // 2 < 3. This comes before the check for none, so a single unsent message gives 'MsgErr'.
    if (msgs.length < saved.length) return refuse('MsgErr');
    if (msgs.length === 0) return refuse('MsgsErr');
    const { id: object_id, type: object_type } = sessionData;
    // The latest first: times 100, 300, 200 become 300, 200, 100. `isEqual` below minds the order,
    // so a favourite is recognised only if its ids come in this same order.
    const inOrder = sortBy(msgs, ({ msg_time }) => -Number(msg_time));
    const save = () => io().collection.GoAddCollection({ object_id, object_type, msgs: inOrder });
    const answer: Rec = await change(object_id, save, {
      ask: () => io().collection.GoGetCollectionList({ page_size: NEWEST }),
      isDone: ({ datas }) =>
        list(datas).some((favourite) => isEqual(idsOf(record(favourite).msgs), idsOf(inOrder))),
    }).catch(() => ({}));
    const isSaved = isResSuccess(answer);
    const failed = getText('mycollection.saveFailed', '未知的异常，收藏失败。');
    if (isSaved) {
      const content = getText('mycollection.success', '收藏成功');
      toast.success({ content, duration: RESULT_SECONDS });
    } else toast.error({ content: reasonOf(answer) || failed, duration: RESULT_SECONDS });
    return isSaved;
  },
);
