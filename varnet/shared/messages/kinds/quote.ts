import ondrel from 'ondrel';
import type { ClientItem } from '../../types';
import { record, text } from '../../values/read';
import { firstItem } from '../items';
import { lookUp, type MessageKind, type Outgoing, usual } from './kind';

interface QuoteContent {
  /** What the message itself says. */
  val?: string;
  srvMsgId?: string;
  /** Where the chain of answers began. */
  srvRootMsgId?: string;
  /** Summary of the quoted message, with its author. */
  origtxt?: string;
  /** Body of the quoted message. */
  originJson?: string;
}

function build(value: unknown): ClientItem {
  const fields = record(value);
  const { quote } = fields;
  const source = quote ? record(quote) : fields;
  return {
    key: 'reference',
    srvMsgId: quote ? source.serverId : source.srvMsgId,
    srvRootMsgId: source.srvRootMsgId,
    origtxt: { v: quote ? source.origtxt : record(source.origtxt).v },
    txt: { v: quote ? fields.val : record(fields.txt).v },
    originJson: source.originJson,
  };
}

/** A message that only means something where it was written is forwarded as what it says. */
export const asText = ([item]: ClientItem[]): Outgoing => ({
  messageType: ondrel.MESSAGE_TYPE_TEXT,
  value: { val: record(item?.txt).v ?? '' },
});

/** An answer to another message. */
export const quote: MessageKind<QuoteContent> = {
  type: ondrel.MESSAGE_TYPE_QUOTE,
  read(msg) {
    const { txt, srvMsgId, srvRootMsgId, origtxt, originJson } = firstItem(msg, 'reference');
    return {
      val: text(record(txt).v),
      srvMsgId: text(srvMsgId),
      srvRootMsgId: text(srvRootMsgId),
      origtxt: text(record(origtxt).v),
      originJson: text(originJson),
    };
  },
  summary: ({ prefix, content }) => prefix + (content.val || `[${lookUp('quote', '引用')}]`),
  build,
  offers: [...usual, 'copy', 'quote', 'forward2H5App', 'reedit'],
  filterTitle: null,
  forwarded: asText,
  foldsAsText: true,
};
