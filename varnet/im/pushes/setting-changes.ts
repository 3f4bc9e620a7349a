import { isUndefined, omitBy } from 'lodash-es';
import ondrel from 'ondrel';
import { type Rec, record, text } from '../../shared/values/read';
import { store } from '../store';

/** Notices of the server itself come from this app. */
export const SYSTEM_APP = '1';

/** The user has pinned or muted a conversation, on whichever device. */
export function changeSettings({ from_app_id, push_msg }: Rec): void {
  const { protocol, content } = record(push_msg);
  const isMeant = text(protocol) === ondrel.TRANSFER_PROTOCOL_CONVERSATION_UPDATE;
  if (text(from_app_id) !== SYSTEM_APP || !isMeant) return;
  const { chat_id, sticky, sticky_tm, msg_setting } = record(content);
  const id = text(chat_id);
  const fields = { isTop: text(sticky), topTime: text(sticky_tm), isCall: text(msg_setting) };
  // Fields that the notice lacks stay as they are.
  if (id) store.action.session.takeNotice(id, omitBy(fields, isUndefined));
}
