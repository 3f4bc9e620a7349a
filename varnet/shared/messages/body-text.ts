import type { MessageBody, QuoteDraft } from '../types';

function parse(json: string): unknown {
  if (window._binIntJsonParse) return window._binIntJsonParse(json);
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

/** A message's body that another message carries as text, with its ids as they were. */
export function bodyOf(json: string | undefined): MessageBody | undefined {
  const body = json ? parse(json) : undefined;
  // Whoever shows a part of it checks that part, as with every message.
  return typeof body === 'object' && body !== null ? (body as MessageBody) : undefined;
}

/** What the editor takes up again: a body, with what it quotes as the editor knows it. */
export type EditableBody = MessageBody & { quote?: QuoteDraft };

export function editableBody(body: MessageBody): EditableBody {
  if (!body.rf) return body;
  const { srvMsgId: serverId, srvRootMsgId, origtxt, originJson } = body.rf;
  return { ...body, quote: { serverId, srvRootMsgId, origtxt: origtxt?.v || '-', originJson } };
}
