import { isEmpty, uniqBy } from 'lodash-es';
import { action } from 'mobx';
import { changes, type Lookup } from '../../../shared/answers/changes';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { overdue } from '../../../shared/answers/overdue';
import { getText } from '../../../shared/lang';
import type { MessageRecord } from '../../../shared/types';
import { encodeBase64 } from '../../../shared/values/base64';
import { list, number, type Rec, text } from '../../../shared/values/read';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { LaterPage } from './items';
import { showError, tellOutcome } from './outcome';
import { type DealLaterRecord, dealLater } from './records';
import { sharedRequest } from './shared-request';
import type { Shortcuts } from './shortcuts';

interface LaterQuery {
  /** 0: still to be dealt with, 1: done. */
  type?: number;
  /** Where the page begins, as the page before told it. */
  order_id?: string | number;
  size?: number;
}

const PENDING = 0;
const DONE = 1;

/**
 * Functions, so that the wording is fetched at each use and not once on loading.
 */
const operations = {
  add: () => getText('msgTrain.outcome.addLater', '“添加稍后处理”'),
  remove: () => getText('msgTrain.outcome.remove', '“删除稍后处理”'),
  done: () => getText('msgTrain.outcome.done', '“标记已处理”'),
  allDone: () => getText('msgTrain.outcome.allDone', '“全部标记已处理”'),
};

function clearing(status?: number): string {
  if (Number(status) === PENDING) return getText('msgTrain.outcome.clearPending', '“清空未处理”');
  if (Number(status) === DONE) return getText('msgTrain.outcome.clearDone', '“清空已处理”');
  return getText('msgTrain.outcome.clear', '“清空稍后处理”');
}

