/*
 * Handles a notice that its receivers are asked to confirm. `read` takes it from a `call` item and
 * pairs ids with names through `receiversOf`; `isFilled` then looks at those pairs. `build` stamps
 * the times before `copied` picks the listed fields, and forwarding reduces the notice to plain
 * text.
 */
import ondrel from 'ondrel';
import type { ClientItem } from '../../types';
import { list, number, record, text } from '../../values/read';
import { firstItem } from '../items';
import { copied, type MessageKind } from './kind';
import { asText } from './quote';

interface StrongNoticeContent {
  val?: string;
  callId?: string;
  /** How many have confirmed it. */
  accept: number;
  receivers: { uid: string; name: string }[];
}

/** 9999 days: it waits until it is answered. */
const CALL_DELAY_S = 863_913_600;

function build(value: unknown): ClientItem {
  const times = { createTime: Math.round(Date.now() / 1000), delayTime: CALL_DELAY_S };
  // The times are spread last, so they replace any that the value brings. `createTime` counts
  // seconds: 1700000000600 ms becomes 1700000001.
  const fields = { ...record(value), ...times };
  return copied('call', fields, 'accept callId createTime delayTime receivers total txt');
}

/** Ids and names come in two lists of one order. */
function receiversOf(receivers: unknown): StrongNoticeContent['receivers'] {
  const { uids, names } = record(receivers);
  const known = list(names);
  // The ids decide the length: uids a, b with the single name A give b an empty name. An
  // unreadable uid becomes '' and keeps its place, so that later names don't shift.
  return list(uids).map((uid, index) => ({ uid: text(uid) ?? '', name: text(known[index]) ?? '' }));
}

export const strongNotice: MessageKind<StrongNoticeContent> = {
  type: ondrel.MESSAGE_TYPE_STRONG_NEWS,
  read(msg) {
    const { txt, callId, accept, receivers } = firstItem(msg, 'call');
    return {
      val: text(record(txt).v),
      callId: text(callId),
      accept: number(accept),
      receivers: receiversOf(receivers),
    };
  },
  isFilled: ({ val, receivers }) => Boolean(val || receivers.some(({ uid }) => uid)),
  summary: ({ prefix, typeName, content }) =>
    `${prefix}${typeName('强通知', 'call')} ${content.val ?? ''}`,
  build,
  offers: ['forward', 'collection', 'multi', 'copy', 'quote', 'forward2H5App'],
  filterTitle: null,
  forwarded: asText,
  receipt: 'accepted',
};
