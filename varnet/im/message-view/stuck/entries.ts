import { beginningOf, bodyOf, messageFormat } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { getAliasById } from '../../../shared/records';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { store } from '../../store';

/** A message that is pinned to the top of its group. */
export interface StickMsgEntry {
  msgId: string;
  /** The person who has pinned it. */
  uid: string;
  uname: string;
  /** The message's summary in one line. */
  txt: string;
}

/** The pinned messages that the store or its copy on the disk has of a conversation. */
export const stuckIn = (sessionId: string): StickMsgEntry[] =>
  list(store.state.session.sessionInfo.get(sessionId)?.stickMsgs).flatMap((entry) => {
    const { msgId, uid, uname, txt } = record(entry);
    const id = text(msgId);
    return id
      ? [{ msgId: id, uid: text(uid) ?? '', uname: text(uname) ?? '', txt: text(txt) ?? '' }]
      : [];
  });

async function nameOf(uid: string): Promise<string> {
  const alias = getAliasById(uid);
  if (alias) return alias;
  const user = await mainAction()?.userInfo.getUserData(uid);
  return user?.name || uid;
}

async function entryOf(info: Rec): Promise<StickMsgEntry[]> {
  const [msgId, uid] = [text(info.message_id), text(info.operator_id) ?? ''];
  const msg = bodyOf(text(info.message_info));
  if (!msgId || !msg) {
    console.warn('addStickMsgs.err', info);
    return [];
  }
  return [{ msgId, uid, uname: await nameOf(uid), txt: beginningOf(messageFormat({ msg }).text) }];
}

/** Reads the server's list of pinned messages. */
export const readStuck = async (infos: unknown): Promise<StickMsgEntry[]> =>
  (await Promise.all(list(infos).map(record).map(entryOf))).flat();

/** Stores the pinned messages, unless the first one is as before. */
export function keepStuck(sessionId: string, entries: readonly StickMsgEntry[]): void {
  const [before] = stuckIn(sessionId);
  const [now] = entries;
  const isSame =
    before?.msgId === now?.msgId && before?.txt === now?.txt && before?.uid === now?.uid;
  if (!isSame) store.action.session.mergeSesInfo(sessionId, { stickMsgs: entries });
}
