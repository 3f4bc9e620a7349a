// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { clearPage, type FakePage } from '../../shared/page/page.fake';
import type { Rec } from '../../shared/values/read';
import { answered, emptyDisk, entry, startStore } from '../store/store.fake';
import { FakeServer } from './server.fake';

/**
 * The two ids must stay text. As numbers both lie beyond the range of exact integers and round to
 * the same value, so the older message couldn't be told from the newer.
 */
const ID = '7000000000000000001';
const OLDER = '7000000000000000000';

let server: FakeServer;
let stop: () => void;
const GoDelSessionList = vi.fn(async () => answered());
const GoUpdateSession = vi.fn(async () => answered());
const updateEmojiItem = vi.fn();
const updateMsgTrainReadStatus = vi.fn();

/** User 1 with two messages in his conversation with person 5, and in group 9. */
async function listen({ open = '-1', ...message }: Rec = {}) {
  const io = {
    ...server.io,
    sessionList: { ...server.io.sessionList, GoDelSessionList, GoUpdateSession },
  };
  const action = { msgTrain: { updateEmojiItem, updateMsgTrainReadStatus } };
  const page = await startStore({ io, action } as unknown as FakePage);
  const { action: actions, state } = page;
  const { listenToPushes } = await import('./pushes');
  const flags = { at: '0', audio: '0', follow: '0', emoji: '0' };
  for (const [id, type] of [
    ['5', '1'],
    ['9', '2'],
  ] as const) {
    // Both conversations have `ID` as their newest message, so a change to `OLDER` must leave the
    // list alone. `msg` starts as null to make any write to it visible.
    actions.session.update({
      key: id,
      value: {
        id,
        type,
        title: `name of ${id}`,
        avatar: 'a',
        flags,
        mark: 2,
        maxServerId: ID,
        msg: null,
      },
    });
  }
  // The user starts as a plain member under owner "5". The member count "8" is there to show that
  // a notice with an empty count leaves it.
  actions.group.setGroupInfo('9', { mainUid: '5', permissions: '110', number: '8' });
  for (const key of [OLDER, ID]) {
    // These messages are written by the user and mention him. They have no `fromId` unless a test
    // passes one, so `changeMessage` then judges by `u.uid` whose message it is.
    const msg = { u: { uid: '1' }, at: [{ uid: '1' }], dt: [{ txt: { v: 'before' } }] };
    actions.message.update({ key, value: { type: '0', msg, isReadByUI: false, ...message } });
  }
  const { runInAction } = await import('mobx');
  runInAction(() => {
    state.session.current = String(open);
  });
  stop = listenToPushes();
  return {
    ...page,
    // These read the store at each call, so the same function shows the state before and after a
    // notice.
    of: (id: string) => state.session.sessionInfo.get(id),
    group: () => state.group.groupInfo.get('9'),
    message: (id = ID) => state.message.messageInfo.get(id),
  };
}

beforeEach(async () => {
  await emptyDisk();
  server = new FakeServer();
  // Forgets the calls recorded by the spies, which are shared by all tests of this file; their
  // answers stay as defined.
  vi.clearAllMocks();
});
afterEach(() => {
  stop();
  clearPage();
});

