/*
 * Fills the 'at' item with one of two lists, depending on the tab in its `type`. A list comes
 * either from the server through `read` or directly from the caller through `show`, and both end
 * in setItemByKey. Answers may arrive late, so `read` checks that the login and tab are still
 * those it asked for, and it reconciles the answer with messages shown in the meantime.
 */
import { action } from 'mobx';
import { exceptNews, freshAnswers } from '../../../shared/answers/fresh-answers';
import { overdue } from '../../../shared/answers/overdue';
import type { Rec } from '../../../shared/values/read';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { AtType } from './items';
import { hitsOf, type TrainMsgRecord, trainMessage } from './records';
import { sharedRequest } from './shared-request';
import type { Shortcuts } from './shortcuts';

/** Messages that mention the user, and those in which he mentions others. */
export function mentions(items: Shortcuts, loginInfo: ReadonlyMap<string, unknown>) {
  const getAtMeMsgList = action(
    '获取“别人@我的”的消息',
    async (): Promise<TrainMsgRecord[]> =>
      hitsOf(await io.user.GoGetAtMeMsgList()).map(trainMessage),
  );

  const getAtOthersMsgList = action(
    '获取“我@别人的”的消息',
    async (): Promise<TrainMsgRecord[]> =>
      hitsOf(await io.user.GoGetAtOthersMsgList()).map(trainMessage),
  );

  // Calls made while a request is unanswered share it, separately for the two tabs, so switching
  // tabs still sends a request of its own.
  const ask: Record<AtType, () => Promise<Rec>> = {
    atMe: sharedRequest(loginInfo, () => io.user.GoGetAtMeMsgList()),
    atOthers: sharedRequest(loginInfo, () => io.user.GoGetAtOthersMsgList()),
  };

  const { onNews, since } = freshAnswers();
  const idOf = ({ svr_msg_id }: TrainMsgRecord): string => svr_msg_id;

  /**
   * Shows the list and lights the item; `hasNewMention` decides from the list whether it stays lit.
   */
  function show(list: readonly TrainMsgRecord[]): void {
    // Compared as objects, not by id: messages carried over from the shown list are the same
    // objects and are not news again.
    const known = new Set(items.item('at').list);
    onNews(list.filter((message) => !known.has(message)).map(idOf));
    items.setItemByKey('at', { list, active: true });
  }

  async function read(): Promise<Rec> {
    const { type } = items.item('at');
    const counts = items.answers.join();
    // Taken before the request goes out, so that mentions arriving during the wait can be told
    // from older ones when the answer is merged.
    const isOld = since();
    items.setItemByKey('at', { loading: true });
    const answer = await ask[type]();
    // The user may have turned to the other list meanwhile.
    if (!counts() || items.item('at').type !== type) return answer;
    const hasFailed = !isResSuccess(answer);
    items.setItemByKey('at', { hasFailed, loading: false });
    // A failure leaves the list and the light as they were and only sets the flag.
    if (hasFailed) return answer;
    const told = hitsOf(answer).map(trainMessage);
    const list = exceptNews(told, items.item('at').list, idOf, isOld);
    items.setItemByKey('at', { list, active: true });
    return answer;
  }

  const atItemUpdate = async (given?: readonly TrainMsgRecord[]): Promise<void> => {
    if (!items.item('at').visible) return;
    if (given) show(given);
    else await overdue.ask('mentions', read);
  };

  return {
    getAtMeMsgList,
    getAtOthersMsgList,
    atItemUpdate,

    setAtType: (type: AtType = 'atMe'): Promise<void> => {
      // The shown list belongs to the other tab.
      if (items.item('at').type !== type) items.setItemByKey('at', { type, list: [] });
      return atItemUpdate();
    },

    addAtMeMsg: (message: TrainMsgRecord): void => {
      const { visible, type, list } = items.item('at');
      // On the other tab the message is not shown; it would not belong to that list.
      if (visible && type === 'atMe') show([message, ...list]);
    },
  };
}

export type Mentions = ReturnType<typeof mentions>;
