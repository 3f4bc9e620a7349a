// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { choosePlace } from '../../shared/answers/here';
import { clearPage } from '../../shared/page/page.fake';
import type { Rec } from '../../shared/values/read';
import { answered, emptyDisk, entry, NOW, startStore } from '../store/store.fake';

beforeEach(emptyDisk);
afterEach(() => {
  clearPage();
  globalThis._zxToasts = undefined;
  window._msgInputCom = null;
  document.body.replaceChildren();
});

const none = answered({}, '10000027');

/** Answers of the server by operation. */
interface Answers {
  session?: Rec;
  group?: Rec;
  app?: Rec;
  join?: Rec;
}

async function start(answers: Answers = {}, users = {}) {
  const { session = none, group = {}, app = none, join = {} } = answers;
  const GoSyncSession = vi.fn(async () => answered(session));
  const GoApplyJoinGroup = vi.fn(async (_data?: Rec) => answered(join));
  const setCurrent2Msg = vi.fn();
  const page = await startStore({
    mainInfo: { locaIdxDb: false },
    users,
    io: {
      sessionList: { GoSyncSession },
      group: {
        GoGetInfo: async () => answered(group),
        GoApplyJoinGroup,
        GoSyncGroupMemberList: async () => answered(),
      },
      application: { GoGetInfo: async () => answered(app) },
    },
    action: {
      userInfo: {
        getUserData: async (uid) => globalThis.__zxMainStore__?.state.userInfo.userInfo.get(uid),
      },
      mainInfo: { setCurrent2Msg },
    },
  });
  const { openOrCreateSession } = await import('.');
  return { ...page, open: openOrCreateSession, GoSyncSession, GoApplyJoinGroup, setCurrent2Msg };
}

const shownText = () => document.body.textContent;

test('a known conversation opens without a request, from a search at the head of the list', async () => {
  const { open, action, state, GoSyncSession, setCurrent2Msg } = await start();
  for (const id of ['4', '5']) {
    action.session.update({ key: id, value: { id, type: '1', account: `a${id}`, sortWeight: 9 } });
  }
  expect(await open({ account: 'a4', _by: 'search', serverId: '77' })).toMatchObject({
    res: { err_code: '0' },
  });
  expect(state.session).toMatchObject({ current: '4', sessionList: [{ id: '4' }, { id: '5' }] });
  expect(state.message.searchId).toBe('77');
  expect(setCurrent2Msg).toHaveBeenCalled();
  expect(GoSyncSession).not.toHaveBeenCalled();
});

test('somebody to whom nobody has written gets a conversation of this client', async () => {
  const { open, state } = await start({}, { 4: { name: 'Li', oneCompany: '1' } });
  await open({ sessionId: '4', openSession: false });
  expect(state.session.current).toBe('-1');
  expect(state.session.sessionInfo.get('4')).toMatchObject({
    id: '4',
    type: '1',
    title: 'Li',
    isLocalSes: true,
    sortWeight: NOW,
    updateTime: '0',
  });
});

test('a stranger of another organisation is turned away with the offer to add him', async () => {
  const stranger = { name: 'Li', oneCompany: '0', externalUser: '0' };
  const { open, bus, state } = await start({}, { 4: stranger });
  const shown = vi.fn();
  bus.on('personalInfoMain', shown);
  expect(await open({ sessionId: '4', needAddFriendErrMsg: '{uname}?' })).toMatchObject({
    res: { err_code: '-502' },
  });
  expect(shown).toHaveBeenCalledWith({ uid: '4', isAdd: true });
  await expect.poll(shownText).toContain('Li?');
  expect(state.session.sessionInfo.size).toBe(0);
});

test('the user isn’t told of a stranger if he has gone elsewhere, or never asked for him', async () => {
  const stranger = { name: 'Li', oneCompany: '0', externalUser: '0' };
  const { open, bus } = await start({}, { 4: stranger });
  const { prepareSession } = await import('.');
  const shown = vi.fn();
  bus.on('personalInfoMain', shown);
  const opening = open({ sessionId: '4' });
  choosePlace();
  for (const answer of [opening, prepareSession({ sessionId: '4', type: '1' })]) {
    expect(await answer).toMatchObject({ res: { err_code: '-502' } });
  }
  expect([shown.mock.calls, shownText()]).toEqual([[], '']);
});

test('a failed request opens all the same; only a conversation that nobody knows is missing', async () => {
  const offline = await start({ session: answered({}, '-3') });
  expect(await offline.open({ sessionId: '4' })).toMatchObject({ res: { err_code: '-3' } });
  expect(offline.state.session.current).toBe('4');

  const unclear = await start({ group: answered({}, '-5') });
  expect(await unclear.open({ sessionId: '4', type: '2' })).toMatchObject({
    res: { err_code: '-1' },
  });

  const online = await start();
  expect(await online.open({ sessionId: '4', type: '2' })).toMatchObject({
    res: { err_code: '-303' },
  });
  expect(online.state.session.current).toBe('-1');
});

test.each([
  ['who waits', '', 1],
  ['who types on to somebody who isn’t there', 'h', 0],
])('nothing has opened, and the composer before gets back the keys: %s', async (_, key, count) => {
  const { open } = await start();
  const focus = vi.fn();
  Object.assign(window, { _msgInputCom: { focus } });
  document.body.innerHTML = '<div class="im-footer" tabindex="0"></div>';
  document.querySelector<HTMLElement>('.im-footer')?.focus();
  const opening = open({ sessionId: '4' });
  if (key) document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  await opening;
  expect(focus).toHaveBeenCalledTimes(count);
});

test.each([
  ['', '加群成功。', '5'],
  ['10005009', '加群申请提交成功，请等待管理员验证。', '-1'],
  ['10005001', '加入群失败', '-1'],
])('joining a group that was found: code "%s"', async (code, told, current) => {
  const { open, state, GoApplyJoinGroup, GoSyncSession } = await start({
    group: { datas: { group_id: '5', name: 'Chess', in_group: '0', member_count: '8' } },
    join: answered({}, code || '0'),
  });
  expect(await open({ sessionId: '5', type: '2', _by: 'search' })).toBeUndefined();
  expect(document.querySelector('.apply-join-group')?.textContent).toContain('Chess(共8人)');
  GoSyncSession.mockResolvedValue(answered({ datas: entry('5', 9, { conversation_type: '2' }) }));
  document.querySelector<HTMLElement>('.apply-join-group button:last-of-type')?.click();
  await expect.poll(shownText).toContain(told);
  expect(GoApplyJoinGroup).toHaveBeenCalledWith({
    group_id: '5',
    inviter_uid: '0',
    join_type: '119',
  });
  await expect.poll(() => state.session.current).toBe(current);
});
