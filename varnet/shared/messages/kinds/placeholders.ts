import ondrel from 'ondrel';
import { type MessageKind, named, ofLine } from './kind';

const placeholder = (type: string, name: string, key: string): MessageKind => ({
  type,
  read: () => undefined,
  summary: named(name, key),
  build: null,
  offers: ofLine,
  hasNoMenu: true,
  filterTitle: null,
});

/** Stands for every kind that this client doesn't know. */
export const unknown = placeholder(ondrel.MESSAGE_TYPE_UNKNOWN, '未知消息', 'unkonwn');

/** Kinds that are named and never shown. */
export const placeholders = {
  systemEmoji: placeholder(ondrel.MESSAGE_TYPE_SYSTEM_EMOJI, '系统表情', 'systemEmo'),
  userEmoji: placeholder(ondrel.MESSAGE_TYPE_USERP_EMOJI, '自定义表情', 'userEmo'),
  luckyMoney: placeholder(ondrel.MESSAGE_TYPE_LUCKY_MONEY, '红包', 'unknownType'),
};
