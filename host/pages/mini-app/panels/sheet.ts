import { fields, list, text } from '../../../component/util/read';
import { words } from '../words';
import type { Choice, Panel } from './panels';
import { titleOf } from './parts';

export function sheetPanel(options: unknown, close: (tapIndex: number) => void): Panel {
  const { title, cancelButton, itemList, itemColor } = fields(options);
  const head = words(title) || '请选择';
  const cancel = () => close(-1);
  const items = list(itemList).map(
    (item, index): Choice => ({
      label: words(item) || '-',
      colour: text(itemColor),
      act: () => close(index),
    }),
  );
  return {
    kind: 'sheet',
    title: head,
    content: [titleOf(head)],
    list: items.length ? items : [{ label: '没有可选择的项', act: cancel }],
    cancel: { label: words(cancelButton) || '取消', act: cancel },
  };
}
