import { compact } from 'lodash-es';
import { action } from 'mobx';
import ondrel from 'ondrel';
import { isResSuccess } from '../../../shared/answers/answer';
import type { Latest, StillCounts } from '../../../shared/answers/latest';
import { readBody } from '../../../shared/messages/body';
import { dt2cliendDt } from '../../../shared/messages/items';
import { bus, companyConfig, mainAction } from '../../../shared/page';
import type { ClientItem, MessageBody, MessageRecord, SessionRecord } from '../../../shared/types';
import { number, type Rec, text } from '../../../shared/values/read';
import { askTwice } from '../ask-twice';
import { isLater } from '../ids';
import { io } from '../io';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import type { MessageHistory } from './history';
import type { MessagePulls } from './pulls';
import type { MessageRecords } from './records';
import { inTurns } from './sending-turns';
import type { MessageListEntry } from './state';
import type { Told, ToldChanges } from './told-changes';
import { untilAnswered } from './until-answered';
import type { MessageWindows } from './windows';

/** A message that stands in the conversation as it was written. */
interface Written {
  sessionId: string;
  /** The id under which it stands there: the client's, until the server has given it one. */
  serverId: string;
  clientId: string;
  /** Where and what it is, if it may have gone with its conversation while its files were uploaded. */
  conversation?: SessionRecord;
  msg?: MessageBody;
}

interface SendingParts {
  users: Latest;
  records: MessageRecords;
  windows: MessageWindows;
  history: MessageHistory;
  sessions: SessionRecords;
  pulls: Pick<MessagePulls, 'getFirstPageMsgs'>;
  changes: Pick<ToldChanges, 'listening'>;
}

const failure = (err_msg: string): Rec => ({ res: { err_code: '-1', err_msg } });

/** The items to send. Files carry the organisation's rules for files. */
function itemsOf({ client_dt, dt }: MessageBody): ClientItem[] {
  const { water_mark, data_no_landing } = companyConfig().corp_conf ?? {};
  const rules = (item: ClientItem) => ({
    water_mark: text(water_mark) === '1',
    data_no_landing: text(data_no_landing) === '1' || item.data_no_landing,
  });
  const items = compact(client_dt ?? dt2cliendDt(dt));
  return items.map((item) => (item.key === 'file' ? { ...item, ...rules(item) } : item));
}

function post({ id, type, fromId }: SessionRecord, clientId: string, msg: MessageBody) {
  const items = itemsOf(msg);
  if (items.length === 0) return failure('错误的消息内容，无法发送！');
  const message = {
    msg_type: msg.r?.type,
    to_uid: fromId,
    at: msg.client_at?.map(({ uid = '', name = '' }) => ({ uid, name })),
    msg: items,
    rf: msg.rf && { ...msg.rf },
    cli_msg_id: clientId,
  };
  return type === ondrel.CONVERSATION_TYPE_SINGLE
    ? io().single.GoMsg(message)
    : io().group.GoMsg({ ...message, group_id: id });
}

const hasFile = (msg: MessageBody | undefined): boolean =>
  msg !== undefined && itemsOf(msg).some(({ key }) => key === 'file');

