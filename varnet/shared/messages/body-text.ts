import type { MessageBody, QuoteDraft } from '../types';
import { isRecord } from '../values/read';
import { readBody } from './body';

function parse(json: string): unknown {
  if (window._binIntJsonParse) return window._binIntJsonParse(json);
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

/** Other texts need no parser to be none, which would complain of each at every look. */
const RECORD = /^\s*\{/;

/** A message's body that another message carries as text, with its ids as they were. */
export function bodyOf(json = ''): MessageBody | undefined {
  const body = RECORD.test(json) ? parse(json) : undefined;
  return isRecord(body) ? readBody(body) : undefined;
}

/** What the editor takes up again of a body, with what it quotes as the editor knows it. */
export type EditableBody = Pick<MessageBody, 'dt' | 'at'> & { quote?: QuoteDraft };

export function editableBody({ dt, at, rf }: MessageBody): EditableBody {
  if (!rf) return { dt, at };
  const { srvMsgId: serverId, srvRootMsgId, origtxt, originJson } = rf;
  return { dt, at, quote: { serverId, srvRootMsgId, origtxt: origtxt?.v || '-', originJson } };
}
