/*
 * Keeps the list and the light of the `emoji` shortcut in step with two sources: an answer to a
 * request, and single replies that are pushed. `read` merges an answer into the list, while
 * `updateEmojiItem` applies one pushed reply and notes it in `news`, so that an answer asked for
 * earlier can't undo it. Both write through `items`, and a hidden shortcut is neither asked for
 * nor changed.
 */
import { action } from 'mobx';
import { exceptNews, freshAnswers } from '../../../shared/answers/fresh-answers';
import { overdue } from '../../../shared/answers/overdue';
import { getCurrTs } from '../../../shared/shared-utils';
import type { Rec } from '../../../shared/values/read';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import { type EmojiReplyRecord, emojiReply, hitsOf } from './records';
import { sharedRequest } from './shared-request';
import type { Shortcuts } from './shortcuts';

/** Emojis that others gave the user's messages. */
export function emojiReplies(items: Shortcuts, loginInfo: ReadonlyMap<string, unknown>) {
  // A time that isn't a number becomes NaN, compares as false and so lights nothing.
  const isNew = ({ update_time }: EmojiReplyRecord): boolean =>
    Number(update_time) > items.item('emoji').clickTs;

  const getEmojiReactionMsg = action(
    '搜索七天内用户被表情回复的消息。',
    async (): Promise<EmojiReplyRecord[]> =>
      hitsOf(await io.user.GoGetEmojiReactionMsg()).map(emojiReply),
  );
  const news = freshAnswers();
  const ask = sharedRequest(loginInfo, () => io.user.GoGetEmojiReactionMsg(), news);

  async function read(): Promise<Rec> {
    // Taken before the wait, since it is asked afterwards whether the answer may still touch the
    // state.
    const counts = items.answers.join();
    const { answer, isOld } = await news.ask(ask);
    if (!counts()) return answer;
    const hasFailed = !isResSuccess(answer);
    items.setItemByKey('emoji', { hasFailed });
    if (hasFailed) return answer;
    const told = hitsOf(answer).map(emojiReply);
    const known = items.item('emoji');
    // With 6 pushed into an open list while the answer naming only 5 was on its way, the list
    // becomes 6, 5.
    const list = exceptNews(told, known.list, ({ svr_msg_id }) => svr_msg_id, isOld);
    // After any news the light stays as the push left it, because the answer can't know of that
    // reply.
    items.setItemByKey('emoji', { list, active: isOld() ? known.active : list.some(isNew) });
    return answer;
  }

  return {
    getEmojiReactionMsg,

    emojiItemUpdate: async (given?: readonly EmojiReplyRecord[]): Promise<void> => {
      if (!items.item('emoji').visible) return;
      if (given) items.setItemByKey('emoji', { list: given, active: given.some(isNew) });
      else await overdue.ask('emoji replies', read);
    },

    updateEmojiItem: action(
      '根据表情回复透传更新直达号表情记录及高亮状态',
      (reply: EmojiReplyRecord): void => {
        const { visible, active, list } = items.item('emoji');
        if (!visible) return;
        const isOpen = items.isOpen('emoji');
        // Only an open list has the reply already: a closed one needs an answer to a later request.
        news.onNews(isOpen ? reply.svr_msg_id : []);
        if (!isOpen && reply.isAddEmoji && !reply.isSelfReply && !reply.isCurrSession) {
          items.setItemByKey('emoji', { active: true });
          return;
        }
        // Taking out the entry with the same id first keeps a message from standing in the list
        // twice.
        const others = list.filter(({ svr_msg_id }) => svr_msg_id !== reply.svr_msg_id);
        // A reply that is taken back puts out the light only if no other entry is newer than the
        // last look.
        const goesOut = !reply.isAddEmoji && !others.some(isNew);
        items.setItemByKey('emoji', {
          ...(isOpen && { list: reply.json?.reactions?.length ? [reply, ...others] : others }),
          ...(goesOut && { active: false }),
          ...(!active && { clickTs: getCurrTs() }),
        });
      },
    ),
  };
}
