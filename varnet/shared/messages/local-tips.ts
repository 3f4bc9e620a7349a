import type { MessageBody } from '../types';
import { type Rec, record, text } from '../values/read';
import { firstItem } from './items';

/** Notices that this client writes itself, for its own user alone. */
const LOCAL_TIPS = new Set([
  'notFriend',
  'conferenceEnd',
  'conferenceReject',
  'conferenceCancel',
  'conferenceTimeout',
  'accountDisable',
  'accountDelete',
]);

const isLocal = ({ event }: Rec): boolean => LOCAL_TIPS.has(text(event) ?? '');

/**
 * Whether the body is a tip. Reads little, since all messages of a window are checked whenever one
 * comes.
 */
export const holdsTip = ({ dt, client_dt }: MessageBody): boolean =>
  dt?.[0]?.tips !== undefined || client_dt?.[0]?.key === 'tips';

export function holdsLocalTip(body: MessageBody): boolean {
  if (!holdsTip(body)) return false;
  const item = firstItem(body, 'tips');
  // On the wire the event lies one level deeper.
  return isLocal(item) || isLocal(record(item.content));
}

/**
 * Removes the content of a local tip that comes from outside: another user mustn't speak as the
 * client.
 */
export const withoutLocalTip = (body: MessageBody): MessageBody =>
  holdsLocalTip(body) ? { ...body, dt: [{ tips: {} }], client_dt: undefined } : body;
