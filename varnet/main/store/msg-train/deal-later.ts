import { uniqBy } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { confirmDialog } from '../../../shared/dialogs';
import { list, type Rec, text } from '../../../shared/read';
import { isResSuccess } from '../../../shared/request-tip';
import type { MessageRecord } from '../../../shared/types';
import { io } from '../../io';
import { encodeBase64 } from './base64';
import { FollowActions } from './follows';
import { showError, tellOutcome } from './outcome';
import { dealLater } from './records';

interface LaterQuery {
  /** 0: still to be dealt with, 1: done. */
  type?: number;
  /** Where the page begins, as the page before told it. */
  order_id?: string | number;
  size?: number;
}

const PENDING = 0;

/** Messages put aside to be dealt with later. */
export abstract class DealLaterActions extends FollowActions {
  readonly #pendingCount = this.shared(() => this.getDealLaterCount());

  todoItemUpdate = async (): Promise<void> => {
    const item = this.item('todo');
    if (!item.visible) return;
    const { count } = await this.#pendingCount();
    if (item === this.item('todo')) this.setItemByKey('todo', { active: Boolean(Number(count)) });
  };

  readonly getDealLaterCount = action(
    '获取稍后处理数量：用于客户端主界面图标是否高亮',
    (): Promise<Rec> => io.user.GoGetDealLaterCount(),
  );

  readonly getDealLaterList = action(
    '获取稍后处理列表',
    async (query: LaterQuery = {}): Promise<Rec | undefined> => {
      const page = this.item('todo').list;
      if (page.loading) return undefined;
      const { type: status = page.type, size: page_size = page.size, order_id = 0 } = query;
      page.loading = true;
      if (!Number(order_id)) Object.assign(page, { type: status, noMore: false, datas: [] });
      const answer = await io.user.GoGetDealLaterList({ status, page_size, order_id });
      runInAction(() => {
        page.loading = false;
        if (!isResSuccess(answer)) return;
        const found = list(answer.datas).map(dealLater);
        page.datas = uniqBy([...page.datas, ...found], 'deal_id');
        page.next_order_id = text(answer.next_order_id) || '0';
        page.noMore = page.next_order_id === '0';
      });
      return answer;
    },
  );

  readonly addDealLater = action(
    '添加稍后处理',
    async (
      { serverId, clientId, type, time, msg }: MessageRecord,
      session: { id: string; type: string },
      remindAt?: number,
    ): Promise<boolean> => {
      const { dt, r, u, at } = msg;
      const body = { dt, r, u, ...(at?.length && { at }) };
      const answer = await io.user.GoAddDealLater({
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
      });
      const isAdded = tellOutcome(answer, '“添加稍后处理”', '已添加到稍后处理列表。');
      if (isAdded) this.#showAdded(answer.datas);
      return isAdded;
    },
  );

  readonly removeDealLater = action(
    '删除稍后处理',
    async ({ deal_id }: { deal_id: string }): Promise<Rec> => {
      const answer = await io.user.GoRemoveDealLater({ deal_id });
      const isDone = tellOutcome(answer, '“删除稍后处理”', '“删除稍后处理”操作成功。');
      if (isDone) this.#takeOut(deal_id);
      return answer;
    },
  );

  readonly removeAllDealLater = action(
    '按类型清空稍后处理',
    async ({ status }: { status?: number } = {}): Promise<Rec | undefined> => {
      if (status === undefined) showError('“清空稍后处理”缺少必要参数 status。');
      const title = `“清空${['未', '已'][Number(status)] ?? '稍后'}处理”`;
      if ((await confirmDialog({ content: `确定要${title}吗？` })) !== 'enter') return undefined;
      const answer = await io.user.GoRemoveAllDealLater({ status });
      if (tellOutcome(answer, title, `${title}操作成功。`)) this.#empty(status === PENDING);
      return answer;
    },
  );

  readonly doneDealLater = action(
    '标记稍后处理为已处理',
    async ({ deal_id }: { deal_id: string }): Promise<Rec> => {
      const answer = await io.user.GoDoneDealLater({ deal_id });
      if (tellOutcome(answer, '“标记已处理”', '“标记已处理”操作成功。')) this.#takeOut(deal_id);
      return answer;
    },
  );

  readonly completeDealLater = action(
    '全量标记稍后处理为已处理',
    async (): Promise<Rec | undefined> => {
      const content = '确定要全部标记为已处理吗？';
      if ((await confirmDialog({ content })) !== 'enter') return undefined;
      const answer = await io.user.GoCompleteDealLater();
      const title = '“全部标记已处理”';
      if (tellOutcome(answer, title, `${title}操作成功。`)) this.#empty(true);
      return answer;
    },
  );

  readonly #showAdded = action((stored: unknown): void => {
    const item = this.item('todo');
    item.active = true;
    if (!stored || !this.isOpen('todo')) return;
    const added = dealLater(stored);
    const { type, datas } = item.list;
    const others = datas.filter(({ deal_id }) => deal_id !== added.deal_id);
    if (type !== PENDING) item.list.datas = others;
    else if (others.length === datas.length) item.list.datas = [added, ...datas];
  });

  readonly #takeOut = action((dealId: string): void => {
    const item = this.item('todo');
    item.list.datas = item.list.datas.filter(({ deal_id }) => deal_id !== dealId);
    if (item.list.datas.length === 0) item.active = false;
  });

  readonly #empty = action((nothingIsLeft: boolean): void => {
    const item = this.item('todo');
    item.list.datas = [];
    if (nothingIsLeft) item.active = false;
  });
}
