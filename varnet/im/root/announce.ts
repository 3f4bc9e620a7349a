/*
 * Tells of an incoming message outside its conversation. The record and the message body are
 * turned into one line of plain text, which goes to the desktop host; the tone follows whether or
 * not there is such a host.
 */
import ondrel from 'ondrel';
import { getText } from '../../shared/lang';
import { decodeHTML } from '../../shared/messages/html';
import { messageFormat } from '../../shared/messages/summary';
import { loginText } from '../../shared/page';
import { asset } from '../../shared/public-path';
import type { MessageBody, SessionRecord } from '../../shared/types';
import { getAvatarUrl } from '../session-list/views/avatar';
import { playMsgPromptTone } from './tone';

const { CONVERSATION_TYPE_APP: APP } = ondrel;
const appIcon = asset('img/pellin.png');

function textOf({ type, title, noFriends }: SessionRecord, msg: MessageBody): string {
  if (noFriends) return getText('sessionPage.noFrinds', '对方已不是您的联系人');
  // An empty sender name counts as missing too, so the title of the conversation stands in.
  const userInfo = { sendName: msg.u?.n || title, uid: loginText('uid') };
  return decodeHTML(messageFormat({ msg, sessionType: type, userInfo, showAlias: true }).text);
}

/** Tells the user of a message that he doesn't see: on the desktop, and by a tone. */
export function announce(session: SessionRecord, msg: MessageBody): void {
  const { id, type, title, avatar, avatarUrl } = session;
  // Without the desktop host the arguments aren't evaluated either, so no text is formatted.
  void window.__zxDesktop__?.sendNotify({
    tag: id,
    title,
    body: textOf(session, msg),
    avatarUrl: getAvatarUrl(avatar, avatarUrl, id) || (type === APP ? appIcon : undefined),
  });
  playMsgPromptTone();
}
