// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import type { Rec } from '../../shared/values/read';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import { WorkStates } from './model';

/**
 * Code '0' counts as success; the tests pass '31' for a refusal, and 'busy' then appears in
 * brackets in the tip.
 */
const answered = (datas: Rec = {}, err_code = '0') => ({ err_code, err_msg: 'busy', datas });

/**
 * The tests pick these by position: two built-in states first, then the user's own, which is the
 * current one.
 */
const STATES = [
  { key: 'default', val: '', status: '0', editable: '0', expire_in: '-1' },
  { key: 'default_1', val: 'In a meeting', status: '0', editable: '0', expire_in: '-1' },
  { key: '7', val: 'At home', status: '1', editable: '1', expire_in: 60, auto: 1 },
];

/**
 * setWorkState answers without a text, so onUpdate can get it only from the list. delWorkState
 * names default_1 as the next current state.
 */
const server = {
  getWorkState: vi.fn(async () => answered({ ws: STATES })),
  addWorkState: vi.fn(async ({ val }: Rec) => answered({ key: '8', val, status: '1' })),
  setWorkState: vi.fn(async ({ key }: Rec) => answered({ key, status: '1' })),
  delWorkState: vi.fn(async ({ key }: Rec) => answered({ delKey: key, curKey: 'default_1' })),
};
/**
 * Refuses each call, to show that a failed switch is told and followed by a reload.
 */
const setCloudConfsByArr = vi.fn(async () => answered({}, '31'));
const onUpdate = vi.fn();
const tip = vi.spyOn(requestTip, 'show');
const told = () => tip.mock.lastCall?.[0].errMsg;

let model: WorkStates;
/**
 * Gathers all current keys, not just the first, so a second current state would fail the
 * comparison.
 */
const current = () => model.list.filter(({ isCurrent }) => isCurrent).map(({ key }) => key);

beforeEach(async () => {
  // Drops the recorded calls but keeps the implementations. It comes before load(), so each test
  // starts with one call of getWorkState.
  vi.clearAllMocks();
  Object.assign(store.action.userInfo, server);
  Object.assign(store.action.msgTrain, { setCloudConfsByArr });
  model = new WorkStates(onUpdate);
  await model.load();
});

// '7' isn't built in, so it needs a text just as a new state does. -60 is below zero without being
// FOREVER.
test.each([
  [{ val: ' ' }, '自定义工作状态内容不可以为空。'],
  [{ key: '7', val: '' }, '自定义工作状态内容不可以为空。'],
  [{ val: 'x', expiresIn: -60 }, '不可以设置“持续时间至”已经过去的时间。'],
])('%j is not sent', async (state, reason) => {
  model.edit(state);
  expect(await model.submit()).toBe(false);
  expect(told()).toBe(reason);
  expect(server.addWorkState).not.toHaveBeenCalled();
  expect(server.setWorkState).not.toHaveBeenCalled();
});

test('a new state lasts a day unless it is told otherwise, and becomes the current one', async () => {
  model.edit({});
  // The spaces are there to be trimmed before sending.
  model.change({ val: ' Writing ' });
  expect(await model.submit()).toBe(true);
  expect(server.addWorkState).toHaveBeenCalledWith({ val: 'Writing', expire_in: 86_400 });
  expect(current()).toEqual(['8']);
  expect(onUpdate).toHaveBeenCalledWith('Writing');
});

test('of a built-in state only the key is sent, also of none', async () => {
  // slice() makes its array once, so the loop stays on the loaded states though each submit
  // replaces model.list.
  for (const state of model.list.slice(0, 2)) {
    model.edit(state);
    await model.submit();
    expect(server.setWorkState).toHaveBeenLastCalledWith({ key: state.key, expire_in: -1 });
    expect(onUpdate).toHaveBeenLastCalledWith(state.val);
  }
});

test('after the current state is deleted, the one that the server names counts', async () => {
  const [, , own] = model.list;
  if (!own) throw new Error('No state of the user');
  // Opened first, so that the deletion has a draft to clear.
  model.edit(own);
  await model.remove(own);
  expect([model.list.length, current(), model.editItem]).toEqual([2, ['default_1'], undefined]);
  expect(onUpdate).toHaveBeenCalledExactlyOnceWith('In a meeting');
  // The store keeps the user's text under his uid, and it has to change together with the list.
  const uid = String(store.state.loginInfo.loginInfo.get('uid') ?? '');
  expect(store.state.userInfo.workInfo.get(uid)?.ws).toBe('In a meeting');
});

test('a refusal is told in the words of the server, and nothing changes', async () => {
  server.setWorkState.mockResolvedValueOnce(answered({}, '31'));
  model.edit(model.list[1]);
  expect(await model.submit()).toBe(false);
  expect(told()).toBe('工作状态设置失败(busy)');
  expect([current(), model.submitting]).toEqual([['7'], false]);
  // Without a name the tip falls back to the general words for a setting.
  await model.switchAutoSync({ key: 'k', name: '', desc: '', isOn: false }, true);
  expect(told()).toBe('配置项自动同步开启失败(busy)');
  // Once in beforeEach and once after the refused switch.
  expect(server.getWorkState).toHaveBeenCalledTimes(2);
});
