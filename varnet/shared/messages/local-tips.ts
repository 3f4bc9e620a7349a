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

/** Asked of each message of a window whenever one comes: only what looks like a notice is read. */
export const holdsTip = ({ dt, client_dt }: MessageBody): boolean =>
  dt?.[0]?.tips !== undefined || client_dt?.[0]?.key === 'tips';

export function holdsLocalTip(body: MessageBody): boolean {
  if (!holdsTip(body)) return false;
  const item = firstItem(body, 'tips');
  // On the wire the event lies one level deeper.
  return isLocal(item) || isLocal(record(item.content));
}

/** Whoever else writes one may not speak as the client: it is a notice of an unknown kind. */
export const withoutLocalTip = (body: MessageBody): MessageBody =>
  holdsLocalTip(body) ? { ...body, dt: [{ tips: {} }], client_dt: undefined } : body;
