import { action, runInAction } from 'mobx';
import { list, type Rec, record } from '../../../shared/read';
import { getCurrTs } from '../../../shared/shared-utils';
import { io } from '../../io';
import { TrainBase } from './base';
import type { AtType } from './items';
import { type EmojiReplyRecord, emojiReply, type TrainMsgRecord, trainMessage } from './records';

export const hitsOf = (answer: Rec): unknown[] => list(record(answer.datas).hits);

/** Mentions, and emojis for the user's own messages. */
export abstract class AttentionActions extends TrainBase {
  readonly #mentions: Record<AtType, () => Promise<TrainMsgRecord[]>> = {
    atMe: this.shared(() => this.getAtMeMsgList()),
    atOthers: this.shared(() => this.getAtOthersMsgList()),
  };
  readonly #replies = this.shared(() => this.getEmojiReactionMsg());

  setAtType = (type?: AtType): Promise<void> => {
    this.setItemByKey('at', { type: type || 'atMe' });
    return this.atItemUpdate();
  };

  atItemUpdate = async (given?: TrainMsgRecord[]): Promise<void> => {
    const item = this.item('at');
    if (!item.visible) return;
    const { type } = item;
    if (!given) this.setItemByKey('at', { loading: true });
    const messages = given ?? (await this.#mentions[type]());
    // The user has turned to the other list, or has gone.
    if (item !== this.item('at') || item.type !== type) return;
    runInAction(() => {
      item.list = messages;
      if (!given) item.loading = false;
      this.judgeMentions();
    });
  };

  addAtMeMsg = (message: TrainMsgRecord): void => {
    const { visible, type, list } = this.item('at');
    if (visible && type === 'atMe') void this.atItemUpdate([message, ...list]);
  };

  readonly getAtMeMsgList = action(
    '获取“别人@我的”的消息',
    async (): Promise<TrainMsgRecord[]> =>
      hitsOf(await io.user.GoGetAtMeMsgList()).map(trainMessage),
  );

  readonly getAtOthersMsgList = action(
    '获取“我@别人的”的消息',
    async (): Promise<TrainMsgRecord[]> =>
      hitsOf(await io.user.GoGetAtOthersMsgList()).map(trainMessage),
  );

  emojiItemUpdate = async (given?: EmojiReplyRecord[]): Promise<void> => {
    const item = this.item('emoji');
    if (!item.visible) return;
    const messages = given ?? (await this.#replies());
    if (item !== this.item('emoji')) return;
    runInAction(() => {
      item.list = messages;
      item.active = messages.some(({ update_time }) => Number(update_time) > item.clickTs);
    });
  };

  readonly getEmojiReactionMsg = action(
    '搜索七天内用户被表情回复的消息。',
    async (): Promise<EmojiReplyRecord[]> =>
      hitsOf(await io.user.GoGetEmojiReactionMsg()).map(emojiReply),
  );

  readonly updateEmojiItem = action(
    '根据表情回复透传更新直达号表情记录及高亮状态',
    (reply: EmojiReplyRecord): void => {
      const item = this.item('emoji');
      if (!item.visible) return;
      const wasActive = item.active;
      const others = item.list.filter(({ svr_msg_id }) => svr_msg_id !== reply.svr_msg_id);
      if (this.isOpen('emoji')) {
        item.list = reply.json?.reactions?.length ? [reply, ...others] : others;
      } else if (reply.isAddEmoji && !reply.isSelfReply && !reply.isCurrSession) {
        item.active = true;
        return;
      }
      const isNew = ({ update_time }: EmojiReplyRecord) => Number(update_time) > item.clickTs;
      if (!reply.isAddEmoji && !others.some(isNew)) item.active = false;
      if (!wasActive) this.setItemByKey('emoji', { clickTs: getCurrTs() });
    },
  );
}
