/*
 * Handles a bundle of messages that travels as a single item, with the bodies in `msgs` and their
 * lines in `sum`.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import type { MessageBody } from '../../types';
import { list, text } from '../../values/read';
import { readBody } from '../body';
import { firstItem } from '../items';
import { copying, lookUp, type MessageKind, usual } from './kind';

interface MergedRecordContent {
  title?: string;
  /** As their senders' clients have written them. */
  msgs: MessageBody[];
  /** A line for each message. */
  sum: string[];
}

/** Several messages, forwarded as one. */
export const mergedRecord: MessageKind<MergedRecordContent> = {
  type: ondrel.MESSAGE_TYPE_COMBINE,
  // Each body goes through `readBody`. A line that isn't text becomes an empty one instead of
  // being dropped, so the later lines keep their places.
  read(msg) {
    const item = firstItem(msg, 'combine');
    return {
      title: text(item.text),
      msgs: list(item.msgs).map(readBody),
      sum: list(item.sum).map((line) => text(line) ?? ''),
    };
  },
  // The list turns into text joined by commas, so records with different lines compare as
  // different.
  summary: ({ prefix, content, assimilate }) =>
    `${prefix}[${lookUp('record', '聊天记录')}]${assimilate ? content.sum : ''}`,
  build: copying('combine', 'text msgs sum'),
  offers: [...usual, 'quote', 'forward2H5App'],
  filterTitle: () => getText('records.types.record', '聊天记录'),
};
