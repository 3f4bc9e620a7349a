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

/** What the editor takes up again of a body, with what it quotes as the editor knows it. */
export type EditableBody = Pick<MessageBody, 'dt' | 'at'> & { quote?: QuoteDraft };

export function editableBody({ dt, at, rf }: MessageBody): EditableBody {
  if (!rf) return { dt, at };
  const { srvMsgId: serverId, srvRootMsgId, origtxt, originJson } = rf;
  return { dt, at, quote: { serverId, srvRootMsgId, origtxt: origtxt?.v || '-', originJson } };
}
