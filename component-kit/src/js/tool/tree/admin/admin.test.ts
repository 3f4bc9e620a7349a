/*
 * Checks the audit source and the management functions against one test server, started and logged
 * in to once for the whole file. The first test compares both consoles over the server's own data;
 * later ones mostly queue single answers by path, so that odd counts, failures and groupings can
 * be pinned down. The server's record of requests is shared by the tests, so they compare its
 * length before and after, or read its last entry.
 */
import type { PickerItem } from 'component-kit';
import Tamsel from 'tamsel';
import audit from 'tamsel/audit';
import manage from 'tamsel/manage';
import search from 'tamsel/search';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { SAMPLE } from '../../../../../../server/index';
import { startTestServer, type TestServer } from '../../../../../../server/testing';
import { AuditPlatform } from './audit-platform';
import * as management from './pc-management';

let server: TestServer;

beforeAll(async () => {
  server = await startTestServer();
  const sites: Record<string, unknown> = { __audit: audit, __manage: manage, __search: search };
  vi.stubGlobal('System', { config() {}, import: async (name: string) => sites[name] });
  const { token } = await server.login(SAMPLE.account);
  Tamsel.setUrl(server.address);
  Tamsel.setData({ access_token: token });
});
afterAll(() => server.close());

const source = AuditPlatform({ cids: [{ cid: '7', cn_name: '明远科技', user_num: '12' }] });

/**
 * Takes false as well as a missing list, since `onExpand` gives false when it loads nothing. An
 * item `a` with an icon becomes `a/`, so comparing names also compares which items have icons.
 */
const names = (items: readonly PickerItem[] | false = []) =>
  (items || []).map(({ name, icon }) => `${name}${icon ? '/' : ''}`);

const ok = (fields: object) => ({ err_code: '0', ...fields });

test('both consoles show the organisation of the server, and open its departments', async () => {
  const [root] = await source.initData([{ key: '7', selectDept: false }]);
  expect(root).toMatchObject({ key: '0', name: '明远科技', small: '(12)', childrenNumber: 12 });
  const backstage = await management.initData([{ key: '-1' }]);
  expect(backstage).toMatchObject({ key: '0', icon: 'company', type: 'dept-user', expand: true });
  // Sorted on both sides, so the consoles must agree on the children but not on their order.
  expect(names(root?.children).sort()).toEqual(names(backstage.children).sort());

  // The throw narrows the type for the lines below, and tells lacking sample data from a failed
  // expectation.
  const dept = root?.children?.find(({ isChildren }) => isChildren);
  if (!dept) throw new Error('The organisation has no departments');
  expect(dept).toMatchObject({ isCheckedShow: false, children: true });
  const people = await source.onExpand(dept);
  expect(names(people)).not.toEqual([]);
  expect(names(await management.onExpand({ key: dept.key, type: 'dept-user' })).sort()).toEqual(
    names(people).sort(),
  );
  await expect(source.initData()).rejects.toThrow();
});

test('an audited department counts its people, without the disabled accounts in the list', async () => {
  // Department 1 has no people but two departments, so it opens; 2 has neither, so it doesn't. The
  // count of 3 is empty, not zero: it still opens, and shows no number.
  const datas = [
    { did: '1', name: 'a', user_num: '0', dept_num: '2' },
    { did: '2', name: 'b', user_num: '0', dept_num: '0' },
    { did: '3', name: 'c', user_num: '', dept_num: '0' },
  ];
  server.answerOnce('audit/struct/dept', ok({ datas }));
  server.answerOnce('audit/struct/user', {
    ...ok({
      datas: [
        { uid: '8', name: 'x', status: '0' },
        { uid: '9', name: 'y', status: '1' },
      ],
    }),
  });
  // The departments come first, then the people: of the two accounts only 9 is left, as 8 has
  // status 0.
  const items = await source.onExpand({ key: '5', type: 'dept-user' });
  expect(items).toMatchObject([
    { key: '1', children: true, small: '(0)', childrenNumber: 0 },
    { key: '2', children: false },
    { key: '3', children: true, small: '' },
    { key: '9', itemType: 'user' },
  ]);
  // The entries are sent along with the error code to show that the code alone empties the list.
  server.answerOnce('audit/struct/user', { err_code: '1', datas });
  expect(await source.getUserList({ key: '5' })).toEqual([]);
});

test.each([
  [{ key: '-1', type: 'user' }, {}],
  [{ key: '5', type: 'user' }, { loading: true }],
  [{ key: '5', type: 'user' }, { checked: true }],
  [{ key: '5', type: 'group' }, {}],
])('nothing is loaded for %j %j', async (item, state) => {
  // Earlier tests have left requests in the record, so only its growth counts.
  const before = server.requests.length;
  expect(await source.onExpand(item, undefined, state)).toBe(false);
  expect(await management.onExpand({ key: '5', type: 'user-dept' })).toBe(false);
  expect(server.requests).toHaveLength(before);
});

test('who is found stands below each of his organisations', async () => {
  const hits = [
    { uid: '1', name: 'x', corp_name: 'B', cid: '2' },
    { uid: '2', name: 'y', corp_name: 'A', cid: '1' },
    { uid: '3', name: 'z', corp_name: 'B', cid: '2' },
  ];
  server.answerOnce('audit/struct/search', ok({ datas: { hits } }));
  const show = vi.fn();
  await source.getSearch(['10', '11'])({ key: 'x', size: 5 }, show);
  // Groups come in the order in which their organisations first appear: B from the first hit, then
  // A, while the third hit joins B.
  const [{ val, hits: groups }] = show.mock.calls[0] ?? [];
  expect([
    val,
    ...groups.map(({ title, children }: { title: string; children: PickerItem[] }) => [
      title,
      ...names(children),
    ]),
  ]).toEqual(['x', ['B', 'x', 'z'], ['A', 'y']]);
  // The size goes in as the number 5 and reaches the server as text.
  expect(server.received('audit/struct/search').at(-1)?.data).toMatchObject({
    did: ['10', '11'],
    keyword: 'x',
    size: '5',
  });

  // The part before the first hyphen names the group, so `B-1-2` falls under B. A-1 and A-2 share
  // group A, which therefore holds the same person twice, once for each department.
  const depts = ['A-1', 'B-1-2', 'A-2'].map((name) => ({ name }));
  server.answerOnce('search/user', ok({ hits: [{ uid: '1', name: 'x', depts }] }));
  const person = { key: '1', name: 'x' };
  expect(await management.getSearch('x')).toMatchObject([
    { title: 'A', children: [person, person] },
    { title: 'B', children: [person] },
  ]);
  expect(await management.getSearch('emma', show)).toEqual([]);
  expect(await management.getSearch('')).toBeUndefined();
  // One call came from the audit search and one from the search for `emma`, which reports even an
  // empty result.
  expect(show).toHaveBeenCalledTimes(2);
});

test('a department that is loaded again keeps what was loaded below it', async () => {
  const { children = [] } = await management.initData();
  const [dept] = children;
  const below = [{ key: '1' }];
  // The old children are matched by key: the reloaded department takes over the list `below` from
  // the entry with its own key.
  const again = await management.getDeptList({
    key: '0',
    children: [{ key: dept?.key ?? '', children: below }],
  });
  expect(again[0]).toMatchObject({ key: dept?.key, children: below });
});
