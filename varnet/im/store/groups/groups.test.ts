// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { overdue } from '../../../shared/answers/overdue';
import { clearPage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import type { ImStore } from '..';
import { answered, emptyDisk, entry, piecesOf, startStore, writeAfter } from '../store.fake';

/**
 * These two mocks serve several tests, and their calls are counted. Unless a test queues something
 * else, they give the plain answer.
 */
const GoSyncGroupMemberList = vi.fn(async (_query?: Rec) => answered());
const GoGetInfo = vi.fn(async (_query?: Rec) => answered());

// The stores write to the disk, so a list left by one test would change what the next one asks
// for. `mockClear` forgets the calls but keeps the default answers.
beforeEach(async () => {
  await emptyDisk();
  GoSyncGroupMemberList.mockClear();
  GoGetInfo.mockClear();
});
afterEach(clearPage);

const GoUpGroupInfo = vi.fn(async (_settings?: Rec) => answered());
const GoQuitGroup = vi.fn(async () => answered());
const GoStickMessage = vi.fn(async (_request?: Rec) => answered({}, '31'));

/**
 * Starts a store on the mocked server. The group actions are spread into the result, and those for
 * conversations come as `sessions`, so that equal names can't clash.
 */
const start = async (users = {}) => {
  const io = {
    group: { GoSyncGroupMemberList, GoGetInfo, GoUpGroupInfo, GoQuitGroup },
    msg: { GoStickMessage },
  };
  const { action, state } = await startStore({ io, users });
  return { ...action.group, sessions: action.session, state };
};

/**
 * One entry of a member list as the server sends it. `more` comes last and can replace the
 * defaults, for example `operator_type`.
 */
const member = (uid: string, memtype = '110', more: Rec = {}) => ({
  uid,
  memtype,
  operator_type: '0',
  ...more,
});
/**
 * Queues an answer for one request only. A test must call this before the action that sends the
 * request.
 */
const answer = (server_uc: string, members: Rec[], update_all = '0') =>
  GoSyncGroupMemberList.mockResolvedValueOnce(answered({ server_uc, members, update_all }));
const lastAsked = () => GoSyncGroupMemberList.mock.lastCall?.[0];

/** Near the end of what 64 bits hold. */
const HUGE = '18446744073709551614';

// The order goes by `memtype` first: 104, 109, and then both with 110. The next request has to
// carry the sum of the four uids, 10 + 20 + 30 + HUGE, which is 18446744073709551674. That is more
// than 64 bits hold and more than a plain number can tell exactly, so rounding or wrapping would
// fail here.
test('members come as changes, behind a version and the exact sum of those that are known', async () => {
  const { syncGroupMemberList, setGroupInfo, getGroupData } = await start({
    20: { avatar: 'new' },
  });
  setGroupInfo('5', { name: 'Five', number: '9' });
  answer('7', [member('10'), member(HUGE), member('20', '109'), member('30', '104')], '1');
  const first = await syncGroupMemberList('5');
  expect(first.map(({ uid }) => uid)).toEqual(['30', '20', '10', HUGE]);
  expect(first[1]).toMatchObject({ avatar: 'new' });
  expect(lastAsked()).toMatchObject({ group_id: '5', client_uc: '0', uc_verify: '0' });

  // Changes to the known list: `operator_type` 1 renames 10, and 2 takes 20 out. Nobody mentions
  // 30 and HUGE, and they stay. 10 now stands behind HUGE, though both have the same `memtype`; 10
  // has a name and HUGE has none.
  answer('8', [
    member('10', '110', { operator_type: '1', name: 'renamed' }),
    member('20', '109', { operator_type: '2' }),
  ]);
  const second = await syncGroupMemberList('5');
  expect(lastAsked()).toMatchObject({ client_uc: '7', uc_verify: '18446744073709551674' });
  expect(second.map(({ uid }) => uid)).toEqual(['30', HUGE, '10']);
  expect(getGroupData('5')?.number).toBe('3');

  // An older notice has come after the list.
  setGroupInfo('5', { number: '4' });
  // Nothing has changed since version 8, yet the number must go back from 4 to 3, the length of
  // the known list.
  answer('8', []);
  expect(await syncGroupMemberList('5')).toEqual(second);
  expect(getGroupData('5')?.number).toBe('3');

  // A failed request leaves the known list in place. Five calls make four requests in all: the
  // last one, with `true`, gets the known list without asking.
  GoSyncGroupMemberList.mockResolvedValueOnce(answered({}, '-3'));
  expect(await syncGroupMemberList('5')).toEqual(second);
  expect(await syncGroupMemberList('5', true)).toEqual(second);
  expect(GoSyncGroupMemberList).toHaveBeenCalledTimes(4);
});

test('members of whom the server hasn’t told all are asked for again, and so are those that have failed', async () => {
  // Makes the first pause tiny, so that the repeated requests come before `waitFor` gives up.
  overdue.pauses.first = 1;
  const { syncGroupMemberList, state } = await start();
  const membersOf = () => state.group.groupMembers.get('5');
  GoSyncGroupMemberList.mockResolvedValueOnce(answered({}, '-5'));
  // The only call in this test; the two later requests come without anybody asking for them.
  expect(await syncGroupMemberList('5')).toEqual([]);
  const partial = {
    server_uc: '7',
    members: [member('10', '110', { name: 'Ten' })],
    isPartial: true,
  };
  GoSyncGroupMemberList.mockResolvedValueOnce(answered(partial));
  answer('7', [member('10', '110', { name: 'Ten', is_external_user: '1' })]);
  await vi.waitFor(() => expect(membersOf()).toMatchObject([{ is_external_user: '1' }]));
  // All three requests start from 0. The partial answer names version 7, but going on from there
  // would lose what it left out, here `is_external_user`.
  expect(GoSyncGroupMemberList.mock.calls).toMatchObject(Array(3).fill([{ client_uc: '0' }]));
});

test('a known list is there at the next start, so that only its changes are asked for', async () => {
  // Writing without a delay lets the second start find the lists on the disk.
  writeAfter(0);
  const first = await start();
  answer('7', [member('10')], '1');
  await first.syncGroupMemberList('5');
  // The same version as group 5, but with 5001 members: the two groups differ in size.
  answer(
    '7',
    Array.from({ length: 5001 }, (_, index) => member(String(index + 1))),
    '1',
  );
  await first.syncGroupMemberList('6');
  // Both pieces must be written before the next start, which would otherwise read too early.
  await expect.poll(() => piecesOf('group_user_1')).toEqual(['5', '6']);

  const next = await start();
  await next.syncGroupMemberList('5');
  // The sum of a list with the one member 10 is 10.
  expect(lastAsked()).toMatchObject({ client_uc: '7', uc_verify: '10' });
  await next.syncGroupMemberList('6');
  // The long list isn't taken up again, although there is a piece for it: the request starts from
  // 0.
  expect(lastAsked()).toMatchObject({ client_uc: '0', uc_verify: '0' });
});

test('one request serves all who ask for a group, and its conversation takes the new name', async () => {
  const { getGroupInfo, sessions, state } = await start();
  const session = { id: '5', type: '2', title: 'old', sortWeight: 3, host_cid: '7' };
  // The conversation has to be there first, as the answer about the group is to change its title
  // and host.
  sessions.update({ key: '5', value: session });
  const datas = { group_id: '5', name: 'new', host_cid: '8', public_group: '1', member_count: '4' };
  GoGetInfo.mockResolvedValueOnce(answered({ datas }));
  const [one, other] = await Promise.all([getGroupInfo('5'), getGroupInfo('5')]);
  expect(GoGetInfo).toHaveBeenCalledTimes(1);
  // Both callers get the very same object, not just equal ones.
  expect(one).toBe(other);
  expect(one.formatData).toMatchObject({ id: '5', name: 'new' });
  expect(state.session.sessionInfo.get('5')).toMatchObject({
    title: 'new',
    host_cid: '8',
    isPublicGroup: true,
    isOneCompany: '0',
    sortWeight: 4,
  });
  // An empty `member_count` mustn't wipe out the number that is known, 4.
  GoGetInfo.mockResolvedValueOnce(answered({ datas: { ...datas, member_count: '' } }));
  await getGroupInfo('5');
  expect(state.group.groupInfo.get('5')?.number).toBe('4');
});

test('settings follow the server, and a new notice can stay on top', async () => {
  const { updateGroup, setGroupInfo, outGroup, state } = await start();
  const { groupInfo } = state.group;
  setGroupInfo('5', { name: 'Chess', public_group: '0' });
  // With this code the change hasn't been made, so the group must keep its old setting. The same
  // request with a plain answer then changes it.
  GoUpGroupInfo.mockResolvedValueOnce(answered({}, '31'));
  await updateGroup({ group_id: '5', public_group: '1' });
  expect(groupInfo.get('5')?.public_group).toBe('0');
  GoUpGroupInfo.mockResolvedValueOnce(answered({}, '31'));
  // The setting is sent under one name and kept under another, `isShowDept`.
  await updateGroup({ group_id: '5', display_dept_setting: '1' });
  expect(groupInfo.get('5')?.isShowDept).not.toBe('1');
  await updateGroup({ group_id: '5', public_group: '1' });
  expect(groupInfo.get('5')?.public_group).toBe('1');

  const datas = { group_id: '5', tips_srv_msg_id: '77' };
  // The answer names the message that carries the notice, and this is the one to be put on top.
  // `noticeStick` is meant for the client alone: the request to the server goes without it.
  GoUpGroupInfo.mockResolvedValueOnce(answered({ datas }));
  await updateGroup({ group_id: '5', announce: 'Friday', noticeStick: true });
  expect(GoUpGroupInfo).toHaveBeenLastCalledWith({ group_id: '5', announce: 'Friday' });
  expect(GoStickMessage).toHaveBeenCalledWith({
    conversation_id: '5',
    conversation_type: '2',
    message_ids: '77',
  });

  // Leaving removes the group only when the server agrees; after the first answer it must still be
  // there.
  GoQuitGroup.mockResolvedValueOnce(answered({}, '31'));
  await outGroup('5');
  expect(groupInfo.has('5')).toBe(true);
  await outGroup('5');
  expect(groupInfo.has('5')).toBe(false);
});

/** The server has done it, and the line broke behind the request. */
const LOST = async () => answered({}, '-3');
/**
 * Makes a handler that answers with these members. 10 gets the `memtype` 109 and the others 110,
 * so a list without 10 can't show that 10 was made a manager.
 */
const members =
  (...uids: string[]) =>
  async () =>
    answered({ members: uids.map((uid) => member(uid, uid === '10' ? '109' : '110')) });
/**
 * Makes a handler that answers a question about the group, with the given code or the usual one.
 */
const group = (datas: Rec, code?: string) => async () => answered({ datas }, code);

// Each row has a name, the action, a server on which the change has taken effect, and the handlers
// that make it look undone. In all rows the change itself answers with LOST, so only a second look
// can tell. A look that is itself refused proves nothing, and the loss stands. The renaming sends
// 'new ' and finds 'new': the space at the end mustn't count as a difference.
test.each<[string, (group: ImStore['action']['group']) => Promise<Rec>, Rec, Rec, string?]>([
  [
    'leaves it',
    ({ outGroup }) => outGroup('5'),
    { GoQuitGroup: LOST, GoGetInfo: group({}, '10005004') },
    { GoGetInfo: group({ in_group: '1' }) },
  ],
  [
    'dissolves it',
    ({ disband }) => disband('5'),
    { GoDismissGroup: LOST, GoGetInfo: group({}, '10005001') },
    { GoGetInfo: group({}, '10005003') },
  ],
  [
    'takes somebody out',
    ({ removeMember }) => removeMember('5', ['30']),
    { GoRemoveGroupMember: LOST, GoSyncGroupMemberList: members('10', '20') },
    { GoSyncGroupMemberList: members('10', '30') },
  ],
  [
    'takes somebody out and may not look now',
    ({ removeMember }) => removeMember('5', ['30']),
    { GoRemoveGroupMember: LOST, GoSyncGroupMemberList: members('10', '20') },
    { GoSyncGroupMemberList: async () => answered({}, '10005016') },
  ],
  [
    'invites somebody',
    ({ addMember }) => addMember({ group_id: '5', members: ['30'] }),
    { GoAddGroupMember: LOST, GoSyncGroupMemberList: members('10', '30') },
    { GoSyncGroupMemberList: members('10') },
  ],
  [
    'makes a manager',
    ({ setAdmins }) => setAdmins({ group_id: '5', manager_uids: ['10'] }),
    { GoSetGroupManager: LOST, GoSyncGroupMemberList: members('10', '20') },
    { GoSyncGroupMemberList: members('20') },
  ],
  [
    'hands it over',
    ({ setCroupMain }) => setCroupMain({ group_id: '5', owner_uid: '10' }),
    { GoTransferGroup: LOST, GoGetInfo: group({ host_uid: '10' }) },
    { GoGetInfo: group({ host_uid: '1' }) },
  ],
  [
    'renames it',
    ({ updateGroup }) => updateGroup({ group_id: '5', name: 'new ' }),
    { GoUpGroupInfo: LOST, GoGetInfo: group({ name: 'new' }) },
    { GoGetInfo: group({ name: 'old' }) },
  ],
  [
    'writes its notice',
    ({ updateGroup }) => updateGroup({ group_id: '5', announce: 'hi' }),
    { GoUpGroupInfo: LOST, GoGetInfo: group({ announce: { groupNotice: 'hi' } }) },
    { GoGetInfo: group({ announce: '' }) },
  ],
])(
  'whoever %s hears what came of it, also when the answer was lost',
  async (_, act, done, undone) => {
    // `undone` replaces only the handler for the second look and keeps the lost answer. The first
    // round must therefore end with 0, and the second with the -3 of the lost request.
    for (const [server, code] of [
      [done, '0'],
      [{ ...done, ...undone }, '-3'],
    ] as const) {
      const { action } = await startStore({ io: { group: server } });
      expect(await act(action.group)).toMatchObject({ res: { err_code: code } });
    }
  },
);

test('a notice comes to the top, also when the answer that would have named its message was lost', async () => {
  // A mock of its own, since the shared one would still hold calls of other tests.
  const GoStickMessage = vi.fn(async () => answered({}, '31'));
  const told = (srv_msg_id: string, event: string) => ({
    srv_msg_id,
    msg: { r: { type: '11' }, dt: [{ tips: { content: { event } } }] },
  });
  // Two messages tell of a changed notice, 77 and 60, and the newer one must be chosen. 78 is
  // newer still, but tells of a changed name.
  const msg_list = [
    told('78', 'updateName'),
    told('77', 'updateAnnounce'),
    told('60', 'updateAnnounce'),
  ];
  const GoGetInfo = group({ announce: { groupNotice: 'hi' } });
  const server = { GoUpGroupInfo: LOST, GoGetInfo, GoSyncMsg: async () => answered({ msg_list }) };
  const { action } = await startStore({ io: { group: server, msg: { GoStickMessage } } });
  await action.group.updateGroup({ group_id: '5', announce: 'hi', noticeStick: true });
  // Polled, because the request may come after `updateGroup` has answered. The comparison also
  // fails if there is more than one call.
  await expect.poll(() => GoStickMessage.mock.calls).toMatchObject([[{ message_ids: '77' }]]);
});

test.each<[string, Rec]>([
  ['new', { fid: 'new', res: { err_code: '0' } }],
  ['old', { res: { err_code: '-3' } }],
])(
  'when the answer to a picture was lost, the group tells: it has the %s one',
  async (icon, found) => {
    const io = { group: { GoUploadGroupAvatar: LOST, GoGetInfo: group({ icon }) } };
    const { action } = await startStore({ io });
    // The old picture has to be known beforehand: only the difference between it and the `icon`
    // found later shows that the upload has worked.
    action.group.setGroupInfo('5', { avatar: 'old' });
    expect(await action.group.uploadGroupAvatar({ group_id: '5' })).toMatchObject(found);
  },
);

test('a group whose answer was lost is found in the list: nobody makes it twice', async () => {
  const entries = [entry('5', 5, { conversation_type: '2' })];
  const list = async () => answered({ msg_conversation_info: entries });
  // Two groups appear while the answer gets lost: 6, whose host is the invited 2, and 7, whose
  // host is 1. Only 7 can be the one just made.
  const GoCreateGroup = vi.fn(async () => {
    entries.push(
      entry('6', 6, { conversation_type: '2' }),
      entry('7', 7, { conversation_type: '2' }),
    );
    return answered({}, '-3');
  });
  const info = async ({ group_id }: Rec) =>
    answered({ datas: { group_id, host_uid: group_id === '6' ? '2' : '1' } });
  const io = {
    group: { GoCreateGroup, GoGetInfo: info },
    sessionList: { GoSyncSessionList: list },
  };
  const { action, state } = await startStore({ io: io as never });
  // The list must be loaded before the group is made. Group 5 has the host 1 as well, and only the
  // fact that it was known earlier rules it out.
  await action.session.getSessionList();
  const made = await action.group.createGroup({ members: ['2', '3'] });
  expect(made).toMatchObject({ err_code: '0', datas: { group_id: '7' } });
  expect(state.group.groupInfo.has('7')).toBe(true);
  // The lost answer must lead to a look at the list, not to a second request that would make
  // another group.
  expect(GoCreateGroup).toHaveBeenCalledOnce();
});