describe('what becomes of delivered messages', () => {
  const edited = { r: { type: '0' }, u: { uid: '1' }, dt: [{ txt: { v: 'after' } }] };
  // The defaults describe an edit: `readChange` takes the reactor "0" for nobody. Tests turn it
  // into a reaction or a recall through `more`.
  const change = (more: Rec = {}): void =>
    server.notify('1003', {
      srv_msg_id: ID,
      msg_content: edited,
      conv_id: '9',
      conv_type: '2',
      edit_uid: '5',
      reactions_action: '0',
      reactions_from_uid: '0',
      ...more,
    });
  const tips = { content: { event: 'recallMsg' } };
  // It has the parts in both forms because the recall time goes to a different place in each: into
  // `tips.content` under `dt`, and straight into the part under `client_dt`.
  const recalled = { r: { type: '11' }, dt: [{ tips }], client_dt: [{ key: 'tips' }] };

  test('an edit shows in the message, and in the list when it was the newest', async () => {
    const { of, message } = await listen();
    change({ srv_msg_id: OLDER });
    expect(message(OLDER)?.msg).toEqual(edited);
    expect(of('9')?.msg).toBeNull();
    change();
    expect(of('9')?.msg).toEqual(edited);
  });

  test('a recalled mention that nobody has seen waits no longer', async () => {
    const { message } = await listen();
    change({ msg_content: recalled });
    expect(message()).toMatchObject({
      type: '11',
      msg: {
        dt: [{ tips: { content: { recallTime: '1000000' } } }],
        client_dt: [{ key: 'tips', recallTime: '1000000' }],
      },
    });
    expect(updateMsgTrainReadStatus).toHaveBeenCalledWith({ msgId: ID });
    updateMsgTrainReadStatus.mockClear();
    // `listen` is about to overwrite `stop`, and `afterEach` would then end the second listener
    // alone, leaving the first one running.
    stop();
    // A recall that already brings its time keeps it: "77" must not be replaced by the time of the
    // test's clock.
    const tips = { content: { event: 'recallMsg', recallTime: '77' } };
    const seen = await listen({ isReadByUI: true });
    change({ msg_content: { ...recalled, dt: [{ tips }] } });
    expect(updateMsgTrainReadStatus).not.toHaveBeenCalled();
    expect(seen.message()?.msg.dt?.[0]).toMatchObject({ tips: { content: { recallTime: '77' } } });
  });

  // In a closed conversation the flag is raised. In the open one `updateSessionUnreadNum` runs
  // instead and `mark` falls from 2 to 0. The user's own reaction changes neither, though
  // `updateEmojiItem` is told in all three cases.
  test.each([
    ['by another in a closed conversation', '5', '-1', { flags: { emoji: '1' }, mark: 2 }],
    ['by another in the open one', '5', '9', { mark: 0 }],
    ['by the user himself', '1', '-1', { flags: { emoji: '0' }, mark: 2 }],
  ])('a reaction to a message of the user, %s', async (_, reactions_from_uid, open, expected) => {
    const { of } = await listen({ open });
    change({ reactions_action: '1', reactions_from_uid, edit_uid: reactions_from_uid });
    expect(of('9')).toMatchObject(expected);
    expect(updateEmojiItem).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({
        isAddEmoji: true,
        isSelfReply: reactions_from_uid === '1',
        to_gid: '9',
        to_uid: '0',
        isCurrSession: open === '9',
        name: 'name of 9',
        svr_msg_id: ID,
        json: edited,
      }),
    );
  });

  test('between two people, the one who reacts names the conversation', async () => {
    const { of } = await listen();
    const reaction = { reactions_action: 1, reactions_from_uid: '5' };
    // Here `conv_id` and `edit_uid` are both the user's own id. `conversationOf` passes over the
    // editor for that reason and takes the reactor "5". The action is a number this time, which
    // must count like the text "1".
    change({ conv_id: '1', conv_type: '1', edit_uid: '1', ...reaction });
    expect(of('5')?.flags.emoji).toBe('1');
  });

  test('only the server itself changes messages, and reactions to others are their affair', async () => {
    // The stored `fromId` "5" outweighs the "1" in the body, so the message isn't the user's and
    // the reaction of "6" raises no flag.
    const { of, message } = await listen({ fromId: '5' });
    change({ reactions_action: '1', reactions_from_uid: '6' });
    expect(of('9')?.flags.emoji).toBe('0');
    expect(updateEmojiItem).not.toHaveBeenCalled();
    const { changeMessage } = await import('./message-changes');
    const content = { srv_msg_id: ID, msg_content: { dt: [] }, conv_id: '9', conv_type: '2' };
    changeMessage({ from_app_id: '2001', push_msg: { protocol: '1003', content } });
    // The writer is "5" because the reaction's body was signed with the stored `fromId`. The parts
    // are still those of that reaction, since the app's empty `dt` was turned away.
    expect(message()?.msg).toMatchObject({ dt: edited.dt, u: { uid: '5' } });
  });
});

