// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import type { MessageRecord } from '../../../shared/types';
import { toast } from '../../../shared/widgets/toast';
import { event } from '../../event/bus';
import { asked, ok, pushes, settled } from './io.fake';
import type { EmojiReplyRecord } from './records';
import { openTrain } from './train.fake';

// vi.mock is hoisted above the imports, so the store's requests go to the same module from which
// `asked` and `pushes` come. Without it, an answer set through `asked` would never reach the code
// under test.
vi.mock('../../io', () => import('./io.fake'));
/**
 * Made with vi.hoisted because the vi.mock call below is moved to the top of the module, where an
 * ordinary const would not be initialised yet.
 */
const dialogs = vi.hoisted(() => ({ confirmDialog: vi.fn() }));
vi.mock(import('../../../shared/widgets/dialogs'), () => dialogs);

/**
 * What the user was told, in order, as "kind: content". Tests compare the whole array, so a
 * surplus toast fails them just as a missing one does.
 */
const told: string[] = [];
for (const kind of ['success', 'error'] as const) {
  vi.spyOn(toast, kind).mockImplementation(({ content }) => {
    told.push(`${kind}: ${content}`);
    return () => {};
  });
}

/**
 * The server time handed to the page. Message times count from it: hit(1) is sent at '5001', and
 * an item opened during a test gets a clickTs of 5000.
 */
const NOW = 5000;
beforeEach(() => {
  // Emptied in place because the spies above keep writing to this same array; a new array would
  // have to reach them too.
  told.length = 0;
  localStorage.clear();
  fakePage({ serverTime: NOW });
});
afterEach(clearPage);

/**
 * A message as the server sends it: numbers are texts and msg_body is JSON within the answer.
 * `more` is spread last, so it replaces defaults, as in hit(2, { to_gid: '71' }), which moves
 * message 2 to another group.
 */
const hit = (id: number, more?: object) => ({
  svr_msg_id: String(id),
  to_gid: '70',
  from_uid: '8',
  send_time: String(NOW + id),
  update_time: String(NOW + id),
  readstatus: '0',
  msg_body: JSON.stringify({ dt: [{ txt: { v: `text ${id}` } }], r: { type: '1' }, u: {} }),
  ...more,
});
/**
 * `total` can exceed what is sent: hits(1, 20, 25) holds messages 1 to 20 and claims 25 in all.
 * Left out, it equals the number sent.
 */
const hits = (from: number, count: number, total = count) =>
  ok({ hits: Array.from({ length: count }, (_, index) => hit(from + index)), total });

test('a list that could not be had is not taken for an empty one, until it is there', async () => {
  const { train } = openTrain();
  const lists = {
    at: 'GoGetAtMeMsgList',
    follow: 'GoGetFollowMsgList',
    todo: 'GoGetDealLaterList',
    emoji: 'GoGetEmojiReactionMsg',
  } as const;
  // The failure comes first, so the second round proves that a good answer clears hasFailed and
  // not merely that the flag starts out false.
  for (const [answer, hasFailed] of [
    [{ err_code: '-3' }, true],
    [ok(), false],
  ] as const) {
    for (const request of Object.values(lists)) asked(request).mockResolvedValue(answer);
    for (const key of Object.keys(lists) as (keyof typeof lists)[]) {
      // Opening an item starts its request without handing back a promise, hence the wait for
      // settled() before the flag is looked at.
      train.setCurrItemKey(key);
      await settled();
      // The key is compared along with the flag only so that a failing run names the list
      // concerned.
      expect([key, train.getItemByKey(key)?.hasFailed]).toEqual([key, hasFailed]);
    }
  }
});

