import ondrel from 'ondrel';
import { record, text } from '../../read';
import type { ClientItem } from '../../types';
import { tipsEvents } from '../tips';
import { type MessageKind, type Subject, usual } from './kind';

function summary({ msg, item, userInfo }: Subject): string {
  // On the wire, what happened lies one level deeper.
  const tip = { ...record(item.content), ...item };
  const toText = tipsEvents[text(tip.event) ?? ''] ?? tipsEvents._unkonwn;
  const group = msg.originSesName ? `${msg.originSesName}：` : '';
  return group + (toText?.({ ...tip, uid: userInfo?.uid }) ?? '');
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

export const tip: MessageKind = {
  type: ondrel.MESSAGE_TYPE_TIPS,
  key: 'tips',
  summary,
  build,
  offers: usual,
};
