import ondrel from 'ondrel';
import { beginningOf, kinds, messageFormat, readBody } from '../../shared/messages';
import { loginText, mainAction } from '../../shared/page';
import { getCurrTs } from '../../shared/shared-utils';
import type { MessageBody, SessionRecord } from '../../shared/types';
import { number, type Rec, record, text } from '../../shared/values/read';
import { store } from '../store';
import { isRecall } from '../store/messages/records';
import { signed } from '../store/signed';
import { SYSTEM_APP } from './setting-changes';

const ADDED = 1;

/** A change of a message that was delivered before, as the server tells it. */
interface Change {
  id: string;
  msg: MessageBody;
  /** The conversation's id for this user. */
  sessionId: string;
  type: string;
  /** Who has reacted with an emoji; absent for an edit or a recall. */
  reactor?: string;
  isAdded: boolean;
}

/** Adds the time of a recall: for some minutes after it, the user can write the message again. */
function withRecallTime(msg: MessageBody): MessageBody {
  const { recallTime } = kinds.tip.read(msg);
  if (!isRecall(msg) || recallTime) return msg;
  const added = { recallTime: String(getCurrTs()) };
  const [wire, ...others] = msg.dt ?? [];
  const [client, ...clientOthers] = msg.client_dt ?? [];
  const fields = record(wire?.tips);
  const tips = { ...fields, content: { ...record(fields.content), ...added } };
  return {
    ...msg,
    ...(wire && { dt: [{ ...wire, tips }, ...others] }),
    ...(client && { client_dt: [{ ...client, ...added }, ...clientOthers] }),
  };
}

/**
 * The conversation's id for this user: in a chat of two, each side knows it by the other person's
 * id.
 */
function conversationOf({ conv_id, conv_type, edit_uid }: Rec, reactor?: string): string {
  const own = loginText('uid');
  const editor = text(edit_uid);
  if (text(conv_type) !== ondrel.CONVERSATION_TYPE_SINGLE) return text(conv_id) ?? '';
  if (editor && editor !== own) return editor;
  return (reactor !== own && reactor) || (text(conv_id) ?? '');
}

/** Who wrote the message, as far as the server has told. */
function writerOf(id: string, sessionId: string): string | undefined {
  const { maxServerId, msg } = store.state.session.sessionInfo.get(sessionId) ?? {};
  const last = msg && maxServerId === id ? msg.u?.uid : undefined;
  return store.state.message.messageInfo.get(id)?.fromId || last;
}

function readChange(content: Rec): Change | undefined {
  const { srv_msg_id, msg_content, conv_type, reactions_from_uid, reactions_action } = content;
  const id = text(srv_msg_id);
  if (!id || typeof msg_content !== 'object' || msg_content === null) return undefined;
  const from = text(reactions_from_uid);
  const reactor = from && from !== '0' ? from : undefined;
  const sessionId = conversationOf(content, reactor);
  // `msg_content` was already decoded by the client library.
  const { msg } = signed({ fromId: writerOf(id, sessionId), msg: readBody(msg_content) });
  return {
    id,
    reactor,
    sessionId,
    type: text(conv_type) ?? '',
    msg: withRecallTime(msg),
    isAdded: number(reactions_action) === ADDED,
  };
}

/** Somebody has answered one of the user's messages. */
function tellReaction(change: Change, session: SessionRecord): Partial<SessionRecord> {
  const { id, msg, sessionId, type, isAdded, reactor } = change;
  const isSelfReply = reactor === loginText('uid');
  const isCurrSession = store.state.session.current === sessionId;
  const isGroup = type === ondrel.CONVERSATION_TYPE_GROUP;
  mainAction()?.msgTrain.updateEmojiItem({
    isCurrSession,
    isSelfReply,
    isAddEmoji: isAdded,
    name: session.title,
    svr_msg_id: id,
    to_gid: isGroup ? sessionId : '0',
    to_uid: isGroup ? '0' : sessionId,
    update_time: getCurrTs(),
    msg_type: text(msg.r?.type),
    json: msg,
    text: beginningOf(messageFormat({ msg, hideCard: true }).text),
  });
  if (!isAdded || isSelfReply) return {};
  if (!isCurrSession) return { flags: { ...session.flags, emoji: '1' } };
  store.action.session.updateSessionUnreadNum({ id: sessionId, type });
  return {};
}

/** Somebody has edited or recalled a message. */
function tellEdit({ id, msg, sessionId }: Change, wasMention: boolean): void {
  if (wasMention && isRecall(msg)) mainAction()?.msgTrain.updateMsgTrainReadStatus({ msgId: id });
  mainAction()?.msgTrain.updateMsgTrainWords(id, msg);
  const isOpen = store.state.session.current === sessionId;
  if (isOpen && store.state.message.messageInfo.has(id)) store.action.message.updateFoldData(true);
  store.action.message.updateSesMsg(sessionId, id, msg);
}

/** Takes a channel's message out of the list when its new state doesn't fit the user's filter. */
function sortAgain({ id, msg, sessionId, type }: Change): void {
  const { app_id: appIdAfter, app_msg_status: statusAfter = '' } = msg.ba ?? {};
  if (type !== ondrel.CONVERSATION_TYPE_APP || !appIdAfter) return;
  const changed = { key: id, channel_id: sessionId, appIdAfter, statusAfter };
  void store.action.message.deleteSorted(changed);
}

/** Messages change after they were delivered: they are edited, recalled, and answered with emoji. */
export function changeMessage({ from_app_id, push_msg }: Rec): void {
  const { protocol, content } = record(push_msg);
  const isMeant = text(protocol) === ondrel.TRANSFER_PROTOCOL_MSG_UPDATE;
  const change = isMeant && text(from_app_id) === SYSTEM_APP && readChange(record(content));
  if (!change) return;
  const { id, msg, sessionId, reactor } = change;
  const own = loginText('uid');
  const before = store.state.message.messageInfo.get(id);
  const isMentioned = before?.msg.at?.some(({ uid }) => uid === own) ?? false;
  const wasMention = before?.isReadByUI === false && isMentioned;
  const type = text(msg.r?.type) ?? before?.type;
  store.action.message.noteChange(id, msg, reactor !== undefined);
  store.action.message.mergeMsgInfo(id, {
    isReadByUI: false,
    msg,
    ...(type && { type }),
    // An edit may have brought another picture.
    ...(reactor === undefined && { url: undefined }),
  });
  if (before) sortAgain(change);

  const session = store.state.session.sessionInfo.get(sessionId);
  if (!session) return;
  // The server's `fromId` comes first: the body only says what the sender's client wrote.
  const isOwn = (before?.fromId || msg.u?.uid) === own;
  const isOwnAnswered = reactor !== undefined && isOwn;
  if (reactor === undefined) tellEdit(change, wasMention);
  const changed = isOwnAnswered ? tellReaction(change, session) : {};
  if (Object.keys(changed).length > 0) store.action.session.mergeSesInfo(sessionId, changed);
}
