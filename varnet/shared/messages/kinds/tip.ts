/*
 * Turns a notice about the conversation into its typed form and its line. `read` flattens the
 * item, `summary` picks the text by event from `tipsEvents`, and `build` makes the client item
 * from a plain value.
 */
import ondrel from 'ondrel';
import { withColon } from '../../lang/punctuation';
import type { ClientItem } from '../../types';
import { type Rec, record, text } from '../../values/read';
import { readPeople } from '../body';
import { firstItem } from '../items';
import { type TipItem, tipsEvents } from '../tips';
import { type MessageKind, ofLine, type Subject } from './kind';

function summary({ msg, content, userInfo }: Subject<TipItem>): string {
  const toText = tipsEvents[content.event ?? ''] ?? tipsEvents._unkonwn;
  // The subject's `prefix` isn't used, since a notice has no writer in front. Only the name of a
  // folded group is added here.
  const group = msg.originSesName ? withColon(msg.originSesName) : '';
  // The uid comes after the spread, so the current user's replaces a `uid` field that the message
  // itself carries.
  return group + (toText?.({ ...content, uid: userInfo?.uid }) ?? '');
}

function build(value: unknown): ClientItem {
  const { event, sender, time, receiver } = record(value);
  const from = record(sender);
  const to = record(receiver);
  return {
    key: 'tips',
    event,
    sender: { name: from.name, uid: from.uid },
    ...(time !== undefined && { time }),
    receiver: { name: to.name ?? '', uid: to.uid ?? '' },
  };
}

/** Says what happened in the conversation. */
export const tip: MessageKind<TipItem> = {
  type: ondrel.MESSAGE_TYPE_TIPS,
  read(msg) {
    const { content, ...fields } = firstItem(msg, 'tips');
    // On the wire it lies one level deeper.
    const item: Rec = { ...record(content), ...fields };
    // The spread keeps unchecked fields such as `time`; the named ones below replace their raw
    // values.
    return {
      ...item,
      event: text(item.event),
      notify: text(item.notify),
      sender: readPeople([item.sender])[0],
      receiver: readPeople(item.receiver),
    };
  },
  summary,
  build,
  offers: ofLine,
  hasNoMenu: true,
  filterTitle: null,
};
