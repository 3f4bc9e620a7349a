/*
 * Turns an app's options into a list of choices and reports the position of the one pressed,
 * counted from 0, or -1 for cancel.
 */
import { fields, list, text } from '../../../component/util/read';
import { say } from '../speech';
import { words } from '../words';
import type { Choice, Panel } from './panels';
import { titleOf } from './parts';

export function sheetPanel(options: unknown, close: (tapIndex: number) => void): Panel {
  const { title, cancelButton, itemList, itemColor } = fields(options);
  const head = words(title) || say('choose');
  const cancel = () => close(-1);
  const items = list(itemList).map(
    (item, index): Choice => ({
      label: words(item) || '-',
      colour: text(itemColor),
      act: () => close(index),
    }),
  );
  // With no items, a single row says so and acts like cancel, so the caller still gets -1.
  return {
    kind: 'sheet',
    title: head,
    content: [titleOf(head)],
    list: items.length ? items : [{ label: say('noChoice'), act: cancel }],
    cancel: { label: words(cancelButton) || say('no'), act: cancel },
  };
}
