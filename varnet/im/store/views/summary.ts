/*
 * Makes the plain text that a conversation's row shows for its last message, cut to its beginning
 * and with HTML entities decoded.
 */
import { getText } from '../../../shared/lang';
import { beginningOf, messageFormat } from '../../../shared/messages';
import { isHideDestroyMsg } from '../../../shared/messages/destroyed';
import { decodeHTML } from '../../../shared/messages/html';
import { loginText } from '../../../shared/page';
import type { MessageBody, SessionRecord } from '../../../shared/types';
import { lineParts } from '../borrowed';

type Summed = Partial<Pick<SessionRecord, 'id' | 'type' | 'noFriends'>> & {
  msg?: MessageBody | '' | null;
};

/** One line that tells what was said last. */
export function formatSessionMsgTxt({ id, type, msg, noFriends }: Summed): string {
  // Comes before the message is looked at, so the notice replaces even an existing text.
  if (noFriends) return getText('sessionPage.noFrinds', '对方已不是您的联系人');
  // Without a first part in either list there is nothing to format.
  if (!msg || !(msg.client_dt?.[0] || msg.dt?.[0]) || isHideDestroyMsg(msg)) return '';
  const { text } = messageFormat({
    id,
    ...lineParts(type, msg),
    showAlias: true,
    userInfo: { uid: loginText('uid') },
  });
  return decodeHTML(beginningOf(text));
}
