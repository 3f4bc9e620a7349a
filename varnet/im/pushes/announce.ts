import { throttle } from 'lodash-es';
import ondrel from 'ondrel';
import type { DesktopNotice } from '../../globals';
import { getText } from '../../shared/lang';
import { decodeHTML } from '../../shared/messages/html';
import { messageFormat } from '../../shared/messages/summary';
import { loginText } from '../../shared/page';
import { asset } from '../../shared/page/public-path';
import type { MessageBody, SessionRecord } from '../../shared/types';
import { beginningOf } from '../../shared/values/beginning';
import { lineParts } from '../store/borrowed';
import { getAvatarUrl } from '../store/views/avatar';
import { isInView } from './in-view';
import { playMsgPromptTone } from './tone';

const { CONVERSATION_TYPE_APP: APP } = ondrel;
const appIcon = asset('img/pellin.png');

/** At most one notification a second: in a burst of messages nobody can read more. */
const PAUSE_MS = 1000;

/** By conversation, each with its newest message. */
const waiting = new Map<string, DesktopNotice>();

const tell = throttle((): void => {
  const notices = [...waiting.values()].filter(({ tag }) => !isInView(tag));
  waiting.clear();
  for (const notice of notices) void window.__zxDesktop__?.sendNotify(notice);
  if (notices.length > 0) playMsgPromptTone();
}, PAUSE_MS);

function textOf({ type, title, noFriends }: SessionRecord, msg: MessageBody): string {
  if (noFriends) return getText('sessionPage.noFrinds', '对方已不是您的联系人');
  const parts = lineParts(type, msg);
  const sendName = parts.msg === msg ? msg.u?.n || title : '';
  const userInfo = { sendName, uid: loginText('uid') };
  const { text } = messageFormat({ ...parts, userInfo, showAlias: true });
  return decodeHTML(beginningOf(text));
}

/** Tells the user of a message that he doesn't see: on the desktop, and by a tone. */
export function announce(session: SessionRecord, msg: MessageBody): void {
  const { id, type, title, avatar, avatarUrl } = session;
  waiting.set(id, {
    tag: id,
    title,
    body: textOf(session, msg),
    avatarUrl: getAvatarUrl(avatar, avatarUrl, id) || (type === APP ? appIcon : undefined),
  });
  tell();
}

/** Drops the waiting notifications at logout, so that the next user doesn't see them. */
export function stopAnnouncing(): void {
  tell.cancel();
  waiting.clear();
}
