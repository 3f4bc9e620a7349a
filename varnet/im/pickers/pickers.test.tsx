// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import type { Rec } from '../../shared/values/read';
import { answered, emptyDisk, startStore } from '../store/store.fake';

// Each test begins with an emptied disk and ends with a cleared page and an empty body, so a
// dialog left open by one test can't be found by the selectors of the next.
beforeEach(emptyDisk);
afterEach(() => {
  clearPage();
  document.body.replaceChildren();
});

/**
 * Tests pass `group` to stand in for the server's group requests. The faked getUserInfo answers
 * with both users whatever ids are asked. The dialogs are imported here and not at the top,
 * because static imports would be evaluated before startStore has run.
 */
async function start(group: Record<string, (fields: Rec) => Promise<Rec>> = {}) {
  const users = ['1', '2'].map((uid) => ({ uid, name: `name ${uid}`, account: `acc${uid}` }));
  const page = await startStore({
    io: { group },
    action: { userInfo: { getUserInfo: async () => ({ users }) } },
  });
  await import('component-kit/tool-tree-varnet');
  const dialogs = await import('.');
  return { ...page, dialogs };
}

/**
 * Polls until an element matching the selector contains the words, and resolves with that element.
 * If none appears in time the wait rejects, so a missing row or button fails the test.
 */
const find = (selector: string, words: string) =>
  vi.waitUntil(() =>
    [...document.querySelectorAll<HTMLElement>(selector)].find(({ textContent }) =>
      textContent.includes(words),
    ),
  );
const press = async (name: string) => (await find('.tree-children-info', name)).click();
/**
 * Waits for the button to be enabled first: some dialogs keep it disabled until something is
 * chosen, and a click on a disabled button does nothing.
 */
const confirm = async () => {
  const button = await find('.tree-bottom button', '确定');
  await vi.waitUntil(() => !button.matches(':disabled'));
  button.click();
};
/**
 * Dialogs that save wait for their requests before they close, so once this resolves the calls can
 * be checked.
 */
const closed = () => vi.waitUntil(() => !document.querySelector('.tree-main'));

/**
 * For the manager dialog, `checked` means that the member is a manager already.
 */
const member = (key: string, checked = false) => ({
  key,
  name: `name ${key}`,
  avatar: '',
  avatarId: '',
  checked,
  isSelected: true,
  isChangeChecked: true,
});

test('managers who go are removed before new ones come, and nothing is sent for nothing', async () => {
  const sent: unknown[] = [];
  const note = (name: string) => async (fields: Rec) => {
    sent.push([name, fields]);
    return answered();
  };
  const { dialogs } = await start({
    GoSetGroupManager: note('set'),
    GoUnsetGroupManager: note('unset'),
  });
  const request = { id: '9', mainUid: '8', members: [member('1', true), member('2')] };
  // Confirmed untouched, the choice is still member 1, the same as before. Both differences are
  // empty, so neither request goes out.
  dialogs.setGroupAdmin(request);
  await find('.tree-children-info', 'name 2');
  await confirm();
  await closed();
  expect(sent).toEqual([]);

  // The clicks untick 1 and tick 2: before is ['1'], after is ['2']. toEqual compares arrays in
  // order, so this also proves that the removal was sent first.
  dialogs.setGroupAdmin(request);
  await press('name 1');
  await press('name 2');
  await confirm();
  await closed();
  expect(sent).toEqual([
    ['unset', { group_id: '9', unset_manager_uids: ['1'] }],
    ['set', { group_id: '9', manager_uids: ['2'] }],
  ]);
});

test('who leaves a group learns how the transfer went, and nobody else does', async () => {
  const { dialogs, bus } = await start({ GoTransferGroup: async () => answered({}, '7') });
  const news = vi.fn();
  bus.on('contactsetGroupTypeContacts', news);
  const callback = vi.fn();
  dialogs.setGroupMain({ id: '9', mainUid: '8', members: [member('1')], callback });
  await press('name 1');
  await confirm();
  await closed();
  expect(callback).toHaveBeenCalledWith(expect.objectContaining({ err_code: '7' }));
  // With a callback the dialog hands over the raw answer and skips the step that emits group news.
  expect(news).not.toHaveBeenCalled();
});

test('a general choice is answered once, whichever way it ends', async () => {
  const { dialogs, esc, bus } = await start();
  const onCallback = vi.fn();
  const request = { onCallback, type: 'user', users: ['1', '2'], lastConvConf: false };
  dialogs.chooseAny(request);
  await press('name 2');
  await confirm();
  await closed();
  expect(onCallback.mock.calls).toEqual([
    [{ buttonType: 'ok', users: [{ emplId: '2', name: 'name 2', avatar: '', account: 'acc2' }] }],
  ]);
  // Both ends are functions, so that each runs only after its own dialog has opened.
  for (const end of [() => esc.press(), () => bus.emit('logout')]) {
    dialogs.chooseAny(request);
    await find('.tree-children-info', 'name 1');
    end();
    await closed();
    expect(onCallback.mock.lastCall).toEqual([{ buttonType: 'cancel' }]);
  }
  // One confirmation and two cancellations make three. A fourth call would mean that closing after
  // a confirmation was also reported as a cancellation.
  expect(onCallback).toHaveBeenCalledTimes(3);
});

test('a picker with nobody in it says so, and can be searched', async () => {
  const { dialogs } = await start();
  const noRoots = { corpNodeConf: false, deptNodeConf: false, exteNodeConf: false };
  const request = { ...noRoots, groupNodeConf: false, lastConvConf: { type: 'any' } };
  dialogs.chooseAny({ ...request, type: 'conversation', onCallback: () => {} });
  await find('.tree-children-info', '没有查找到数据');
  expect(document.querySelector('.tree-box-left input')).not.toBeNull();
});

test('where nothing can be forwarded, nobody is asked to choose', async () => {
  const { dialogs } = await start();
  const onCallback = vi.fn();
  dialogs.forwardMessage({ messages: [{ r: {}, dt: [] }], onCallback });
  (await find('.kv-modal button', '我知道了')).click();
  await vi.waitFor(() => expect(onCallback).toHaveBeenCalledWith(false));
  // The notice has to replace the picker, not lie on top of it.
  expect(document.querySelector('.tree-main')).toBeNull();
});
