import { beginningOf, bodyOf, messageFormat } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { getAliasById } from '../../../shared/records';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { store } from '../../store';
import type { Told } from '../../store/messages/told-changes';

/** A message that stays on top of its group. */
export interface StickMsgEntry {
  msgId: string;
  /** Who has put it there. */
  uid: string;
  uname: string;
  /** What it says, in one line. */
  txt: string;
}

/** As the snapshot or the store has kept them. */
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

async function entryOf(info: Rec, told?: Told): Promise<StickMsgEntry[]> {
  const [msgId, uid] = [text(info.message_id), text(info.operator_id) ?? ''];
  const msg = told?.get(msgId ?? '') ?? bodyOf(text(info.message_info));
  if (!msgId || !msg) {
    console.warn('addStickMsgs.err', info);
    return [];
  }
  return [{ msgId, uid, uname: await nameOf(uid), txt: beginningOf(messageFormat({ msg }).text) }];
}

/** Reads what the server tells of stuck messages. `told`: what notices have told of them since it was asked. */
export const readStuck = async (infos: unknown, told?: Told): Promise<StickMsgEntry[]> =>
  (await Promise.all(list(infos).map((info) => entryOf(record(info), told)))).flat();

/** Stores the pinned messages, unless the first one is as before. */
export function keepStuck(sessionId: string, entries: readonly StickMsgEntry[]): void {
  const [before] = stuckIn(sessionId);
  const [now] = entries;
  const isSame =
    before?.msgId === now?.msgId && before?.txt === now?.txt && before?.uid === now?.uid;
  if (!isSame) store.action.session.mergeSesInfo(sessionId, { stickMsgs: entries });
}
