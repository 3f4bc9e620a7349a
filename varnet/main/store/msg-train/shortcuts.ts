import { action } from 'mobx';
import { Latest } from '../../../shared/answers/latest';
import { local } from '../../../shared/page/storage';
import type { ItemKey, ItemOf, MsgTrainItem } from './items';
import type { MsgTrainState } from './state';

const clickKey = (key: string): string => `mtct-${key}`;

/** Only mentions that came after the user's last look light the item. */
const hasNewMention = ({ list, clickTs }: ItemOf<'at'>): boolean =>
  list.some(({ readstatus, send_time }) => !Number(readstatus) && Number(send_time) > clickTs);

/** The items themselves. Every change of one comes through here. */
export function shortcuts(state: MsgTrainState, loginInfo: ReadonlyMap<string, unknown>) {
  const uid = () => loginInfo.get('uid');
  /** For answers that concern the items: a reset drops them. */
  const answers = new Latest(uid);
  /** For pages of the lists that grow: leaving the panel drops them too. */
  const pages = { follow: new Latest(uid), todo: new Latest(uid) };

  const getItemByKey = <Key extends ItemKey>(key: Key): ItemOf<Key> | undefined =>
    state.items.find((item): item is ItemOf<Key> => item.key === key);

  /** The items are there from the start, and new ones after each reset. */
  function item<Key extends ItemKey>(key: Key): ItemOf<Key> {
    const found = getItemByKey(key);
    if (!found) throw new Error(`The message train has no item "${key}"`);
    return found;
  }

  function replace(next: MsgTrainItem): void {
    state.items = state.items.map((one) => (one.key === next.key ? next : one));
  }

  const setItemByKey = action(
    '修改消息直达号目标元素配置',
    <Key extends ItemKey>(key: Key, fields: Partial<ItemOf<Key>>): void => {
      if ('clickTs' in fields && fields.clickTs) local.set(clickKey(key), fields.clickTs);
      const next: MsgTrainItem = { ...item(key), ...fields };
      const isJudged = next.key === 'at' && fields.active;
      replace(isJudged ? { ...next, active: hasNewMention(next) } : next);
    },
  );

  return {
    answers,
    pages,
    item,
    isOpen: (key: ItemKey): boolean => state.currItemKey === key,

    /** A panel opens on its first page again. */
    emptyList: (key: string): void => {
      const original = state.defItems.find((one) => one.key === key);
      if (!original || !('list' in original)) return;
      if (original.key === 'follow' || original.key === 'todo') pages[original.key].stop();
      replace({ ...item(original.key), list: original.list } as MsgTrainItem);
    },

    resetItems: (): void => {
      for (const latest of [answers, pages.follow, pages.todo]) latest.stop();
      state.items = state.defItems.map((one) =>
        'clickTs' in one ? { ...one, clickTs: Number(local.get(clickKey(one.key))) || 0 } : one,
      );
    },

    getItemByKey,
    setItemByKey,
    getItemList: (key: ItemKey): object => {
      const found = getItemByKey(key);
      return found && 'list' in found ? found.list : {};
    },
  };
}

export type Shortcuts = ReturnType<typeof shortcuts>;