test('opening an item loads it and puts its light out; leaving it starts it over', async () => {
  const { train, state } = openTrain();
  asked('GoGetFollowMsgList').mockResolvedValue(hits(1, 2));
  asked('GoGetAtMeMsgList').mockResolvedValue(hits(1, 1));
  // Lit by hand, so that the next expectation shows opening the item putting the light out.
  train.setItemByKey('follow', { active: true });
  train.setCurrItemKey('follow');
  // Checked before settled(): the light goes out and the click time is set at once, without
  // waiting for the list.
  expect(train.getItemByKey('follow')).toMatchObject({ active: false, clickTs: NOW });
  await settled();
  expect(train.getItemByKey('follow')?.list.datas[0]).toMatchObject({ text: 'text 1' });

  train.setCurrItemKey('at');
  await settled();
  // Leaving empties the list and resets noMore, so that paging starts afresh the next time the
  // item is opened.
  expect(train.getItemList('follow')).toMatchObject({ datas: [], noMore: false });
  train.close();
  // The mentions are the exception: setCurrItemKey does not empty 'at', so its one message
  // outlasts the closing of the panel.
  expect([state.currItemKey, train.getItemByKey('at')?.list.length]).toEqual(['', 1]);

  train.setCurrItemKey('follow');
  const favourites = vi.fn();
  event.once('mycollectionIm', favourites);
  // This item has a click action of its own. setCurrItemKey runs it and returns before currItemKey
  // changes, so 'follow' stays the open panel.
  train.setCurrItemKey('fav');
  expect([favourites.mock.calls.length, state.currItemKey]).toEqual([1, 'follow']);
  // A store opened afterwards still knows the click time, so it has to be kept somewhere outside
  // the store.
  expect(openTrain().train.getItemByKey('fav')?.clickTs).toBe(NOW);
});

test('the list of mentions is the one that the user last asked for', async () => {
  const { train } = openTrain();
  // Gives the variable a callable value for the type checker; the promise executor below runs at
  // once and replaces it with the real resolve.
  let answerMine = (_: unknown) => {};
  asked('GoGetAtMeMsgList').mockReturnValue(new Promise((resolve) => (answerMine = resolve)));
  asked('GoGetAtOthersMsgList').mockResolvedValue(hits(5, 1));
  // Two updates while the first is unanswered have to share one request, which the call count
  // further down confirms.
  void train.atItemUpdate();
  void train.atItemUpdate();
  // Turns to the other tab while the first list is still on its way. This one is answered at once,
  // with message 5.
  await train.setAtType('atOthers');
  // Messages 1 to 3 arrive after the tab has changed. The reader finds that the type is no longer
  // the one it asked for and drops them, so message 5 stays.
  answerMine(hits(1, 3));
  await settled();
  expect(asked('GoGetAtMeMsgList')).toHaveBeenCalledTimes(1);
  const item = train.getItemByKey('at');
  expect(item).toMatchObject({ loading: false, list: [{ svr_msg_id: '5' }] });
});

test('each tab shows its own list, or that it is loading, and no click is lost', async () => {
  const { train } = openTrain();
  asked('GoGetAtMeMsgList').mockResolvedValue(hits(1, 2));
  await train.atItemUpdate();
  // A promise that never resolves keeps the second tab loading for the rest of the test.
  asked('GoGetAtOthersMsgList').mockReturnValue(new Promise(() => {}));
  void train.setAtType('atOthers');
  // The two messages of the first tab are gone as soon as the tab changes, so they are not shown
  // under the wrong heading during the wait.
  expect(train.getItemByKey('at')).toMatchObject({ type: 'atOthers', loading: true, list: [] });

  const later = (deal_id: string) => ok([{ deal_id, msg: {} }]);
  let answerPending = (_: unknown) => {};
  // The answers are handed out in order of the calls: opening the item gets the one held back, and
  // the request for type 1 gets entry 2 immediately.
  asked('GoGetDealLaterList')
    .mockReturnValueOnce(new Promise((resolve) => (answerPending = resolve)))
    .mockResolvedValueOnce(later('2'));
  train.setCurrItemKey('todo');
  await train.getDealLaterList({ type: 1 });
  // The older request is answered last. Its entry 1 must not replace what the user asked for
  // afterwards.
  answerPending(later('1'));
  await settled();
  expect(train.getItemByKey('todo')?.list).toMatchObject({ type: 1, datas: [{ deal_id: '2' }] });
});

