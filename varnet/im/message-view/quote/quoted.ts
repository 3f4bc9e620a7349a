import { bodyOf, kinds } from '../../../shared/messages';
import type { MessageBody } from '../../../shared/types';
import { text } from '../../../shared/values/read';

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
