/*
 * Feeds the `follow` shortcut: `readNewest` decides only whether it is lit, and `getFollowMsgList`
 * fills its list page by page. A message that is pushed goes to the front of an open list or
 * lights a closed one. It is also noted in `news`, which makes `readNewest` drop an answer that
 * was asked for before it.
 */
import { uniqBy } from 'lodash-es';
import { action } from 'mobx';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { overdue } from '../../../shared/answers/overdue';
import { type Rec, record } from '../../../shared/values/read';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { Page } from './items';
import { hitsOf, type TrainMsgRecord, trainMessage } from './records';
import { sharedRequest } from './shared-request';
import type { Shortcuts } from './shortcuts';

/** What the people whom the user follows have written. */
export function followedMessages(items: Shortcuts, loginInfo: ReadonlyMap<string, unknown>) {
  const getLastFollowMsg = action(
    '获取会话中关注人发送的最后一条信息（用于判断高亮逻辑）',
    (): Promise<Rec> => io.user.GoGetLastFollowMsg(),
  );
  const news = freshAnswers();
  const askNewest = sharedRequest(loginInfo, getLastFollowMsg, news);

  async function readNewest(): Promise<Rec> {
    const counts = items.answers.join();
    const { answer, isOld } = await news.ask(askNewest);
    // Here news discards the whole answer: one without hits would otherwise put out the light that
    // a push has just lit.
    if (!isResSuccess(answer) || !counts() || isOld()) return answer;
    const newest = hitsOf(answer).map(record);
    const { clickTs } = items.item('follow');
    const active = newest.some(({ send_time }) => Number(send_time) > clickTs);
    items.setItemByKey('follow', { active });
    return answer;
  }

  // Reads the list anew at each call, so that a change made during a wait isn't overwritten with
  // an older copy.
  const changePage = (fields: Partial<Page<TrainMsgRecord>>): void =>
    items.setItemByKey('follow', { list: { ...items.item('follow').list, ...fields } });

  return {
    getLastFollowMsg,

    followItemUpdate: async (): Promise<void> => {
      if (items.item('follow').visible) await overdue.ask('followed messages', readNewest);
    },

    getFollowMsgList: action(
      '获取“特别关注”的消息',
      async (query: { search_after?: string; size?: number } = {}): Promise<Rec | undefined> => {
        const page = items.item('follow').list;
        const { search_after, size = page.size } = query;
        // A request for the first page replaces one that is on its way, since there is news.
        if (page.loading && search_after) return undefined;
        // If this says no after the wait, the answer still goes to the caller but changes nothing,
        // `loading` included.
        const counts = items.pages.follow.start();
        // A first page empties the list at once, so what arrives is added to nothing old. A later
        // page keeps what is there.
        changePage({ loading: true, ...(!search_after && { noMore: false, datas: [] }) });
        const answer = await io.user.GoGetFollowMsgList({
          ...(search_after && { search_after }),
          size,
        });
        if (!counts()) return answer;
        items.setItemByKey('follow', { hasFailed: !isResSuccess(answer) });
        if (!isResSuccess(answer)) {
          changePage({ loading: false });
          return answer;
        }
        // Read again after the wait: `page` from above lacks the messages that `addFollowMsg` has
        // put in front meanwhile.
        const { datas } = items.item('follow').list;
        const found = hitsOf(answer).map(trainMessage);
        // An absent total becomes NaN and compares as false, so then only an empty page ends the
        // list. Of two entries with one id `uniqBy` keeps the first, which is the one already
        // shown.
        changePage({
          loading: false,
          noMore: found.length === 0 || datas.length >= Number(record(answer.datas).total),
          datas: uniqBy([...datas, ...found], 'svr_msg_id'),
        });
        return answer;
      },
    ),

    addFollowMsg: action('添加一个透传来的关注消息', (message: TrainMsgRecord): void => {
      const { visible, list } = items.item('follow');
      if (!visible) return;
      news.onNews();
      if (items.isOpen('follow')) changePage({ datas: [message, ...list.datas] });
      else items.setItemByKey('follow', { active: true });
    }),
  };
}

export type FollowedMessages = ReturnType<typeof followedMessages>;
