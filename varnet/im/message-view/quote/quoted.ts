import { bodyOf, kinds, messageFormat } from '../../../shared/messages';
import type { MessageBody } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import { isOnlyHere, isRecall } from '../../store/messages/records';

/** What a message quotes. */
export interface Quoted {
  /** The quoted message. */
  id?: string;
  /** Its author and what it said, in one line. */
  summary?: string;
  /** The message itself. */
  body?: MessageBody;
  type?: string;
  /** Who wrote it. */
  uid?: string;
  author?: string;
}

/** Any message can quote another; one kind does nothing else. */
export function quotedBy(msg: MessageBody): Quoted | undefined {
  const reference = kinds.quote.read(msg);
  const summary = msg.rf?.origtxt?.v ?? reference.origtxt;
  const json = msg.rf?.originJson || reference.originJson;
  if (summary === undefined && !json) return undefined;
  const body = bodyOf(json);
  return {
    summary,
    body,
    id: reference.srvMsgId ?? msg.rf?.srvMsgId,
    type: text(body?.r?.type),
    uid: body?.u?.uid,
    author: body?.u?.n,
  };
}

const EDITED = '2';

/**
 * What is quoted, by the quoted message itself if the client has it: in a quote anybody can write what he likes. If it
 * was changed since, the quote tells what it said before.
 */
export function quotedHere(quoted: Quoted): Quoted {
  const message = store.state.message.messageInfo.get(quoted.id ?? '');
  if (!message || isOnlyHere(message) || isRecall(message.msg)) return quoted;
  const { msg, fromId, modifyStatus } = message;
  if (msg.r?.mts || modifyStatus === EDITED) return quoted;
  const author = msg.u?.n ?? '';
  return {
    id: quoted.id,
    summary: `@${author}：${messageFormat({ msg, hideCard: true }).text}`,
    body: msg,
    type: text(msg.r?.type),
    uid: fromId || msg.u?.uid,
    author,
  };
}
