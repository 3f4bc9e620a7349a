import { runInAction } from 'mobx';
import { kindOf, kinds } from '../../../shared/messages';
import { bus, loginText, mainAction, mainState } from '../../../shared/page';
import { hasTangent } from '../../../shared/shared-utils';
import type { MessageRecord } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import type { ReadReport } from '../../store/messages/read-reports';
import type { MessageConversation, MessageItemHandle } from '../item';

const ACCEPTED = 1;

type Items = ReadonlyMap<string, MessageItemHandle>;

/** The messages that the user has before the eyes; none while the list itself is hidden. */
export function itemsInView(box: Element | null, items: Items): [string, MessageItemHandle][] {
  const frame = box?.getBoundingClientRect();
  if (!frame?.width || !frame.height) return [];
  return [...items].filter(
    ([, { $dom }]) => $dom && hasTangent($dom.getBoundingClientRect(), frame),
  );
}

/** Whether the user is looking. The first look at what the message box has opened counts in any case. */
function isPresent(sessionId: string): boolean {
  if (window.__zxByMsgBoxSid === sessionId) {
    window.__zxByMsgBoxSid = undefined;
    return true;
  }
  const isInactive = mainState()?.mainInfo.isInactive;
  return !isInactive && mainAction()?.mainInfo.currNavIsMsg() === true;
}

/**
 * Reports messages as read. If the list of conversations came before the server knew that, its
 * count is too high: the conversation is then asked for again.
 */
async function tellRead(report: ReadReport): Promise<void> {
  const { sessionId = '', sessionType: type } = report;
  const answer = await store.action.message.setReadStatus(report);
  if (answer) await store.action.session.whenListed();
  const isUnread = Number(store.state.session.sessionInfo.get(sessionId)?.mark) > 0;
  if (answer && isUnread) bus()?.emit('updateOnlySessionData', { sessionId, type });
}

/** Remembers what the user has seen of a conversation, and tells it to those who want to know. */
export function reportSeen({ id: sessionId, type }: MessageConversation, ids: string[]): void {
  if (!isPresent(sessionId)) return;
  const { message: state } = store.state;
  const { message, session } = store.action;
  const uid = loginText('uid');
  const isNew = (seen: [string, MessageRecord | undefined]): seen is [string, MessageRecord] =>
    seen[1] !== undefined && !seen[1].isReadByUI;
  const seen = ids.map((id): [string, MessageRecord | undefined] => [
    id,
    state.messageInfo.get(id),
  ]);
  const fresh = seen.filter(isNew);

  const received = fresh.flatMap(([id, { msg, msgOrder }]) => {
    const [sender, kind] = [msg.u?.uid, text(msg.r?.type)];
    return sender && kind && sender !== uid ? [{ id, sender, kind, msg, msgOrder }] : [];
  });
  // Files count as read once they are downloaded.
  const msgUnreadList = received
    .filter(({ kind }) => kindOf(kind).receipt !== 'received')
    .map(({ id, sender, msgOrder }) => ({ uid: sender, srv_msg_id: id, msg_order: msgOrder }));
  const callIds = received
    .filter(({ kind }) => kind === kinds.strongNotice.type)
    .map(({ msg }) => kinds.strongNotice.read(msg))
    .filter(({ receivers }) => receivers.some((receiver) => receiver.uid === uid))
    .flatMap(({ callId }) => callId ?? []);

  runInAction(() => {
    for (const [id] of fresh) message.mergeMsgInfo(id, { isReadByUI: true });
    session.closeAtAndNumMark(
      sessionId,
      received.map(({ id }) => id),
    );
  });
  void tellRead({ sessionType: type, sessionId, msgUnreadList });
  if (callIds.length > 0) message.responseCalls({ callIds, status: ACCEPTED });
}
