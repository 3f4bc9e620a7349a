import { get } from 'lodash-es';
import type { PushDescriptor, Rec } from '../../types';
import { protocol } from '../const';
import { msgParse } from '../data-handle/msg-analysis';

/** The protocol number inside a push, whose text at `path` is parsed in place. */
export const protocolOf = (push: Rec, path: 'push_msg' | 'notice'): unknown =>
  get(msgParse(push, path), [path, 'protocol']);

/** The application messages of one protocol; many events share their command. */
export const appNotice = (number: string): PushDescriptor => ({
  key: protocol.CMD_APP_MSG_NOTICE,
  condition: (push) => protocolOf(push, 'push_msg') === number,
});

/** The pass-through notices of one protocol. */
export const transferNotice = (number: string): PushDescriptor => ({
  key: protocol.CMD_TRANSFER_NOTICE_ARRIVING,
  condition: (push) => protocolOf(push, 'notice') === number,
});

/** Changes of who has read messages, in one type of conversation. */
export const readStatusNotice = (conversationType: string): PushDescriptor => ({
  key: protocol.CMD_MSG_READ_STATUS_NOTICE,
  condition: ({ conversation_type }) => String(conversation_type) === conversationType,
});