test('reading a conversation marks its messages and puts the light out', async () => {
  const { train } = openTrain();
  // With to_gid '0' this message belongs to a conversation with a person, where the sender '8'
  // identifies the conversation.
  const person = hit(3, { to_gid: '0', from_uid: '8' });
  asked('GoGetAtMeMsgList').mockResolvedValue(
    ok({ hits: [hit(1), hit(2, { to_gid: '71' }), person] }),
  );
  await train.atItemUpdate();
  const item = () => train.getItemByKey('at');
  const unread = () =>
    item()
      ?.list.filter(({ readstatus }) => readstatus === '0')
      .map((one) => one.svr_msg_id);
  // All three messages come from '8', yet only message 3 is marked: 1 and 2 were written in groups
  // 70 and 71, which are other conversations.
  train.updateMsgTrainReadStatus({ sesId: '8' });
  expect(unread()).toEqual(['1', '2']);
  train.updateMsgTrainReadStatus({ groupId: '70' });
  // Lit by hand while message 2 is still unread, so that the last step can show the light going
  // out once nothing unread is left.
  train.setItemByKey('at', { active: true });
  expect([unread(), item()?.active]).toEqual([['2'], true]);
  train.updateMsgTrainReadStatus({ msgIds: ['2'] });
  expect([unread(), item()?.active]).toEqual([[], false]);
});

test('the lists show what a message says since it was corrected or recalled', async () => {
  const { train } = openTrain();
  asked('GoGetAtMeMsgList').mockResolvedValue(ok({ hits: [hit(1), hit(2)] }));
  asked('GoGetFollowMsgList').mockResolvedValue(hits(1, 2));
  await train.atItemUpdate();
  await train.getFollowMsgList();
  const json = { r: { type: '1' }, dt: [{ txt: { v: 'corrected' } }] };
  // Message 2 is in both lists and has to change in both, while its neighbour keeps 'text 1'.
  train.updateMsgTrainWords('2', json);
  const texts = (messages: readonly { text?: string }[] = []) => messages.map(({ text }) => text);
  const expected = ['text 1', 'corrected'];
  expect(texts(train.getItemByKey('at')?.list)).toEqual(expected);
  expect(texts(train.getItemByKey('follow')?.list.datas)).toEqual(expected);
});

test('followed people’s messages come page by page until one is empty', async () => {
  const { train } = openTrain();
  const page = () => train.getItemByKey('follow')?.list;
  // Loads one page and returns how many messages are now shown and whether the end was reached.
  // Every page claims a total of 25.
  const load = async (from: number, count: number, search_after?: string) => {
    asked('GoGetFollowMsgList').mockResolvedValueOnce(hits(from, count, 25));
    await train.getFollowMsgList({ search_after });
    return [page()?.datas.length, page()?.noMore];
  };
  expect(await load(1, 20)).toEqual([20, false]);
  // The second page begins with message 20, which is already shown: 20 + 6 - 1 = 25. Reaching the
  // claimed total does not yet set noMore.
  expect(await load(20, 6, '20')).toEqual([25, false]);
  asked('GoGetFollowMsgList').mockResolvedValueOnce({ err_code: '-3' });
  await train.getFollowMsgList({ search_after: '25' });
  // After a failed page the loading flag is cleared and noMore stays false, so the user can ask
  // for the same page again.
  expect([page()?.loading, page()?.noMore]).toEqual([false, false]);
  expect(await load(0, 0, '25')).toEqual([25, true]);
});

// Columns: operation, uid, the server's answer, the toast expected. In the second row the answer
// would be a success, so the error must come from the empty uid. For '-3' the toast speaks of the
// connection and leaves out err_msg.
test.each([
  ['add', '8', ok(), 'success: 添加关注成功。'],
  ['add', '', ok(), 'error: 该用户信息异常，无法添加关注。'],
  ['del', '8', { err_code: '5', err_msg: 'busy' }, 'error: 取消关注操作失败：busy'],
  ['del', '8', { err_code: '-3', err_msg: 'x' }, 'error: 取消关注操作失败，通讯异常。'],
] as const)('following: %s "%s" answered %j', async (operation, uid, answer, message) => {
  const { train, state } = openTrain();
  asked('GoAddFollow').mockResolvedValue(answer);
  asked('GoDelFollow').mockResolvedValue(answer);
  await train.setFollow(operation, uid);
  expect(told).toEqual([message]);
  // Only a success changes the followed users. No cid is passed to setFollow, so the '5' is
  // supplied by the store.
  expect([...state.followUsers.values()]).toEqual(
    message.startsWith('success') ? [{ uid: '8', cid: '5' }] : [],
  );
});

