// @vitest-environment jsdom
import { merge } from 'lodash-es';
import { expect, test, vi } from 'vitest';
import { Main } from './index';
import type { Io } from './io';

/**
 * An answer that the data source accepts: the code is the text '0', and the data lie beside `res`.
 */
const done = (more: object = {}) => ({ res: { err_code: '0' }, ...more });
const failed = { res: { err_code: '-5' } };

/**
 * A person as the searches answer it; `more` adds fields or replaces these.
 */
const user = (uid: string, more = {}) => ({ uid, name: `name ${uid}`, corp_list: [], ...more });
/**
 * Lists of a department wrap each person in `user_datas`.
 */
const userRow = (uid: string) => ({ user_datas: user(uid) });
const deptRow = (dept_id: string, dept_mem_num?: string) => ({
  sync_data: { dept_data: { dept_id, dept_name: `dept ${dept_id}` } },
  dept_datas: { dept_mem_num },
});

/** The part of the client that a test needs; whatever else is asked answers nothing. */
function start(io: object, isNeedExactSearch = false) {
  // One call serves both lists: `type` 1 asks for departments, any other value gets people.
  const rows = ({ type }: { type: number }) =>
    done({ datas: type === 1 ? [deptRow('d', '7')] : [userRow('u')] });
  // A deep merge: a test's own `GoGetCorpData` replaces this one, while other clients are added
  // beside it.
  const whole = merge({ contacts: { GoGetCorpData: vi.fn(async (query) => rows(query)) } }, io);
  // Only what is given is ever called.
  return Main({ io: whole as unknown as Io, isNeedExactSearch });
}

const keys = (items: { key: string }[] | undefined) => items?.map(({ key }) => key);

test('a department opens with its people and departments in the order that was asked for', async () => {
  const { onExpand, getDeptAndUserList } = start({});
  const show = vi.fn();
  const node = { checked: false, loading: true };
  // The type gives the order: 'user-dept' puts people first, although departments and people come
  // from separate requests.
  await onExpand({ key: 'a', type: 'user-dept', selectDept: false }, show, node);
  // The items are the first argument of the only call looked at, the first.
  const [[items]] = show.mock.calls as [[{ key: string }[]]];
  expect(items).toMatchObject([
    { key: 'u', itemType: 'user', isOutter: false },
    { key: 'd', isCheckedShow: false, small: '(7)', childrenNumber: 7, type: 'user-dept' },
  ]);
  // The same two answers, the other way round.
  expect(keys(await getDeptAndUserList({ key: 'a', type: 'dept-user' }))).toEqual(['d', 'u']);
});

test('half a department isn’t shown as the whole', async () => {
  // Departments arrive, but the request for people fails.
  const getRows = async ({ type }: { type: number }) =>
    type === 1 ? done({ datas: [deptRow('d')] }) : failed;
  const { onExpand } = start({ contacts: { GoGetCorpData: getRows } });
  const show = vi.fn();
  const node = { checked: false, loading: true };
  // The answer false tells the tree that opening failed, and `show` must not get the departments
  // alone.
  expect(await onExpand({ key: 'a', type: 'user-dept' }, show, node)).toBe(false);
  expect(show).not.toHaveBeenCalled();
});

test('a search finds people here and, when wanted, those of other organisations', async () => {
  // The flags come as texts: '1' has to become true, and '0' false, though '0' is a truthy string.
  const findPeople = vi.fn(async () =>
    done({ datas: { hits: [user('1', { isOutter: '1', isBot: '0' })] } }),
  );
  // The single `cid` of this person is expected as the list `cids`.
  const findExact = async () => done({ datas: { hits: [user('2', { cid: '9' })] } });
  const { getSearch } = start(
    { search: { GoSearchContacts: findPeople, GoSearchExactUsers: findExact } },
    true,
  );
  const show = vi.fn();
  // An empty text must end the search before any request.
  await getSearch('', show);
  expect(findPeople).not.toHaveBeenCalled();
  // The field carries the offset: with '20' there, the next one passed to `show` is 20 + 20 =
  // '40'.
  const target = document.createElement('input');
  target.setAttribute('from', '20');
  await getSearch('li', show, { target });
  expect(show).toHaveBeenCalledWith({
    val: 'li',
    from: '40',
    hits: [
      {
        title: '联系人',
        children: [expect.objectContaining({ key: '1', isOutter: true, isRobot: false })],
      },
      { title: '其他组织', children: [expect.objectContaining({ key: '2', cids: ['9'] })] },
    ],
  });
  // Given a list of departments, `getSearch` answers a search function instead of searching. No
  // event is passed here, so the offset starts at '0' again.
  await getSearch(['d1'])('li', show);
  expect(findPeople).toHaveBeenLastCalledWith(
    expect.objectContaining({ did: ['d1'], keyword: 'li', from: '0' }),
  );
});

test('the roots come in the order of the requests, each with its first level', async () => {
  const { initData } = start({
    contacts: {
      // The count leaves out the disabled members: 9 - 2 = 7.
      GoGetDeptInfo: async () =>
        done({
          depts: [{ datas: { dept_name: 'Corp', dept_mem_num: '9', fdept_disabled_num: '2' } }],
        }),
    },
    cloudContacts: { GoGetUserList: async () => done({ datas: [user('c')] }) },
    group: {
      // The group with '109' is expected in the first folder and the one with '110' in the second,
      // so the order of this answer doesn't decide.
      GoGetList: async () =>
        done({
          groups: [
            { group_id: 'g', mem_type: '110' },
            { group_id: 'h', mem_type: '109' },
          ],
        }),
    },
  });
  // These fields must end up on the root itself, not under `props`.
  const props = { isCheckedShow: false };
  // Each root is filled by a different client, yet the result has to keep this order.
  const roots = await initData([
    { key: '-2', props },
    { key: '0', selectDept: false },
    { key: '-3' },
  ]);
  // Root '0' names no order, and gets people before departments.
  expect(roots).toMatchObject([
    { key: '-2', isCheckedShow: false, children: [{ key: 'c', itemType: 'cloudUser' }] },
    {
      key: '0',
      name: 'Corp',
      icon: 'company',
      childrenNumber: 7,
      children: [{ key: 'u' }, { key: 'd' }],
    },
    {
      key: '-3',
      children: [{ name: '我管理的群', children: [{ key: 'h' }] }, { children: [{ key: 'g' }] }],
    },
  ]);
});
