import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { kindOf, type Receipt } from '../../../shared/messages';
import { number } from '../../../shared/values/read';
import type { MessageConversation, MessageData } from '../item';

export const receiptOf = ({ type }: Pick<MessageData, 'type'>): Receipt =>
  kindOf(type).receipt ?? 'read';

const FALLBACKS: Readonly<Record<string, string>> = {
  '': '已读',
  un: '未读',
  All: '全部已读',
  unAll: '全部未读',
  Number: '人未读',
};

/** The words for a kind of receipt: `before` may be "un", `after` "All" or "Number". */
export const receiptText = (receipt: Receipt, before: 'un' | '' = '', after = ''): string =>
  getText(`messagePage.status.${before}${receipt}${after}`, FALLBACKS[before + after]);

interface ReadState {
  text: string;
  /** Whether somebody hasn't read the message yet. */
  isUnread: boolean;
  /** Whether the people can be listed. */
  hasList: boolean;
}

type Counted = Pick<MessageData, 'type' | 'userNumber' | 'readNumber'>;

/** How many of its receivers have seen a message; nothing where nobody counts them. */
export function readStateOf(
  data: Counted,
  type: MessageConversation['type'],
): ReadState | undefined {
  const receipt = receiptOf(data);
  const receivers = number(data.userNumber);
  const left = receivers - number(data.readNumber);
  if (receivers <= 0) {
    return { text: receiptText(receipt, 'un', 'All'), isUnread: true, hasList: true };
  }
  if (type === ondrel.CONVERSATION_TYPE_SINGLE) {
    const isUnread = left !== 0;
    return { text: receiptText(receipt, isUnread ? 'un' : ''), isUnread, hasList: false };
  }
  if (type !== ondrel.CONVERSATION_TYPE_GROUP) return undefined;
  if (left <= 0) return { text: receiptText(receipt, '', 'All'), isUnread: false, hasList: false };
  return { text: left + receiptText(receipt, '', 'Number'), isUnread: true, hasList: true };
}
