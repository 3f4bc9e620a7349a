/*
 * Switches between the panels: puts out the light of the item opened, starts its request and
 * empties the list of the one left behind. An item with its own click action does not become the
 * open panel.
 */
import { action } from 'mobx';
import { getCurrTs } from '../../../shared/shared-utils';
import type { ItemKey } from './items';
import type { Shortcuts } from './shortcuts';
import type { MsgTrainState } from './state';

/** Which panel of the message train is open. `load` is what opening each asks for. */
export function openItem(
  state: MsgTrainState,
  items: Shortcuts,
  load: Partial<Record<ItemKey, () => Promise<unknown>>>,
) {
  const setCurrItemKey = action('设置消息直达号开关配置', (key: string): void => {
    const item = state.items.find((one) => one.key === key);
    if (key && !item) {
      console.warn('不存在的直达号项目类型：', key);
      return;
    }
    if (item) {
      if ('clickTs' in item) items.setItemByKey(item.key, { active: false, clickTs: getCurrTs() });
      void load[item.key]?.();
      if (item.click) {
        item.click();
        return;
      }
    }
    const left = state.currItemKey;
    // Opening the same item again keeps its list, and so does leaving the mentions.
    if (left !== key && left !== 'at') items.emptyList(left);
    state.currItemKey = key;
  });

  return { setCurrItemKey, close: (): void => setCurrItemKey('') };
}
