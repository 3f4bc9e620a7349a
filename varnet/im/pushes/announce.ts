import { throttle } from 'lodash-es';
import { action } from 'mobx';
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

interface News {
  session: SessionRecord;
  msg: MessageBody;
}

/** By conversation, each with its newest message. */
const waiting = new Map<string, News>();

function textOf({ type, title, noFriends }: SessionRecord, msg: MessageBody): string {
  if (noFriends) return getText('sessionPage.noFrinds', '对方已不是您的联系人');
  const parts = lineParts(type, msg);
  const sendName = parts.msg === msg ? msg.u?.n || title : '';
  const userInfo = { sendName, uid: loginText('uid') };
  const { text } = messageFormat({ ...parts, userInfo, showAlias: true });
  return decodeHTML(beginningOf(text));
}

function noticeOf({ session, msg }: News): DesktopNotice {
  const { id, type, title, avatar, avatarUrl } = session;
  return {
    tag: id,
    title,
    body: textOf(session, msg),
    avatarUrl: getAvatarUrl(avatar, avatarUrl, id) || (type === APP ? appIcon : undefined),
  };
}

/**
 * Words only the messages that are told: in a burst most are followed by newer ones. Within one action the
 * names of all people are gathered once.
 */
const tell = throttle(
  action((): void => {
    const news = [...waiting.values()].filter(({ session }) => !isInView(session.id));
    waiting.clear();
    for (const one of news) void window.__zxDesktop__?.sendNotify(noticeOf(one));
    if (news.length > 0) playMsgPromptTone();
  }),
  PAUSE_MS,
);

/** Tells the user of a message that he doesn't see: on the desktop, and by a tone. */
export function announce(session: SessionRecord, msg: MessageBody): void {
  waiting.set(session.id, { session, msg });
  tell();
}

/** Drops the waiting notifications at logout, so that the next user doesn't see them. */
export function stopAnnouncing(): void {
  tell.cancel();
  waiting.clear();
}
