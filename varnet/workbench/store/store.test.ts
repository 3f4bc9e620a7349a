// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest';
import { overdue } from '../../shared/answers/overdue';
import { fakePage } from '../../shared/page/page.fake';
import { local } from '../../shared/page/storage';
import { appsActions } from './actions';
import { AppsStore } from './state';

const PINNED = 'WORKBENCH_STICK_APP_IDS';
/**
 * An answer that counts as success, both outside and in res. Tests lay their own fields over it,
 * where an undefined one also overrides.
 */
const DONE = { err_code: '0', err_msg: '', res: { err_code: '0', err_msg: '' } };

/**
 * Each call makes a store of its own. The pinned ids are read from storage in here, so storage
 * must be set before.
 */
function start(answer: Record<string, unknown>) {
  const store = new AppsStore();
  fakePage({ io: { workbench: { GoGetAppListV2: async () => ({ ...DONE, ...answer }) } } });
  return { store, ...appsActions(store) };
}

beforeEach(() => local.set(PINNED, ['1', '2']));

// Of three apps the one without an id falls away, and the number 2 becomes '2'. Of three
// categories, the server's own choice and the empty one are dropped.
test('the list brings the apps and their categories, and drops pinned apps that have gone', async () => {
  const { store, loadAppList, addStickAppId } = start({
    datas: {
      app_list: [{ app_id: 2, name: 'B' }, { app_id: '3' }, { name: 'no id' }],
      item_sort: [
        { name: '常用', apps: ['2'] },
        { name: '办公', apps: [3, '2'] },
        { name: '空', apps: [] },
      ],
    },
  });
  expect(store.stickAppIds).toEqual(['1', '2']);
  await loadAppList();
  expect([...store.appsMap.keys()]).toEqual(['2', '3']);
  expect(store.sortsArr).toEqual([{ name: '办公', apps: ['3', '2'] }]);
  expect(store.stickAppIds).toEqual(['2']);
  // Loading has shortened the list in the state only; the storage follows when addStickAppId
  // writes ['2', '3'].
  expect(local.get(PINNED)).toEqual(['1', '2']);
  addStickAppId('3');
  expect(local.get(PINNED)).toEqual(['2', '3']);
});

// Each row holds the answer, the error after a first load with no apps known, and the number of
// apps after a second load with two known.
test.each([
  [{ err_code: '7', err_msg: 'no', res: { err_code: '7' } }, 'no', 2],
  [{ err_code: undefined, err_msg: undefined, res: { err_code: '-1' } }, '未知的服务端异常', 2],
  [{}, '', 0],
])('the answer %o, which has no list, keeps the pinned apps', async (answer, reason, left) => {
  const { store, loadAppList, replaceAppsMap } = start(answer);
  await loadAppList();
  expect([store.errMsg, store.isLoading, store.stickAppIds]).toEqual([reason, false, ['1', '2']]);
  // Makes two apps known, so the second load takes the other way through read: the failed answers
  // keep both, while the successful one without a list leaves 0.
  replaceAppsMap([{ app_id: '1' }, { app_id: '2' }]);
  await loadAppList();
  expect([store.errMsg, store.appsMap.size]).toEqual(['', left]);
  overdue.clear();
});
