import { cloneDeep } from 'lodash-es';
import { action } from 'mobx';
import { main } from '../../../shared/event-names';
import { type Rec, record, text } from '../../../shared/read';
import { getCurrTs } from '../../../shared/shared-utils';
import { event } from '../../event/bus';
import { io } from '../../io';
import type { StoreState } from '..';
import { storedClickTs } from './base';
import { cloudConfs } from './cloud-confs';
import type { ItemKey, MsgTrainItem } from './items';
import { QuickReplyActions } from './quick-replies';
import type { TrainMsgRecord } from './records';

const FOLLOWED = '110011';
const LATER_CHANGED = '131011';

/** Which messages have been read: those of a conversation, of a group, or single ones. */
interface ReadMark {
  sesId?: string;
  groupId?: string;
  msgId?: string;
  msgIds?: string[];
}

const contentOf = (push: Rec): Rec => record(record(push.push_msg).content);

/** All that changes `MsgTrainState`. */
export class MsgTrainAction extends QuickReplyActions {
  constructor(states: Pick<StoreState, 'msgTrain' | 'loginInfo'>) {
    super(states);
    this.destroy();
    event.on(main.logout, this.#forgetUser);
  }

  initMsgTrain = (): void => {
    const { ToMsgTrainNotice, ToSetFollowNotice, ToDealLaterNotice } = io.user;
    this.#stopListening();
    void this.getCloudConfs();
    ToMsgTrainNotice.on((push) => {
      const confs = cloudConfs(contentOf(push).datas);
      if (confs.length > 0) this.updateMsgTrainConf(confs);
    });
    ToSetFollowNotice.on((push) => {
      const { event: kind, datas } = contentOf(push);
      const { uid, cid } = record(datas);
      if (kind && uid) this.updateFollowList(text(kind) === FOLLOWED, String(uid), text(cid) ?? '');
    });
    ToDealLaterNotice.on((push) => {
      const { event: kind, datas } = contentOf(push);
      if (text(kind) !== LATER_CHANGED) return;
      this.setItemByKey('todo', { active: Boolean(Number(record(datas).undo)) });
      if (this.isOpen('todo')) void this.getDealLaterList();
    });
    void this.getFollowList();
  };

  readonly setCurrItemKey = action('设置消息直达号开关配置', (key: string): void => {
    const item = this.state.items.find((one) => one.key === key);
    if (key && !item) {
      console.warn('不存在的直达号项目类型：', key);
      return;
    }
    if (item) {
      if ('clickTs' in item) this.setItemByKey(item.key, { active: false, clickTs: getCurrTs() });
      void this.#load[item.key]?.();
      if (item.click) {
        item.click();
        return;
      }
    }
    const left = this.state.currItemKey;
    if (left !== key && left !== 'at') this.#emptyList(left);
    this.state.currItemKey = key;
  });

  close = (): void => this.setCurrItemKey('');

  updateMsgTrainReadStatus = ({ sesId, groupId, msgId, msgIds }: ReadMark): void => {
    if (!sesId && !groupId && !msgId && !msgIds) return;
    const isRead = ({ svr_msg_id, to_gid, from_uid }: TrainMsgRecord): boolean =>
      sesId === (to_gid === '0' ? from_uid : to_gid) ||
      groupId === to_gid ||
      msgId === svr_msg_id ||
      (msgIds?.includes(svr_msg_id) ?? false);
    const marked = (one: TrainMsgRecord) => (isRead(one) ? { ...one, readstatus: '1' } : one);
    void this.atItemUpdate(this.item('at').list.map(marked));
    this.#markFollowed(isRead);
  };

  readonly destroy = action('销毁重置数据', (): void => {
    const { state } = this;
    state.items = cloneDeep(state.defItems);
    for (const item of state.items) if ('clickTs' in item) item.clickTs = storedClickTs(item.key);
    state.currItemKey = '';
    Object.assign(state.convGroup, { md5: '', currClsId: null, list: [] });
    this.stillShown.clear();
    state.followUsers.clear();
    this.#stopListening();
  });

  /** What opening an item loads. */
  readonly #load: Partial<Record<ItemKey, () => Promise<unknown>>> = {
    at: () => this.atItemUpdate(),
    follow: () => this.getFollowMsgList(),
    todo: () => this.getDealLaterList(),
    emoji: () => this.emojiItemUpdate(),
  };

  readonly #markFollowed = action((isRead: (message: TrainMsgRecord) => boolean): void => {
    const read = this.item('follow').list.datas.filter(isRead);
    for (const message of read) message.readstatus = '1';
    if (read.length > 0) void this.followItemUpdate();
  });

  /** The next one at this machine must neither see nor save what belongs to this user. */
  readonly #forgetUser = action((): void => {
    this.destroy();
    Object.assign(this.state.foldConv, { curr: null, md5: '', value: {} });
    Object.assign(this.state.quickReplyConf, { key: '', md5: '', value: {} });
    this.state.currQuickReplyClsId = '1';
  });

  /** A panel opens on its first page again. */
  #emptyList(key: string): void {
    const isMeant = (item: MsgTrainItem) => item.key === key;
    const [item, original] = [this.state.items.find(isMeant), this.state.defItems.find(isMeant)];
    if (item && original && 'list' in original) {
      Object.assign(item, { list: cloneDeep(original.list) });
    }
  }

  #stopListening(): void {
    io.user.ToSetFollowNotice.offAll();
    io.user.ToMsgTrainNotice.offAll();
    io.user.ToDealLaterNotice.offAll();
  }
}
