import { uniqBy } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { imAction } from '../../../shared/page';
import { list, type Rec, record, text } from '../../../shared/read';
import { isResSuccess } from '../../../shared/request-tip';
import { io } from '../../io';
import { AttentionActions, hitsOf } from './attention';
import { showError, tellOutcome } from './outcome';
import { type TrainMsgRecord, trainMessage } from './records';

interface Followed {
  target_cid: string;
  target_uid: string;
}

/** People whose messages the user doesn't want to miss. */
export abstract class FollowActions extends AttentionActions {
  readonly #newest = this.shared(() => this.getLastFollowMsg());

  followItemUpdate = async (): Promise<void> => {
    const item = this.item('follow');
    if (!item.visible) return;
    const newest = hitsOf(await this.#newest()).map(record);
    const active = newest.some(({ send_time }) => Number(send_time) > item.clickTs);
    if (item === this.item('follow')) this.setItemByKey('follow', { active });
  };

  readonly getFollowMsgList = action(
    '获取“特别关注”的消息',
    async (query: { search_after?: string; size?: number } = {}): Promise<Rec | undefined> => {
      const page = this.item('follow').list;
      if (page.loading) return undefined;
      const { search_after, size = page.size } = query;
      page.loading = true;
      if (!search_after) Object.assign(page, { noMore: false, datas: [] });
      const answer = await io.user.GoGetFollowMsgList({
        ...(search_after && { search_after }),
        size,
      });
      runInAction(() => {
        page.loading = false;
        if (!isResSuccess(answer)) return;
        const found = hitsOf(answer).map(trainMessage);
        const held = page.datas.length;
        page.noMore = found.length === 0 || held >= Number(record(answer.datas).total);
        if (found.length > 0) page.datas = uniqBy([...page.datas, ...found], 'svr_msg_id');
      });
      return answer;
    },
  );

  readonly addFollowMsg = action('添加一个透传来的关注消息', (message: TrainMsgRecord): void => {
    const item = this.item('follow');
    if (!item.visible) return;
    if (this.isOpen('follow')) item.list.datas = [message, ...item.list.datas];
    else item.active = true;
  });

  readonly getLastFollowMsg = action(
    '获取会话中关注人发送的最后一条信息（用于判断高亮逻辑）',
    (): Promise<Rec> => io.user.GoGetLastFollowMsg(),
  );

  readonly getFollowList = action('获取关注列表', async (): Promise<Rec> => {
    const uid = this.loginInfo.get('uid');
    const answer = await io.user.GoGetFollowList();
    if (!isResSuccess(answer) || uid !== this.loginInfo.get('uid')) return answer;
    const users = list(record(answer.datas).list).map((entry) => {
      const user = record(entry);
      return { ...user, uid: text(user.uid) ?? '', cid: text(user.cid) ?? '' };
    });
    for (const user of users) imAction()?.session.setFollowState(user.uid, '1');
    runInAction(() => {
      this.state.followUsers.clear();
      for (const user of users) this.state.followUsers.set(user.uid, user);
    });
    return answer;
  });

  readonly updateFollowList = action(
    '更新关注列表',
    (isAdded: boolean, uid: string, cid: string): void => {
      imAction()?.session.setFollowState(uid, isAdded ? '1' : '0');
      if (isAdded) this.state.followUsers.set(uid, { uid, cid });
      else this.state.followUsers.delete(uid);
      if (this.isOpen('follow')) void this.getFollowMsgList();
    },
  );

  readonly addFollow = action(
    '添加关注',
    (user: Followed): Promise<Rec> => io.user.GoAddFollow(user),
  );

  readonly delFollow = action(
    '取消关注',
    (user: Followed): Promise<Rec> => io.user.GoDelFollow(user),
  );

  setFollow = async (
    operation: 'add' | 'del',
    uid: string,
    cid = text(this.loginInfo.get('cid')),
  ): Promise<void> => {
    const isAdded = operation === 'add';
    const verb = isAdded ? '添加' : '取消';
    if (!uid || !cid) {
      showError(`该用户信息异常，无法${verb}关注。`);
      return;
    }
    const user = { target_cid: cid, target_uid: uid };
    const answer = await (isAdded ? this.addFollow(user) : this.delFollow(user));
    if (tellOutcome(answer, `${verb}关注`, `${verb}关注成功。`)) {
      this.updateFollowList(isAdded, uid, cid);
    }
  };
}
