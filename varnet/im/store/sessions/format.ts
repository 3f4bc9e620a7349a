import { loginText } from '../../../shared/page';
import { sessionFormat } from '../../../shared/records';
import type { MessageBody, SessionRecord } from '../../../shared/types';
import { list, type Rec, record, text } from '../../../shared/values/read';
import type { Told } from '../messages/told-changes';
import { signed } from '../signed';
import { knownOf } from './peers';
import type { SessionState } from './state';

/** When the user last wrote on the conversation's draft, if that is later than `time`. */
export function getDraftTimeBySid(
  { drafts }: Pick<SessionState, 'drafts'>,
  id: string,
  time: number | string = 0,
): number {
  return Math.max(drafts.get(id)?.ts ?? 0, Number(time) || 0);
}

/**
 * A conversation of the server as the store keeps it. Its last message may have been changed since: a notice tells of
 * it before the answer has come.
 */
export function formatSessionData(state: SessionState, entry: Rec, told: Told): SessionRecord {
  const session = sessionFormat(entry, loginText('uid'));
  const fromId = text(record(list(entry.msg)[0]).from_uid);
  const last: MessageBody = session.msg || {};
  const { uid, name = '', avatar = '' } = last.user ?? {};
  const msg = told.get(session.maxServerId) ?? session.msg;
  const isWithSender = !session.title && uid === session.id;
  return {
    ...session,
    msg: msg && signed({ fromId, msg }).msg,
    ...(isWithSender && { title: name, avatar }),
    sortWeight: getDraftTimeBySid(state, session.id, session.updateTime),
    countedId: session.maxServerId,
    isLocalSes: false,
    ...knownOf(entry, state.sessionInfo.get(session.id)),
  };
}