/** Messages put aside to be dealt with later. */
export function dealLaterActions(items: Shortcuts, loginInfo: ReadonlyMap<string, unknown>) {
  const getDealLaterCount = action(
    '获取稍后处理数量：用于客户端主界面图标是否高亮',
    (): Promise<Rec> => io.user.GoGetDealLaterCount(),
  );
  const news = freshAnswers();
  const askCount = sharedRequest(loginInfo, getDealLaterCount, news);

  async function readCount(): Promise<Rec> {
    // Taken before the request, so that it can tell after the wait whether this answer may still
    // set the light. A count of 0 darkens the item, one of 3 lights it.
    const counts = items.answers.join();
    const { answer, isOld } = await news.ask(askCount);
    if (isResSuccess(answer) && counts() && !isOld())
      items.setItemByKey('todo', { active: Boolean(Number(answer.count)) });
    return answer;
  }

  /** Lights the item if the server says that something is left to do. */
  function lightTodo(active: boolean): void {
    news.onNews();
    items.setItemByKey('todo', { active });
  }

  // Merges into the page as it stands at the call, so fields changed meanwhile survive. The light
  // stays as it was unless `active` is given.
  const changePage = (fields: Partial<LaterPage>, active = items.item('todo').active): void =>
    items.setItemByKey('todo', { active, list: { ...items.item('todo').list, ...fields } });

  function showAdded(stored: unknown): void {
    // With the page closed or no entry returned there is nothing to insert, and the light is
    // enough.
    if (!stored || !items.isOpen('todo')) {
      lightTodo(true);
      return;
    }
    const added = dealLater(stored);
    const { type, datas } = items.item('todo').list;
    const others = datas.filter(({ deal_id }) => deal_id !== added.deal_id);
    // On a list other than the pending one the entry is taken out, as it is pending now. On the
    // pending list a new entry goes on top; if `others` is shorter, the entry was there already
    // and the list stays as it is.
    if (type !== PENDING) changePage({ datas: others }, true);
    else changePage({ datas: others.length === datas.length ? [added, ...datas] : datas }, true);
  }

  function takeOut(dealId: string): void {
    const { list: page, active } = items.item('todo');
    const datas = page.datas.filter(({ deal_id }) => deal_id !== dealId);
    changePage({ datas }, active && datas.length > 0);
  }

  // Clearing the done entries says nothing about pending ones, so the light is kept unless the
  // caller knows that nothing is left.
  const empty = (nothingIsLeft: boolean): void =>
    changePage({ datas: [] }, items.item('todo').active && !nothingIsLeft);

  const change = changes();
  /**
   * If the answer to a change got lost, the list tells whether it was made. Asks for as many
   * entries as are shown, and one page more.
   */
  const inList = (status: number, isDone: (found: DealLaterRecord[]) => boolean): Lookup => {
    // Read when the lookup is made, before the change is sent. With 40 entries shown and a size of
    // 20, the lookup asks for 60 from the start of the list.
    const { datas, size } = items.item('todo').list;
    return {
      ask: () =>
        io.user.GoGetDealLaterList({ status, page_size: datas.length + size, order_id: 0 }),
      isDone: (answer) => isDone(list(answer.datas).map(dealLater)),
    };
  };
  // `every` is true for an empty list, so the entry also counts as gone when it was the last one.
  const isGone = (dealId: string) =>
    inList(items.item('todo').list.type, (left) => left.every(({ deal_id }) => deal_id !== dealId));

  return {
    getDealLaterCount,
    lightTodo,

    todoItemUpdate: async (): Promise<void> => {
      if (items.item('todo').visible) await overdue.ask('deal later', readCount);
    },

    getDealLaterList: action(
      '获取稍后处理列表',
      async (query: LaterQuery = {}): Promise<Rec | undefined> => {
        const page = items.item('todo').list;
        const { type: status = page.type, size: page_size = page.size, order_id = 0 } = query;
        const isFirst = !Number(order_id);
        // A request for the first page replaces one that is on its way: the user has chosen another
        // list, or there is news.
        if (page.loading && !isFirst) return undefined;
        const counts = items.pages.todo.start();
        // The first page empties the list at once, so entries of the former type do not stand
        // under the new one. Later pages leave the entries where they are.
        changePage({ loading: true, ...(isFirst && { type: status, noMore: false, datas: [] }) });
        const answer = await io.user.GoGetDealLaterList({ status, page_size, order_id });
        // An answer that no longer counts must leave the page alone, `loading` included, which may
        // belong to a newer request.
        if (!counts()) return answer;
        items.setItemByKey('todo', { hasFailed: !isResSuccess(answer) });
        if (!isResSuccess(answer)) {
          changePage({ loading: false });
          return answer;
        }
        const found = list(answer.datas).map(dealLater);
        const next_order_id = text(answer.next_order_id) || '0';
        // The list is read anew, because entries can have come or gone during the wait. If an id
        // occurs twice, `uniqBy` keeps the first, which is the entry already shown. Without a next
        // id the list is at its end.
        changePage({
          loading: false,
          datas: uniqBy([...items.item('todo').list.datas, ...found], 'deal_id'),
          next_order_id,
          noMore: next_order_id === '0',
        });
        return answer;
      },
    ),

    addDealLater: action(
      '添加稍后处理',
      async (
        { serverId, clientId, type, time, msg }: MessageRecord,
        session: { id: string; type: string },
        remindAt?: number,
      ): Promise<boolean> => {
        // Four fields of the message are stored. An empty `at` is left out, as spreading 0 adds
        // nothing.
        const { dt, r, u, at } = msg;
        const body = { dt, r, u, ...(at?.length && { at }) };
        const added = {
          conv_type: session.type,
          conv_id: session.id,
          msg: {
            msg_srv_id: serverId,
            msg_cli_id: clientId,
            msg_type: type,
            msg_time: time,
            sender_cid: u?.cid,
            sender_uid: u?.uid,
            msg_content: encodeBase64(JSON.stringify(body)),
          },
          ...(remindAt && { remind_at: String(remindAt) }),
        };
        // The message may have been put aside before, with another reminder or none.
        const isThis = (found: DealLaterRecord) =>
          found.msg.msg_srv_id === serverId && number(found.remind_at) === (remindAt ?? 0);
        // A lost answer is settled by finding this message in the pending list with the same
        // reminder, where no reminder compares as 0.
        const answer = await change(
          String(serverId),
          () => io.user.GoAddDealLater(added),
          inList(PENDING, (all) => all.some(isThis)),
        );
        const isAdded = tellOutcome(
          answer,
          operations.add(),
          getText('msgTrain.outcome.addedLater', '已添加到稍后处理列表。'),
        );
        if (isAdded) showAdded(answer.datas);
        return isAdded;
      },
    ),

    removeDealLater: action(
      '删除稍后处理',
      async ({ deal_id }: { deal_id: string }): Promise<Rec> => {
        const remove = () => io.user.GoRemoveDealLater({ deal_id });
        const answer = await change(deal_id, remove, isGone(deal_id));
        if (tellOutcome(answer, operations.remove())) takeOut(deal_id);
        return answer;
      },
    ),

    removeAllDealLater: action(
      '按类型清空稍后处理',
      async ({ status }: { status?: number } = {}): Promise<Rec | undefined> => {
        if (status === undefined)
          showError(getText('msgTrain.outcome.noStatus', '“清空稍后处理”缺少必要参数 status。'));
        const operation = clearing(status);
        const sure = getText('msgTrain.outcome.sureClear', '确定要$0吗？', [operation]);
        if ((await confirmDialog({ content: sure, btnType: 'danger' })) !== 'enter')
          return undefined;
        const clear = () => io.user.GoRemoveAllDealLater({ status });
        const answer = await change('', clear, inList(Number(status), isEmpty));
        // Clearing the pending entries puts the light out; for done ones it stays as it was.
        if (tellOutcome(answer, operation)) empty(status === PENDING);
        return answer;
      },
    ),

    doneDealLater: action(
      '标记稍后处理为已处理',
      async ({ deal_id }: { deal_id: string }): Promise<Rec> => {
        const finish = () => io.user.GoDoneDealLater({ deal_id });
        const answer = await change(deal_id, finish, isGone(deal_id));
        if (tellOutcome(answer, operations.done())) takeOut(deal_id);
        return answer;
      },
    ),

    completeDealLater: action('全量标记稍后处理为已处理', async (): Promise<Rec | undefined> => {
      const content = getText('msgTrain.outcome.sureAllDone', '确定要全部标记为已处理吗？');
      // A reply other than 'enter' ends here, before a request is sent.
      if ((await confirmDialog({ content })) !== 'enter') return undefined;
      // No single entry can be looked for, so success is told by a pending list that comes back
      // empty.
      const answer = await change(
        '',
        () => io.user.GoCompleteDealLater(),
        inList(PENDING, isEmpty),
      );
      if (tellOutcome(answer, operations.allDone())) empty(true);
      return answer;
    }),
  };
}

export type DealLaterActions = ReturnType<typeof dealLaterActions>;