test('after a login the pushes are heard, once each', async () => {
  const { train, state } = openTrain();
  asked('GoGetFollowList').mockResolvedValue(ok({ list: [{ uid: '7', cid: '5' }] }));
  // Called twice, as after two logins. initMsgTrain drops the earlier listeners before adding its
  // own, so one is left.
  train.initMsgTrain();
  train.initMsgTrain();
  await settled();
  expect(pushes.ToDealLaterNotice.listeners).toHaveLength(1);
  pushes.ToSetFollowNotice.tell({ event: '110011', datas: { uid: '8', cid: '5' } });
  // User 7 comes from the stored list and 8 from the push, which adds to the list and does not
  // replace it.
  expect([...state.followUsers.keys()]).toEqual(['7', '8']);
  pushes.ToSetFollowNotice.tell({ event: '110012', datas: { uid: '7', cid: '5' } });
  expect([...state.followUsers.keys()]).toEqual(['8']);

  const todo = () => train.getItemByKey('todo');
  pushes.ToDealLaterNotice.tell({ event: '131011', datas: { undo: '2' } });
  expect(todo()?.active).toBe(true);
  // The count comes as a text, and '0' is truthy in JavaScript. The light goes out only because
  // the text is turned into a number first.
  pushes.ToDealLaterNotice.tell({ event: '131011', datas: { undo: '0' } });
  expect(todo()?.active).toBe(false);
  // A switch with value '0' hides its item at once, without a new login.
  const off = { key: 'msgTrain_dealLaterSwitch', value: '0', md5: 'm' };
  pushes.ToMsgTrainNotice.tell({ datas: [off] });
  expect([todo()?.visible, state.convGroup.list]).toEqual([false, []]);
});

test('nothing of a user is left for the next one, nor comes later', async () => {
  const { train, state, loginInfo } = openTrain();
  let answer = (_: unknown) => {};
  // Held back until after the logout, to play an answer that arrives when its user has gone.
  asked('GoGetConfByKeys').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  train.updateMsgTrainConf([{ key: 'folded_conv', value: '{"group":["70"]}' }], true);
  train.updateFollowList(true, '8', '5');
  train.initMsgTrain();
  // The uid goes before the event is emitted, so the late answer meets a login other than the one
  // it was requested for.
  loginInfo.set('uid', null);
  event.emit('logout');
  answer(ok({ conf_datas: [{ key: 'conversation_classify', value: '{}', md5: 'm' }] }));
  await settled();
  expect([state.convGroup.list, state.followUsers.size, train.hasFoldGid('70')]).toEqual([
    [],
    0,
    false,
  ]);
  expect(pushes.ToDealLaterNotice.listeners).toEqual([]);
});

/**
 * A message in the client's own form. Put aside, serverId turns into msg_srv_id, time into
 * msg_time and msg into json; the text holds Chinese and an emoji to show that they survive the
 * round trip.
 */
const message: MessageRecord = {
  serverId: '31',
  clientId: '32',
  type: '1',
  time: 77,
  msg: { dt: [{ txt: { v: '明天见 👋' } }], r: { type: '1' }, u: { uid: '8', cid: '5', n: 'Li' } },
};

