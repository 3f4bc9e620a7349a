/*
 * Reads a contact card out of a message, sums it up in one line and turns a card back into a
 * client item. `read` passes each field through `text`, and `summary` then words the line by who
 * wrote the card.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { text } from '../../values/read';
import { firstItem } from '../items';
import { calledIn, copying, lookUp, type MessageKind, type Subject, writerOf } from './kind';

interface NameCardContent {
  uid?: string;
  name?: string;
  /** The person's picture. */
  mid?: string;
  company_name?: string;
}

function summary(subject: Subject<NameCardContent>): string {
  const { prefix, content, msg, userInfo, hideCard } = subject;
  const kind = `[${lookUp('card', '名片')}]`;
  if (hideCard) return prefix + kind;
  // Without a name to show, the bracketed kind takes its place, so the sentence still has an
  // object.
  const name = calledIn(subject, content.uid, content.name) || kind;
  // The user's own card leaves out the prefix: even in a group it reads 你推荐了王五, with no sender in
  // front.
  if (msg.u?.uid === userInfo?.uid) return getText('card.to', '你推荐了') + name;
  return writerOf(subject) + getText('card.form', '向你推荐了') + name;
}

export const nameCard: MessageKind<NameCardContent> = {
  type: ondrel.MESSAGE_TYPE_CARD,
  read(msg) {
    const { uid, name, mid, company_name } = firstItem(msg, 'nameCard');
    return {
      uid: text(uid),
      name: text(name),
      mid: text(mid),
      company_name: text(company_name),
    };
  },
  isFilled: ({ uid, name }) => Boolean(uid || name),
  summary,
  build: copying('nameCard', 'company_name name uid mid'),
  offers: ['forward', 'quote', 'forward2H5App', 'multi', 'recall'],
  filterTitle: null,
};
