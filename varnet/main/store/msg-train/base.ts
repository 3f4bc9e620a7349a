import { action } from 'mobx';
import { local } from '../../../shared/storage';
import type { StoreState } from '..';
import type { ItemKey, ItemOf } from './items';
import type { MsgTrainState } from './state';

const clickKey = (key: string): string => `mtct-${key}`;

/** When the user last looked at the item on this machine, in seconds. */
export const storedClickTs = (key: string): number => Number(local.get(clickKey(key))) || 0;

/** What all parts of `MsgTrainAction` work on. */
export abstract class TrainBase {
  readonly state: MsgTrainState;
  /** The logged-in user. */
  readonly loginInfo: ReadonlyMap<string, unknown>;

  constructor(states: Pick<StoreState, 'msgTrain' | 'loginInfo'>) {
    this.state = states.msgTrain;
    this.loginInfo = states.loginInfo.loginInfo;
  }

  getItemByKey = <Key extends ItemKey>(key: Key): ItemOf<Key> | undefined =>
    this.state.items.find((item): item is ItemOf<Key> => item.key === key);

  getItemList = (key: ItemKey): object => {
    const item = this.getItemByKey(key);
    return item && 'list' in item ? item.list : {};
  };

  readonly setItemByKey = action(
    '修改消息直达号目标元素配置',
    <Key extends ItemKey>(key: Key, fields: Partial<ItemOf<Key>>): void => {
      if ('clickTs' in fields && fields.clickTs) local.set(clickKey(key), fields.clickTs);
      Object.assign(this.item(key), fields);
      if (key === 'at' && fields.active) this.judgeMentions();
    },
  );

  /** The mentions light their item only with one that came after the user's last look. */
  protected judgeMentions(): void {
    const { list, clickTs } = this.item('at');
    this.item('at').active = list.some(
      ({ readstatus, send_time }) => Number(readstatus) === 0 && Number(send_time) > clickTs,
    );
  }

  /** The items are there from the start, and new ones after each reset. */
  protected item<Key extends ItemKey>(key: Key): ItemOf<Key> {
    const item = this.getItemByKey(key);
    if (!item) throw new Error(`The message train has no item "${key}"`);
    return item;
  }

  protected isOpen(key: ItemKey): boolean {
    return this.state.currItemKey === key;
  }

  /** One request for all who ask while it is on its way, as long as they ask for the same user. */
  protected shared<Answer>(ask: () => Promise<Answer>): () => Promise<Answer> {
    let pending: { uid: unknown; answer: Promise<Answer> } | undefined;
    return () => {
      const uid = this.loginInfo.get('uid');
      if (pending && pending.uid === uid) return pending.answer;
      const answer = ask().finally(() => {
        if (pending?.answer === answer) pending = undefined;
      });
      pending = { uid, answer };
      return answer;
    };
  }
}
