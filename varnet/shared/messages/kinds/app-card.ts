/*
 * Shows messages that apps have put together; nobody can write one here, so `build` is null.
 * `read` passes the card on unchecked, which is why `summary` takes each field through `text` or
 * `record` before using it.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { type Rec, record, text } from '../../values/read';
import { firstItem } from '../items';
import { lookUp, type MessageKind, type Subject } from './kind';

/** Whether an app has marked its message as not for the desktop. */
export function notPlatformSupport(attachment: unknown): boolean {
  // A missing mark, or one that isn't a number, counts as 0 and lets the message through, as 2
  // does; 1 doesn't.
  const platform = Number(record(attachment).platformSupport) || 0;
  return platform !== 0 && platform !== 2;
}

function summary({ prefix, typeName, content: card, assimilate }: Subject<Rec>): string {
  if (notPlatformSupport(card)) {
    return getText('messageTips.platformNotSupport', '收到不支持的消息，请在手机端查看');
  }
  const body = record(card.body);
  const head = text(card.summary) || text(record(card.head).text) || '';
  const title = text(body.title) ?? '';
  const content = text(body.content) ?? '';
  const name = typeName('应用消息', 'app');
  // All three parts go in, since two cards with the same head may differ only in their content.
  if (assimilate) return prefix + name + [head, title, content].join('\n');
  if (head === '群公告') return `${prefix}[${lookUp('announcement', head)}] ${content}`;
  return prefix + (head || title || content || name);
}

/** Its fields are the app's, and keep the names that the app gave them. */
export const appCard: MessageKind<Rec> = {
  type: ondrel.MESSAGE_TYPE_ATTACHMENT,
  read: (msg) => firstItem(msg, 'attachment'),
  summary,
  build: null,
  offers: ['quote', 'recall'],
  filterTitle: () => getText('records.types.notice', '公告'),
};
