import ondrel from 'ondrel';
import { getText } from '../../lang';
import { text } from '../../read';
import { copying, type MessageKind, type Subject } from './kind';

function summary({ prefix, item, msg, userInfo, hideCard }: Subject): string {
  if (hideCard) return `${prefix}[名片]`;
  const name = text(item.name) || '[名片]';
  if (msg.u?.uid === userInfo?.uid) return getText('card.to', '你推荐了') + name;
  const sender = userInfo?.sendName || msg.u?.n || msg.user?.name || '';
  return sender + getText('card.form', '向你推荐了') + name;
}

export const nameCard: MessageKind = {
  type: ondrel.MESSAGE_TYPE_CARD,
  key: 'nameCard',
  summary,
  build: copying('nameCard', 'company_name name uid mid'),
  offers: ['forward', 'quote', 'forward2H5App', 'multi', 'recall'],
};
