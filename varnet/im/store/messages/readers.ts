import { difference, union } from 'lodash-es';
import { action } from 'mobx';
import ondrel from 'ondrel';
import { promiseClass } from 'relvo';
import { codeOf } from '../../../shared/answers/answer';
import { overdue } from '../../../shared/answers/overdue';
import { mentionedIn } from '../../../shared/messages/html/mentions';
import { loginText } from '../../../shared/page';
import type { MessageBody, MessageRecord, SessionRecord } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../io';
import type { States } from '../states';
import { isOnlyHere, type MessageRecords } from './records';

/** By message id, the people about whom the server is asked. */
type Asked = Map<string, Set<string>>;

const newQuery = () => ({
  asked: new Map() as Asked,
  /** Messages that everybody has read: nobody has to be asked about them. */
  readByAll: new Map() as Asked,
  answer: promiseClass<Rec | null>(),
  timer: undefined as ReturnType<typeof setTimeout> | undefined,
});

type Query = ReturnType<typeof newQuery>;

interface ShownMessage {
  data: Readonly<Omit<MessageRecord, 'type'>>;
  sessionData: Pick<SessionRecord, 'id' | 'type'>;
  isCollection?: boolean;
}

const COLLECT_MS = 500;
/** Users instead of their number. */
const WITH_USERS = '2';
const ALL_MEMBERS = 0;

const texts = (value: unknown): string[] => list(value).flatMap((one) => text(one) ?? []);

const mentionsIn = (body: Partial<MessageBody> = {}): string[] =>
  texts(mentionedIn(body).map(({ uid }) => uid));

function add(asked: Asked, id: string, uids: readonly string[]): void {
  asked.set(id, new Set([...(asked.get(id) ?? []), ...uids]));
}

/** Who has read the user's own messages in groups. */
export function messageReaders(
  { session, message }: Pick<States, 'session' | 'message'>,
  { mergeMsgInfo }: Pick<MessageRecords, 'mergeMsgInfo'>,
) {
  const queries = new Map<string, Query>();
  const loading = new Set<string>();

  const store = action(({ readByAll }: Query, answer: Rec | null): void => {
    for (const { srv_msg_id, read_uids } of list(answer?.msgs).map(record)) {
      const id = text(srv_msg_id) ?? '';
      // Known readers are kept: a message can't become unread, and the store may have a newer
      // answer.
      const known = message.messageInfo.get(id)?.readUids?.filter((uid) => typeof uid === 'string');
      const readers = union(known, texts(read_uids));
      // A time is nobody's id: it says that nobody has read the message yet.
      mergeMsgInfo(id, { readUids: readers.length > 0 ? readers : [Date.now()] });
    }
    for (const [id, uids] of readByAll) mergeMsgInfo(id, { readUids: [...uids] });
  });

  async function send(groupId: string, query: Query): Promise<void> {
    queries.delete(groupId);
    const msgs = Array.from(query.asked, ([srv_msg_id, uids]) => ({ srv_msg_id, uids: [...uids] }));
    async function read(): Promise<Rec | null> {
      const answer =
        msgs.length > 0 ? await io().msg.GoGetAtMsgReadStatus({ group_id: groupId, msgs }) : null;
      store(query, answer);
      return answer;
    }
    const ids = msgs.map(({ srv_msg_id }) => srv_msg_id).join();
    query.answer.resolve(ids ? await overdue.ask(`readers of ${ids}`, read) : await read());
  }

  function getAtMsgReadStatus(
    groupId: string,
    messageId: string,
    uids: readonly string[],
    isReadByAll: boolean,
  ): Promise<Rec | null> {
    const query = queries.get(groupId) ?? newQuery();
    queries.set(groupId, query);
    if (isReadByAll) query.asked.delete(messageId);
    add(isReadByAll ? query.readByAll : query.asked, messageId, uids);
    // Waits a little, since notices come one after the other while people are reading.
    query.timer ??= setTimeout(() => void send(groupId, query), COLLECT_MS);
    return query.answer.promise;
  }

  /**
   * Asks who of the people mentioned in an own message of the open group has read it. `isNews` asks
   * anew, even while a request is on its way.
   */
  async function loadAtMsgReadUids(shown: ShownMessage, isNews = false): Promise<void> {
    const { data, sessionData, isCollection } = shown;
    const { serverId, msg, readUids, userNumber, readNumber } = data;
    const isOpenGroup =
      sessionData.id === session.current &&
      String(sessionData.type) === ondrel.CONVERSATION_TYPE_GROUP;
    const sender = msg.u?.uid ?? msg.user?.uid;
    const isAsked = serverId !== undefined && !isCollection && isOpenGroup;
    if (!isAsked || (loading.has(serverId) && !isNews) || isOnlyHere(data)) return;
    if (sender !== loginText('uid')) return;

    const mentioned = mentionsIn(msg).filter((uid) => Number(uid) !== ALL_MEMBERS);
    if (difference(mentioned, texts(readUids)).length === 0) return;
    const isReadByAll = Number(userNumber) > 0 && Number(readNumber) >= Number(userNumber);
    loading.add(serverId);
    await getAtMsgReadStatus(sessionData.id, serverId, mentioned, isReadByAll);
    loading.delete(serverId);
  }

  return {
    getAtMsgReadStatus: action('查询消息的At人员已读状态', getAtMsgReadStatus),
    loadAtMsgReadUids,

    /** The server knows the message now, or it was edited and may mention others. */
    loadAtMsgReadUidsByPNProps(previous: ShownMessage, next: ShownMessage): void {
      const [before, after] = [previous, next].map(({ data }) => mentionsIn(data.msg).join());
      const isSent = isOnlyHere(previous.data) && !isOnlyHere(next.data);
      if (after && (after !== before || isSent)) void loadAtMsgReadUids(next);
    },

    getReadUids: action(
      '查询消息的已读未读人员uids',
      async (groupId: string, messageId: string): Promise<{ unread: string[]; read: string[] }> => {
        const answer: Rec = await io().group.GoGetMsgReadUids({
          to_id: groupId,
          get_type: WITH_USERS,
          msg_ids: [{ srv_msg_id: messageId, read_user_num: 0 }],
        });
        requestTip.show({ errCode: codeOf(answer), errType: 'getMessageReadStatus' });
        const { uids, total_uids } = record(list(answer.read_status_list)[0]);
        const read = texts(uids);
        return { read, unread: difference(texts(total_uids), read) };
      },
    ),
  };
}
