import ondrel from 'ondrel';
import { type MessageKind, named, usual } from './kind';

/** Stands for every kind that this client doesn't know. */
export const unknown: MessageKind = {
  type: ondrel.MESSAGE_TYPE_UNKNOWN,
  summary: named('未知消息', 'unkonwn'),
  offers: usual,
};

/** Kinds that are named and never shown. */
export const placeholders: MessageKind[] = [
  {
    type: ondrel.MESSAGE_TYPE_SYSTEM_EMOJI,
    summary: named('系统表情', 'systemEmo'),
    offers: usual,
  },
  {
    type: ondrel.MESSAGE_TYPE_USERP_EMOJI,
    summary: named('自定义表情', 'userEmo'),
    offers: usual,
  },
  {
    type: ondrel.MESSAGE_TYPE_LUCKY_MONEY,
    summary: named('红包', 'unknownType'),
    offers: usual,
  },
];
