import ondrel from 'ondrel';
import { getText } from '../../lang';
import { record, text } from '../../read';
import type { MessageKind, Subject } from './kind';

/** Whether an app has marked its message as not for the desktop. */
export function notPlatformSupport(attachment: unknown): boolean {
  const platform = Number(record(attachment).platformSupport) || 0;
  return platform !== 0 && platform !== 2;
}

function summary({ prefix, typeName, item, assimilate }: Subject): string {
  if (notPlatformSupport(item)) {
    return getText('messageTips.platformNotSupport', '收到不支持的消息，请在手机端查看');
  }
  const body = record(item.body);
  const head = text(item.summary) || text(record(item.head).text) || '';
  const title = text(body.title) ?? '';
  const content = text(body.content) ?? '';
  const name = typeName('应用消息', 'app');
  if (assimilate) return prefix + name + [head, title, content].join('\n');
  if (head === '群公告') return `${prefix}[群公告] ${content}`;
  return prefix + (head || title || content || name);
}

export const appCard: MessageKind = {
  type: ondrel.MESSAGE_TYPE_ATTACHMENT,
  key: 'attachment',
  summary,
  offers: ['quote', 'recall'],
};
