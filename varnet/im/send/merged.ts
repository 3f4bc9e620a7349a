import ondrel from 'ondrel';
import { packConfig } from '../../shared/app-config';
import { cliendDt2dt, filterDtInvalidField, messageFormat } from '../../shared/messages';
import { loginText } from '../../shared/page';
import { getCurrTs, getMsgsTitle } from '../../shared/shared-utils';
import type { ClientItem, MessageBody, SessionRecord } from '../../shared/types';
import type { HandedMessage } from '../store/links/side-panel';

const { CONVERSATION_TYPE_GROUP: GROUP, MESSAGE_TYPE_COMBINE: COMBINE } = ondrel;

/** Several messages as one that can be sent. */
export interface MergedRecord {
  r: { type: string };
  client_dt: ClientItem[];
}

const itemsOf = ({ dt, client_dt }: MessageBody) => dt ?? cliendDt2dt(client_dt);

/**
 * A message's line in the summary. It uses people's own names, not the user's aliases for them,
 * since others will read it.
 */
const lineOf = (msg: MessageBody): string =>
  messageFormat({ msg, sessionType: GROUP, hideCard: true }).text;

export const titleOf = ({ type, title }: Pick<SessionRecord, 'type' | 'title'>): string =>
  getMsgsTitle(type, title);

export function buildCombineMessage(title: string, bodies: readonly MessageBody[]): MergedRecord {
  const msgs = bodies.map((msg) => ({
    r: msg.r,
    u: msg.u,
    dt: filterDtInvalidField(itemsOf(msg)),
  }));
  return {
    r: { type: COMBINE },
    client_dt: [{ key: 'combine', text: title, msgs, sum: bodies.map(lineOf) }],
  };
}

/** In bytes, as JSON. */
export const sizeOf = (message: MergedRecord): number =>
  new TextEncoder().encode(JSON.stringify(message)).length;

function device(): string {
  if (packConfig.isWindows) return 'win';
  return packConfig.isMac ? 'mac' : 'web_im';
}

/** As an app gets it: like a message that was sent. */
export const asSent = ({ r, client_dt }: MergedRecord): HandedMessage => ({
  dt: cliendDt2dt(client_dt),
  r: { ...r, ts: String(getCurrTs()) },
  u: { a: loginText('avatarId'), n: loginText('name'), uid: loginText('uid'), d: device() },
});
