/*
 * Turns what was written into the kind and value of one message: a lone picture or a lone text
 * gets a kind of its own, and everything else becomes a mixed list, on request with line breaks
 * around the pictures.
 */
import ondrel from 'ondrel';
import { escapeText } from '../../../shared/messages/html';
import type { RichItem, TextItem } from '../editor';

const line: TextItem = { key: 'txt', val: '\n' };

/** Pictures stand in lines of their own. */
function withLineBreaks(items: readonly RichItem[]): RichItem[] {
  return items.flatMap((item, at): RichItem[] => {
    const [before, after] = [items[at - 1], items[at + 1]];
    // Beside a text the text carries the break, so only a picture right behind another needs an
    // item for it.
    if (item.key === 'img') return before?.key === 'img' ? [line, item] : [item];
    const start = before && !item.val.startsWith('\n') ? '\n' : '';
    const end = after && !item.val.endsWith('\n') ? '\n' : '';
    return [{ ...item, val: start + item.val + end }];
  });
}

/** The kind and value of the message that the written items make. */
export function messageOf(items: readonly RichItem[], addsLineBreaks: boolean) {
  const [only] = items;
  if (only && items.length === 1) {
    // Only a lone text is escaped here; texts in a mixed message keep their raw characters.
    return only.key === 'img'
      ? { messageType: ondrel.MESSAGE_TYPE_IMG, value: only }
      : { messageType: ondrel.MESSAGE_TYPE_TEXT, value: { val: escapeText(only.val) } };
  }
  const value = addsLineBreaks ? withLineBreaks(items) : items.map((item) => ({ ...item }));
  return { messageType: ondrel.MESSAGE_TYPE_MIXED, value };
}
