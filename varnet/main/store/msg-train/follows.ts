/*
 * Keeps the map of followed people and tells the page's session about each change to it.
 * `setFollow` saves a change on the server, `updateFollowList` applies a change that has happened,
 * and `getFollowList` replaces the whole map with the server's list. `updateFollowList` notes the
 * uid as news, and the other two check that after their wait, so that a late answer can't undo a
 * newer change.
 */
import { difference } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { changes } from '../../../shared/answers/changes';
import { exceptNews, freshAnswers } from '../../../shared/answers/fresh-answers';
import { Latest } from '../../../shared/answers/latest';
import { renewal } from '../../../shared/answers/renewal';
import { getText } from '../../../shared/lang';
import { imAction } from '../../../shared/page';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { io } from '../../io';
import type { FollowedMessages } from './followed-messages';
import { showError, tellOutcome } from './outcome';
import type { Shortcuts } from './shortcuts';
import type { MsgTrainState } from './state';

interface Followed {
  target_cid: string;
  target_uid: string;
}

interface Neighbours {
  items: Shortcuts;
  messages: FollowedMessages;
}

const texts = {
  follow: () => getText('msgTrain.outcome.follow', '添加关注'),
  unfollow: () => getText('msgTrain.outcome.unfollow', '取消关注'),
  followed: () => getText('msgTrain.outcome.followed', '添加关注成功。'),
  unfollowed: () => getText('msgTrain.outcome.unfollowed', '取消关注成功。'),
  noFollow: () => getText('msgTrain.outcome.noFollow', '该用户信息异常，无法添加关注。'),
  noUnfollow: () => getText('msgTrain.outcome.noUnfollow', '该用户信息异常，无法取消关注。'),
};

/** People whose messages the user doesn't want to miss. */
export function follows(
  { followUsers }: MsgTrainState,
  loginInfo: ReadonlyMap<string, unknown>,
  { items, messages }: Neighbours,
) {
  const answers = new Latest(() => loginInfo.get('uid'));
  const { onNews, since } = freshAnswers();
  const change = changes();

  const updateFollowList = action(
    '更新关注列表',
    (isAdded: boolean, uid: string, cid: string): void => {
      // Marks this uid as newer than any answer still on its way, whether the person was added or
      // removed.
      onNews(uid);
      imAction()?.session.setFollowState(uid, isAdded ? '1' : '0');
      if (isAdded) followUsers.set(uid, { uid, cid });
      else followUsers.delete(uid);
      // Whose messages belong in the open list has changed, so it starts again from the first
      // page. Nobody waits for it.
      if (items.isOpen('follow')) void messages.getFollowMsgList();
    },
  );

  const addFollow = action('添加关注', (user: Followed): Promise<Rec> => io.user.GoAddFollow(user));
  const delFollow = action('取消关注', (user: Followed): Promise<Rec> => io.user.GoDelFollow(user));

  const getFollowList = action('获取关注列表', async (): Promise<Rec> => {
    const counts = answers.join();
    // Has to begin before the request, or a change made during the wait would not count as newer
    // than the answer.
    const isOld = since();
    const answer = await io.user.GoGetFollowList();
    if (!isResSuccess(answer) || !counts()) return answer;
    const told = list(record(answer.datas).list).map((entry) => {
      const user = record(entry);
      return { ...user, uid: text(user.uid) ?? '', cid: text(user.cid) ?? '' };
    });
    // If the answer names 6 and 7, but meanwhile 6 was removed and 8 was added, the result is 7
    // and 8.
    const users = exceptNews(told, [...followUsers.values()], ({ uid }) => uid, isOld);
    // Worked out before `replace`, which drops the old keys needed for the comparison.
    const gone = difference(
      [...followUsers.keys()],
      users.map(({ uid }) => uid),
    );
    for (const uid of gone) imAction()?.session.setFollowState(uid, '0');
    for (const user of users) imAction()?.session.setFollowState(user.uid, '1');
    // After an `await` the code no longer runs inside the surrounding action, so the change to the
    // map needs its own.
    runInAction(() => followUsers.replace(users.map((user) => [user.uid, user])));
    return answer;
  });

  return {
    followRenewal: renewal('follows', getFollowList),
    getFollowList,
    updateFollowList,
    addFollow,
    delFollow,

    setFollow: async (
      operation: 'add' | 'del',
      uid: string,
      cid = text(loginInfo.get('cid')),
    ): Promise<void> => {
      const isAdded = operation === 'add';
      // Both ids are needed to name the person. Without either, the user gets an error and nothing
      // is sent.
      if (!uid || !cid) return showError(isAdded ? texts.noFollow() : texts.noUnfollow());
      const user = { target_cid: cid, target_uid: uid };
      let isOld = since();
      const save = () => {
        // `change` decides when to call this, so the count of news begins again as the request
        // leaves. News from before that is older than this change and must not block it.
        isOld = since();
        return isAdded ? addFollow(user) : delFollow(user);
      };
      const answer = await change(uid, save, {
        ask: getFollowList,
        // Compares the map with the wish: adding is done once the uid is in it, removing once it
        // isn't.
        isDone: () => followUsers.has(uid) === isAdded,
      });
      const [what, done] = isAdded
        ? [texts.follow(), texts.followed()]
        : [texts.unfollow(), texts.unfollowed()];
      // The outcome is told in any case, but a push about this uid during the request has already
      // set the newer state and is left alone.
      if (tellOutcome(answer, what, done) && !isOld(uid)) updateFollowList(isAdded, uid, cid);
    },
  };
}

export type Follows = ReturnType<typeof follows>;
