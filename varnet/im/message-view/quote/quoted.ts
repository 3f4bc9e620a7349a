import { bodyOf, kinds } from '../../../shared/messages';
import type { MessageBody } from '../../../shared/types';
import { text } from '../../../shared/values/read';

/** A message that another one quotes. */
export interface Quoted {
  /** The quoted message's id. */
  id?: string;
  /** Its author and what it said, in one line. */
  summary?: string;
  /** The quoted message's body. */
  body?: MessageBody;
  type?: string;
  /** The quoted message's author. */
  uid?: string;
  author?: string;
}

/** The message that `msg` quotes, if any. Every kind can quote; the kind "quote" does nothing else. */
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