/** Brings what the user has written to the server: each message once, and in the order of writing. */
export function messageSending(
  { message: state, session }: Pick<States, 'message' | 'session'>,
  { users, records, windows, history, sessions, pulls, changes }: SendingParts,
) {
  const inTurn = inTurns(users);
  /** The client's ids of all that this page has sent: its windows forget older messages. */
  const sentIds = new Set<string>();

  /**
   * The answer for a message that a pull has brought before its own answer came: it has arrived,
   * whatever that says.
   */
  function arrival({ sessionId, clientId }: Pick<Written, 'sessionId' | 'clientId'>) {
    const window = state.messageList.get(sessionId) ?? [];
    const entry = window.find((one) => one.clientId === clientId && one.id !== clientId);
    return entry && { srv_msg_id: entry.id, res: { err_code: ondrel.SUCCESS, err_msg: '' } };
  }

  const bodyOf = ({ serverId, msg }: Written): MessageBody | undefined =>
    msg ?? state.messageInfo.get(serverId)?.msg;

  /** Who has taken a message back too late must see it again. */
  function showIfSent({ sessionId, clientId }: Written): void {
    const type = session.sessionInfo.get(sessionId)?.type;
    const isHidden = session.current === sessionId && !arrival({ sessionId, clientId });
    if (type && isHidden) void pulls.getFirstPageMsgs({ id: sessionId, type, byReconnect: true });
  }

  /**
   * Gets ready to bring a message to the server, which knows it by the client's id and takes none twice. It goes out
   * also when its conversation is removed meanwhile, but not when the user takes it back.
   */
  function delivery(written: Written, counts: StillCounts): () => Promise<Rec> {
    const { sessionId, serverId, clientId } = written;
    const { conversation = session.sessionInfo.get(sessionId) } = written;
    const msg = bodyOf(written);
    const isWanted = () => counts() && !windows.isTakenBack(serverId);
    const ask = async (): Promise<Rec> => {
      // The organisation's rules may have changed while the line was broken.
      if (hasFile(msg)) await mainAction()?.renewals.inTime('organisation');
      if (!msg || !isWanted()) return failure('消息已不存在');
      if (!conversation) return failure('会话已不存在');
      return post(conversation, clientId, msg);
    };
    return () => untilAnswered(async () => arrival(written) ?? askTwice(ask), counts);
  }

  /**
   * Puts a sent message in its place. What the user has written behind it stays there. After a broken link, others may
   * have written before it: what is missing is fetched at once if the conversation is open, else when it is opened.
   */
  function place(sessionId: string, written: MessageListEntry, sent: MessageListEntry): void {
    const window = state.messageList.get(sessionId) ?? [];
    const end = window.findLastIndex((entry) => entry === written || !records.isErrMsg(entry));
    const behind = window.slice(end + 1).map((entry) => ({
      ...entry,
      order: Math.max(entry.order, sent.order),
      time: Math.max(entry.time, sent.time),
    }));
    const rest = [...window.slice(0, end + 1).filter((entry) => entry !== written), ...behind];
    state.messageList.set(sessionId, rest);
    const before = rest.findLast((entry) => !records.isErrMsg(entry) && entry.order < sent.order);
    const isApart = before !== undefined && before.order + 1 < sent.order;
    const type = session.current === sessionId && session.sessionInfo.get(sessionId)?.type;
    if (!isApart) windows.messageListUpdate(sessionId, sent);
    else if (!type) windows.messageListUpdate(sessionId, sent, false);
    else {
      windows.messageListUpdate(sessionId, { ...sent, isApart });
      void pulls.getFirstPageMsgs({ id: sessionId, type, byReconnect: true });
    }
  }

  /**
   * The message gets the server's id, and its place by the server's order. It may have been edited elsewhere
   * before its answer came.
   */
  const accept = action((written: Written, answer: Rec, told: Told): void => {
    const { sessionId, serverId, clientId } = written;
    const message = state.messageInfo.get(serverId);
    if (!message) return;
    const id = text(answer.srv_msg_id) ?? serverId;
    const msg = told.get(id) ?? { ...message.msg, ...readBody(answer.msg) };
    const window = state.messageList.get(sessionId) ?? [];
    const entry = window.find((one) => one.id === serverId || one.id === clientId);
    const order = number(answer.msg_order) || number(message.msgOrder) || entry?.order;
    const time = number(answer.msg_time) || number(message.time);
    const conversation = session.sessionInfo.get(sessionId);
    const isSingle = conversation?.type === ondrel.CONVERSATION_TYPE_SINGLE;
    const settled: MessageRecord = {
      ...message,
      sendError: false,
      sendLoading: false,
      serverId: id,
      time,
      msgOrder: text(order),
      userNumber: text(answer.total_user_num) || (isSingle ? '2' : '0'),
      msg,
      type: text(msg.r?.type) || message.type,
    };
    records.delMessageInfo(serverId);
    state.messageInfo.set(id, settled);
    if (entry) place(sessionId, entry, { ...entry, id, order: number(order), time });
    else console.error('未能在消息列表中找到要更新的消息数据', id);

    if (conversation && !isLater(conversation.maxServerId, id)) {
      const isLast = state.messageList.get(sessionId)?.at(-1)?.id === id;
      // The server's time replaces that of this computer's clock.
      const last = { msg: settled.msg, updateTime: String(time), sortWeight: time };
      sessions.mergeSesInfo(sessionId, { maxServerId: id, ...(isLast && last) });
    }
    // The server has it by now, with the settings from before its removal.
    if (conversation?.isLocalSes) bus()?.emit('updateOnlySessionData', { sessionId });
    const isOpen = session.current === sessionId;
    const isReading = state.historyMsgsList.length > 0 && !state.hisMsgsBottomNoMore;
    if (isOpen && isReading) history.clearHistoryMsgsList();
  });

  return {
    /**
     * At a logout: drops the answers that are still on their way. The outbox keeps the unsent
     * messages for the next login.
     */
    stopSending(): void {
      users.stop();
      sentIds.clear();
    },

    isSentHere: (clientId: string): boolean => sentIds.has(clientId),

    sendMessage: action('发送消息', async (written: Written): Promise<Rec> => {
      const counts = users.join();
      const { sessionId, serverId, clientId } = written;
      const deliver = delivery(written, counts);
      sentIds.add(clientId);
      records.mergeMsgInfo(serverId, { sendError: false, sendLoading: true });
      // No file goes out without the organisation's rules. What is written meanwhile doesn't wait for it.
      // Where they are known it keeps its turn: files that are sent together stand in their order.
      const lacksRules =
        companyConfig().err_code === undefined &&
        hasFile(bodyOf(written)) &&
        (await mainAction()?.mainInfo.knowsFileRules()) === false;
      if (!counts()) return {};
      const { answer, told } = await changes.listening(async () =>
        lacksRules ? failure('数据获取失败') : inTurn(sessionId, deliver),
      );
      if (!counts()) return answer;
      // Either a pull has brought the message already, or the user has deleted it here, maybe too late.
      if (!state.messageInfo.has(serverId)) {
        showIfSent(written);
        return isResSuccess(answer) ? answer : (arrival(written) ?? answer);
      }
      if (isResSuccess(answer)) accept(written, answer, told);
      else records.mergeMsgInfo(serverId, { sendError: true, sendLoading: false });
      return answer;
    }),
  };
}