describe('what becomes of groups', () => {
  // `datas` comes after the default group, so a test can speak of another group by passing its own
  // `group_id`.
  const tell = (event: string, datas: Rec): void =>
    server.notify('1001', { event, datas: { group_id: '9', ...datas } });
  const removed = (more: Rec = {}): void =>
    tell('10015', { uids: ['1'], quit_type: '1', name: 'Trip', ...more });
  const dialogs = () => [...document.querySelectorAll('[role=alertdialog]')];

  test('a user who is removed from the open group is told so before it closes', async () => {
    const { of } = await listen({ open: '9' });
    removed();
    // The repeated notice must not open a second dialog.
    removed();
    expect(dialogs().map(({ textContent }) => textContent)).toEqual([
      expect.stringContaining('已经被移出群【Trip】。'),
    ]);
    // While the group is open, `lose` shows the dialog instead of deleting. The deletion starts
    // with the click on its button.
    expect(of('9')).toBeDefined();
    document.querySelector<HTMLElement>('[role=alertdialog] button')?.click();
    await vi.waitFor(() => expect(of('9')).toBeUndefined());
    expect(GoDelSessionList).toHaveBeenCalledOnce();
  });

  test('a user who is asked back keeps the group, and the dialog about his removal goes', async () => {
    const { of, group } = await listen({ open: '9' });
    removed();
    // Person "6" joins, not the user, so `join` returns before it takes the dialog back.
    tell('10016', { uids: ['6'] });
    expect(dialogs()).toHaveLength(1);
    tell('10016', { uids: ['1'] });
    await vi.waitFor(() => expect(dialogs()).toEqual([]));
    expect(GoDelSessionList).not.toHaveBeenCalled();

    // This time the user closes the dialog before he is asked back, and the deletion is still on
    // its way.
    const deletion = held();
    GoDelSessionList.mockImplementationOnce(deletion.ask as typeof GoDelSessionList);
    const GoSyncSession = vi.fn(async () => answered({ datas: entry('9', 20) }));
    // The page is already running, so the operation is added to its live `sessionList`.
    Object.assign(globalThis.__mainIo__?.sessionList ?? {}, { GoSyncSession });
    removed();
    document.querySelector<HTMLElement>('[role=alertdialog] button')?.click();
    await vi.waitFor(() => expect(deletion.ask).toHaveBeenCalled());
    // The return is told while the server still works on the deletion. Once that is answered, the
    // group has to be fetched again, or it would be missing although the user is a member.
    tell('10016', { uids: ['1'] });
    deletion.answer();
    await vi.waitFor(() => expect(GoSyncSession).toHaveBeenCalled());
    expect([of('9')?.id, group()?.mainUid]).toEqual(['9', '5']);
  });

  test('the next user sees no farewell of the last one', async () => {
    await listen({ open: '9' });
    removed();
    stop();
    await vi.waitFor(() => expect(dialogs()).toEqual([]));
    // The dialog closes through `stop` here, not through its button, and that must not count as
    // consent to delete the group.
    expect(GoDelSessionList).not.toHaveBeenCalled();
  });

  test('a group that is not open goes at once, but for the user alone', async () => {
    const { of, group } = await listen();
    removed({ uids: ['6'] });
    // "9" isn't among `QUITS`, so it removes nobody, even with the user's own id in `uids`.
    removed({ quit_type: '9' });
    // Gives a wrongly started deletion the chance to show before the group is checked.
    await new Promise((resolve) => setTimeout(resolve));
    expect(of('9')).toBeDefined();
    removed({ quit_type: '2' });
    await vi.waitFor(() => expect(of('9')).toBeUndefined());
    expect([group(), dialogs()]).toEqual([undefined, []]);
  });

  test('name, picture and settings follow, and what is not told stays', async () => {
    const { of, group } = await listen();
    // The empty name falls back to the stored title, and the empty count is dropped by `told`.
    // Picture "b" differs from the stored "a" and comes without an address, so `avatarUrl` becomes
    // empty.
    tell('10013', {
      name: '',
      icon: 'b',
      member_count: '',
      history_setting: '1',
      public_group: '0',
    });
    const looks = { avatar: 'b', avatarUrl: '' };
    expect(group()).toMatchObject({
      ...looks,
      number: '8',
      isLookHistryMsg: '1',
      name: 'name of 9',
    });
    expect(of('9')).toMatchObject({ ...looks, title: 'name of 9', isPublicGroup: false });
    tell('10013', { name: 'Trip', public_group: 1 });
    // Only the address is told now. The name is taken from the title "Trip", and `isPublicGroup`
    // stays true from the notice before.
    tell('10013', { avatar_url: 'https://x/b' });
    const now = { title: 'Trip', avatarUrl: 'https://x/b', isPublicGroup: true };
    expect(of('9')).toMatchObject(now);
  });

  /** Holds back the next answer of an operation until `answer` is called with it. */
  function held() {
    const waiting: ((answer: Rec) => void)[] = [];
    const ask = vi.fn(() => new Promise<Rec>((resolve) => waiting.push(resolve)));
    return { ask, answer: (more: Rec = {}) => waiting.shift()?.(answered(more)) };
  }

  test('details and members that a notice has overtaken are asked for again', async () => {
    const [info, members] = [held(), held()];
    Object.assign(server.io.group, { GoGetInfo: info.ask, GoSyncGroupMemberList: members.ask });
    const { action, group, of } = await listen();
    const [datas, person] = [{ group_id: '9' }, { memtype: '110', operator_type: '0' }];

    const asked = action.group.getGroupInfo('9');
    // The notice overtakes the first request. Its answer "old" is out of date by then, so a second
    // request must follow, and "old" must not end up in the group or in the title.
    tell('10013', { name: 'new' });
    info.answer({ datas: { ...datas, name: 'old' } });
    await expect.poll(() => info.ask.mock.calls.length).toBe(2);
    info.answer({ datas: { ...datas, name: 'new' } });
    expect((await asked).formatData?.name).toBe('new');
    expect([group()?.name, of('9')?.title]).toEqual(['new', 'new']);

    const early = action.group.syncGroupMemberList('9');
    await expect.poll(() => members.ask.mock.calls.length).toBe(1);
    tell('10015', { uids: ['6'], quit_type: '1' });
    const late = action.group.syncGroupMemberList('9');
    await expect.poll(() => members.ask.mock.calls.length).toBe(2);
    const [five, six] = ['5', '6'].map((uid) => ({ ...person, uid }));
    // This answers the early request, which left before "6" was removed and still lists him. It
    // must lead to a third request. The loop below then answers the late one and the repeated
    // early one, in that order.
    members.answer({ server_uc: '1', members: [five, six], update_all: '1' });
    await expect.poll(() => members.ask.mock.calls.length).toBe(3);
    for (const _ of ['late', 'early']) {
      members.answer({ server_uc: '2', members: [five], update_all: '1' });
    }
    for (const list of await Promise.all([early, late])) expect(list).toEqual([five]);
  });

  test('a group that is dissolved while it is looked up isn’t listed', async () => {
    const [one, all] = [held(), held()];
    const asking = { GoSyncSession: one.ask, GoSyncSessionList: all.ask };
    Object.assign(server.io.sessionList, asking);
    const { action, of } = await listen();
    const answers = [
      action.session.getSessionList(),
      action.session.getOnlySession({ sessionId: '8' }),
    ];
    await expect.poll(() => all.ask.mock.calls.length).toBe(1);
    // Group "8" isn't in the list yet, so `changeGroup` can only note its end. Both answers below
    // still contain it and must not bring it back; "7" shows that the rest of the list is used.
    tell('10015', { group_id: '8', uids: ['1'], quit_type: '2' });
    const group = (id: string) => entry(id, 20, { conversation_type: '2' });
    one.answer({ datas: group('8') });
    all.answer({ msg_conversation_info: [group('7'), group('8')] });
    await Promise.all(answers);
    expect([of('7')?.id, of('8')]).toEqual(['7', undefined]);
  });

  test('a conversation that is pinned while it is asked for is as the last notice tells it', async () => {
    const one = held();
    Object.assign(server.io.sessionList, { GoSyncSession: one.ask });
    const { action, of } = await listen();
    const pin = (chat_id: string, sticky: string, sticky_tm: string): void =>
      server.notify('1002', { chat_id, sticky, sticky_tm, msg_setting: '0' });
    const entryOf = (id: string, top_time: string) => ({
      datas: entry(id, 20, { conversation_type: '2', top_time }),
    });
    pin('9', '0', '0');
    const known = action.session.getOnlySession({ sessionId: '9' });
    // Pinned and released again, the conversation looks as it did when the request left, so
    // comparing the two states would reveal nothing. The answer with "30" stems from in between
    // and must lose to the last notice.
    pin('9', '1', '30');
    pin('9', '0', '0');
    one.answer(entryOf('9', '30'));
    await known;
    expect(of('9')).toMatchObject({ isTop: '0', topTime: '0' });

    const unknown = action.session.getOnlySession({ sessionId: '8' });
    pin('8', '1', '40');
    one.answer(entryOf('8', '0'));
    await unknown;
    // The third call overall, after one for "9" and one for "8". The notice about "8" came while
    // it was unknown, so the answer with "0" can't be trusted to be current, and it is asked for
    // once more.
    await expect.poll(() => one.ask.mock.calls.length).toBe(3);
    one.answer(entryOf('8', '40'));
    await expect.poll(() => of('8')).toMatchObject({ topTime: '40' });
  });

  test('what the user has changed of a group is not put over what others have changed since', async () => {
    const update = held();
    Object.assign(server.io.group, { GoUpGroupInfo: update.ask });
    const { action, group } = await listen();
    const renamed = action.group.updateGroup({ group_id: '9', name: 'mine' });
    // The request waits for its turn.
    await expect.poll(() => update.ask.mock.calls.length).toBe(1);
    // The other name arrives after the user's request has left but before its answer. Storing
    // "mine" on that answer would hide the newer name.
    tell('10013', { name: 'theirs' });
    update.answer();
    await renamed;
    expect(group()?.name).toBe('theirs');
  });

  test.each([
    ['1', '104'],
    ['6', '110'],
  ])('the owner becomes %s, and the user has the rights of %s', async (host_uid, permissions) => {
    const { group, of } = await listen();
    tell('10014', { user_type: '109' });
    expect(group()?.permissions).toBe('109');
    // The group passes from "5" to "6". Neither is the user, so `handOver` leaves `permissions`
    // undefined, `told` drops it, and "109" stays.
    tell('10012', { host_uid: '6', host_name: 'Six' });
    expect(group()?.permissions).toBe('109');
    tell('10012', { host_uid: '1', host_cid: '7' });
    // The user has just become the owner. Handing over to "6" makes him a member with "110", while
    // naming "1" again keeps him at "104".
    tell('10012', { host_uid, host_cid: '8' });
    expect(group()).toMatchObject({ mainUid: host_uid, permissions });
    expect(of('9')?.host_cid).toBe('8');
  });
});
