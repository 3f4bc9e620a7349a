// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { answered, emptyDisk, startStore } from '../../store/store.fake';
import type { MentionMenuOptions } from './menu';

beforeEach(emptyDisk);
afterEach(clearPage);

const MEMBERS = [
  { uid: '30', name: '王五', memtype: '104' },
  { uid: '20', name: '张三', memtype: '110' },
  { uid: '10', name: 'Amy', memtype: '110', account: 'zs.amy' },
].map((member) => ({ ...member, operator_type: '0' }));

const told = { server_uc: '7', update_all: '1', members: MEMBERS };

/**
 * Puts a menu on group 5, whose members come from the faked sync with `answer`. `names` lists what
 * is shown and marks the selected row with '>', so one comparison checks both.
 */
async function open(group: object, options: Partial<MentionMenuOptions> = {}, answer = told) {
  const io = { group: { GoSyncGroupMemberList: async () => answered(answer) } };
  const { action } = await startStore({ io });
  action.group.setGroupInfo('5', { id: '5', ...group });
  const { MentionMenu } = await import('./menu');
  const chosen = vi.fn();
  const menu = new MentionMenu(() => ({ sessionId: '5', onSelected: chosen, ...options }));
  const names = () =>
    menu.viewUsers.map(({ name }, index) => (index === menu.selectedIndex ? `>${name}` : name));
  return { menu, chosen, names };
}

test('the keys pass by everybody, whom only Up reaches', async () => {
  const { menu, names, chosen } = await open({ isAtAll: '1', permissions: '109' });
  await menu.filterMenus('');
  expect(names()).toEqual(['所有人', '>王五', '张三', 'Amy']);
  // From index 1 the first Up reaches everybody at 0 and the second wraps to the last at 3. Down
  // then goes past the end and lands on 1, not on 0.
  menu.cmdByKeyCode(38);
  menu.cmdByKeyCode(38);
  expect(names()).toEqual(['所有人', '王五', '张三', '>Amy']);
  menu.cmdByKeyCode(40);
  expect(names()).toEqual(['所有人', '>王五', '张三', 'Amy']);
  menu.onEnter();
  expect(chosen).toHaveBeenCalledWith(expect.objectContaining({ uid: '30', byAtSelect: true }));
  expect(menu.isVisible).toBe(false);
  expect(menu.cmdByKeyCode(40)).toBe(false);
});

test('a group whose members can’t be had leaves Enter to the message', async () => {
  const { menu } = await open({}, {}, { ...told, members: [] });
  await menu.filterMenus('');
  // Everybody may be mentioned here, yet that entry alone doesn't keep the menu open: only found
  // members count.
  expect(menu.isVisible).toBe(false);
});

test('Enter means whom the last letters mean', async () => {
  const { menu, chosen } = await open({});
  await menu.filterMenus('');
  // Not awaited: the members are known by now, so `filterMenus` shows its list without a pause,
  // and Enter already finds Amy at index 1, after everybody.
  void menu.filterMenus('am');
  menu.onEnter();
  expect(chosen).toHaveBeenCalledWith(expect.objectContaining({ uid: '10' }));
});

test('an ordinary member can’t mention everybody where the group forbids it', async () => {
  const { menu, names } = await open({ isAtAll: 1, permissions: '110' });
  await menu.filterMenus({ keyword: 'zs', txt: 'hi @zs' });
  // 'zs' finds 张三 by the initials and Amy by the account 'zs.amy'. Without an entry for everybody
  // the selection starts at 0.
  expect(names()).toEqual(['>张三', 'Amy']);
  await menu.filterMenus({ keyword: 'zsx', txt: 'hi @zsx' });
  expect(menu.isVisible).toBe(false);
});

test('several are chosen and taken off again, until a new "@" begins a single choice', async () => {
  const onUnselected = vi.fn();
  const options = { selectedUsers: [{ uid: '20' }], onUnselected };
  const { menu, chosen } = await open({}, options);
  await menu.filterMenus('');
  menu.setMultiple(true);
  menu.onEnter();
  // Index 0 is everybody and 1 was 王五, so 2 is 张三, whose uid 20 stands in `selectedUsers` and who
  // is therefore taken off.
  menu.selectedIndexTo(2);
  menu.onEnter();
  expect(chosen).toHaveBeenCalledTimes(1);
  expect(onUnselected).toHaveBeenCalledWith(expect.objectContaining({ _isAtUnselected: true }));
  expect(menu.isVisible).toBe(true);

  // The menu hides itself when nobody matches, and several members may still be chosen.
  await menu.filterMenus({ keyword: 'nobody', txt: 'nobody' });
  expect([menu.isVisible, menu.multiple]).toEqual([false, true]);
  await menu.filterMenus({ keyword: 'a', txt: 'x @a' });
  expect([menu.isVisible, menu.multiple]).toEqual([true, false]);
});