test('a message put aside comes back as it was', async () => {
  const { train } = openTrain();
  train.setCurrItemKey('todo');
  await settled();
  // The server sends back what it was given plus an id, so the expectations below cover both the
  // writing of the entry and the reading of it.
  asked('GoAddDealLater').mockImplementation(async (later) => ok({ ...later, deal_id: '1' }));
  expect(await train.addDealLater(message, { id: '70', type: '2' }, 99)).toBe(true);
  expect(told).toEqual(['success: 已添加到稍后处理列表。']);
  const page = () => train.getItemByKey('todo')?.list;
  expect(page()?.datas).toMatchObject([
    {
      deal_id: '1',
      conv_id: '70',
      conv_type: '2',
      remind_at: '99',
      msg: { msg_srv_id: '31', msg_time: 77, json: message.msg, text: '明天见 👋' },
    },
  ]);

  await train.doneDealLater({ deal_id: '1' });
  expect([page()?.datas, train.getItemByKey('todo')?.active]).toEqual([[], false]);
  asked('GoGetDealLaterList').mockResolvedValue(ok([{ deal_id: '1' }, { deal_id: '2' }]));
  await train.getDealLaterList({ type: 1 });
  await train.addDealLater(message, { id: '70', type: '2' });
  // Entry 2 alone is expected. Entry 1 is in the answer as well, but was finished above, and the
  // entry just added does not appear in the list of type 1.
  expect(page()).toMatchObject({ type: 1, noMore: true, datas: [{ deal_id: '2' }] });
});

test('an entry of long ago is not taken for a new reminder whose answer got lost', async () => {
  const line = { isLoggedOn: true, whenLoggedOn: async () => {} };
  fakePage({ login: { uid: '9' }, io: { login: line } });
  const { train } = openTrain();
  // The code for a request without an answer: whether the entry was stored is unknown, and only
  // the list can tell.
  asked('GoAddDealLater').mockResolvedValue({ err_code: '-3' });
  // It concerns the same message '31' but has remind_at '0', while the reminder being added is for
  // 99. Finding this one proves nothing, so the first attempt counts as failed.
  const old = { deal_id: '1', remind_at: '0', msg: { msg_srv_id: '31' } };
  const added = { ...old, deal_id: '2', remind_at: '99' };
  const add = () => train.addDealLater(message, { id: '70', type: '2' }, 99);
  asked('GoGetDealLaterList').mockResolvedValue(ok([old]));
  expect(await add()).toBe(false);
  asked('GoGetDealLaterList').mockResolvedValue(ok([added, old]));
  expect(await add()).toBe(true);
});

test('a whole list is removed only when the user confirms it', async () => {
  const { train } = openTrain();
  // The dialog is cancelled in both calls that follow, so no removal may be requested.
  dialogs.confirmDialog.mockResolvedValue('cancel');
  await train.removeAllDealLater({ status: 1 });
  await train.removeAllDealLater();
  expect(dialogs.confirmDialog).toHaveBeenLastCalledWith(
    expect.objectContaining({ content: '确定要“清空稍后处理”吗？' }),
  );
  expect(asked('GoRemoveAllDealLater')).not.toHaveBeenCalled();
  // Confirms one dialog only; the default for later ones remains 'cancel'.
  dialogs.confirmDialog.mockResolvedValueOnce('enter');
  await train.removeAllDealLater({ status: 1 });
  expect(dialogs.confirmDialog).toHaveBeenLastCalledWith(
    expect.objectContaining({ content: '确定要“清空已处理”吗？' }),
  );
  expect(told).toEqual([
    'error: “清空稍后处理”缺少必要参数 status。',
    'success: “清空已处理”操作成功。',
  ]);
});

// Columns: what happened, the fields that differ, the light before and the light after. Only an
// emoji added by somebody else, outside the open conversation, lights the item.
test.each<[string, Partial<EmojiReplyRecord>, boolean, boolean]>([
  ['by somebody else', { isAddEmoji: true }, false, true],
  ['in the open conversation', { isAddEmoji: true, isCurrSession: true }, false, false],
  ['by the user', { isAddEmoji: true, isSelfReply: true }, false, false],
  ['taken back', {}, true, false],
])('an emoji %s', (_what, more, wasActive, isActive) => {
  const { train } = openTrain();
  train.setItemByKey('emoji', { active: wasActive });
  train.updateEmojiItem({ svr_msg_id: '1', to_gid: '0', to_uid: '8', update_time: NOW, ...more });
  expect(train.getItemByKey('emoji')?.active).toBe(isActive);
});
