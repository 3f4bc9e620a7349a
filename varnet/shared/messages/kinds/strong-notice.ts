import ondrel from 'ondrel';
import { record, text } from '../../read';
import type { ClientItem } from '../../types';
import { copied, type MessageKind } from './kind';
import { asText } from './quote';

/** 9999 days: it waits until it is answered. */
const CALL_DELAY_S = 863_913_600;

function build(value: unknown): ClientItem {
  const times = { createTime: Math.round(Date.now() / 1000), delayTime: CALL_DELAY_S };
  const fields = { ...record(value), ...times };
  return copied('call', fields, 'accept callId createTime delayTime receivers total txt');
}

export const strongNotice: MessageKind = {
  type: ondrel.MESSAGE_TYPE_STRONG_NEWS,
  key: 'call',
  summary: ({ prefix, typeName, item }) =>
    `${prefix}${typeName('强通知', 'call')} ${text(record(item.txt).v) ?? ''}`,
  build,
  offers: ['forward', 'collection', 'multi', 'copy', 'quote', 'forward2H5App'],
  forwarded: asText,
  receipt: 'accepted',
};
