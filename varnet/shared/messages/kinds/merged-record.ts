import ondrel from 'ondrel';
import { copying, type MessageKind, usual } from './kind';

/** Several messages, forwarded as one. */
export const mergedRecord: MessageKind = {
  type: ondrel.MESSAGE_TYPE_COMBINE,
  key: 'combine',
  summary: ({ prefix, item, assimilate }) =>
    `${prefix}[聊天记录]${assimilate ? (item.sum ?? '') : ''}`,
  build: copying('combine', 'text msgs sum'),
  offers: [...usual, 'quote', 'forward2H5App'],
};
