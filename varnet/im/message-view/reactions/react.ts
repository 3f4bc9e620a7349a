import { loginText } from '../../../shared/page';
import { nameOf } from '../../../shared/records';
import { getCliId } from '../../../shared/shared-utils';
import type { MessageBody } from '../../../shared/types';
import { list, record, text } from '../../../shared/values/read';
import { store } from '../../store';
import type { BubbleProps } from '../item';

const ADD = '1';
const TAKE_BACK = '0';

export interface ReactionShown {
  /** The emoji without its brackets. */
  name: string;
  people: { uid?: string; name: string }[];
  /** The user is among them. */
  isOwn: boolean;
}

/** How a message was answered. */
export function reactionsTo({ reactions }: Pick<MessageBody, 'reactions'>): ReactionShown[] {
  return list(reactions).map((reaction) => {
    const { emoji, users } = record(reaction);
    const people = list(users).map((user) => {
      const { uid, name } = record(user);
      return { uid: text(uid), name: nameOf(text(uid), text(name)) || 'err' };
    });
    return {
      name: text(emoji)?.slice(1, -1) || 'Err',
      people,
      isOwn: people.some(({ uid }) => uid === loginText('uid')),
    };
  });
}

/**
 * Answers a message with an emoji, or takes that back. Nothing changes here: the server tells everybody
 * what the message looks like then.
 */
export function react({ data, sessionData }: BubbleProps, name: string): void {
  const { serverId, msgOrder, type, msg } = data.original ?? data;
  if (!sessionData) return;
  const isThere = reactionsTo(msg).some((one) => one.name === name && one.isOwn);
  const emojiAction = {
    action: isThere ? TAKE_BACK : ADD,
    emoji: `[${name}]`,
    uid: loginText('uid'),
    cid: loginText('cid'),
    name: loginText('name'),
  };
  void store.action.message.emojiReply({
    conv_type: sessionData.type,
    object_id: sessionData.id,
    cli_msg_id: getCliId(),
    modify_msg_id: serverId,
    modify_msg_order: msgOrder,
    modify_msg_type: type,
    modify_msg_content: JSON.stringify({ emojiAction }),
  });
}
