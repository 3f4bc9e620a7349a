// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { freshAnswers } from '../../shared/answers/fresh-answers';
import { clearPage, type FakePage, fakePage } from '../../shared/page/page.fake';
import type { GroupRole, NewGroup } from '../../shared/records/group-news';
import type { Rec } from '../../shared/values/read';

/**
 * A successful answer. `more` is spread last, so its fields stand beside `err_code` at the top
 * level.
 */
const answered = (more: Rec = {}) => ({
  err_code: '0',
  err_msg: '',
  res: { err_code: '0' },
  ...more,
});

/**
 * Starts each test with a store of its own. The fake page has to stand first, and the imports come
 * after the reset, so that the modules are evaluated anew instead of handing out the store of the
 * test before.
 */
async function start(page: FakePage = {}) {
  const { bus } = fakePage({ login: { uid: '1', cid: '7' }, ...page });
  globalThis.__zxContactsStore__ = undefined;
  vi.resetModules();
  const { listenToModules } = await import('../events');
  const { store } = await import('.');
  listenToModules();
  return { bus, ...store };
}

afterEach(clearPage);

/**
 * The tree shows the members less the disabled accounts: `dept('a', 12, 2)` is expected to give
 * the number 10.
 */
const dept = (dept_id: string, members = 0, disabled = 0, hide_flag = '0') => ({
  type: '1',
  hide_flag,
  order: 1,
  pid: '0',
  dept_datas: { dept_id, dept_name: dept_id, dept_mem_num: members, fdept_disabled_num: disabled },
});

test('a level that is asked for again keeps what was opened below it', async () => {
  // Of the three rows at the root, one is flagged as hidden and one has no department data, so
  // only `a` may become a child.
  const levels: Record<string, Rec[]> = {
    0: [dept('a', 12, 2), dept('hidden', 1, 0, '1'), { type: '1', hide_flag: '0' }],
    a: [dept('b')],
  };
  const contacts = {
    GoGetCorpData: async ({ ids }: { ids: string[] }) => answered({ datas: levels[String(ids)] }),
  };
  const { state, action } = await start({ io: { contacts: contacts as never } });
  // One after the other, because the last request must find what the second stored. The second
  // answer for the root says nothing of `b`, which has to survive below `a`.
  for (const id of ['0', 'a', '0']) await action.contacts.getCorpInfo({ id });
  expect(state.contacts.contactsList.get('0')).toMatchObject({ children: ['a'] });
  expect(state.contacts.contactsList.get('a')).toMatchObject({ number: 10, children: ['b'] });
});

test('what people are called since their department was asked for is newer, also while thousands are kept', async () => {
  const news = freshAnswers();
  // More than the 100 that `keepUsers` takes at once, so the last 50 wait for later frames.
  const rows = Array.from({ length: 150 }, (_, at) => ({
    type: '2',
    hide_flag: '0',
    user_datas: { uid: `${at + 1}`, name: 'old', email: 'e' },
  }));
  const askFor = async () => {
    // This name becomes known while the request is under way, after the news was marked, so the
    // name in the answer is already old.
    news.onNews('name', '1');
    return answered({ datas: rows });
  };
  const update = vi.fn();
  const { action } = await start({
    io: { contacts: { GoGetCorpData: askFor } as never },
    action: { userInfo: { update, markNews: news.mark } },
  });
  await action.contacts.getCorpInfo({ id: '0' });
  // Person 150 is still waiting for a frame here. News that comes this late must win over the
  // answer too.
  news.onNews('name', '150');
  await vi.waitFor(() => expect(update).toHaveBeenCalledTimes(150));
  const told = new Map(update.mock.calls.map(([{ key, data }]) => [key, [data.name, data.email]]));
  // An outdated field is left out of the update, not the whole person: the name is undefined, the
  // email arrives. Person 2 had no news and gets both.
  expect(['1', '2', '150'].map((uid) => told.get(uid))).toEqual([
    [undefined, 'e'],
    ['old', 'e'],
    [undefined, 'e'],
  ]);
});

/**
 * Given alone, this role puts a group under `ordinary`. The first two stories show that it doesn't
 * take a group away from the user who made it.
 */
const MEMBER = '110';

type GroupEvent =
  'contactAddGroupGroupContacts' | 'contactsetGroupTypeContacts' | 'contactUpdateGroupContacts';

/** What happens to a group, as this module hears of it, and where the group then stands. */
const STORIES: [string, [event: GroupEvent, group: NewGroup & GroupRole][], string][] = [
  [
    'made by the user, and told by the server first',
    [
      ['contactAddGroupGroupContacts', { group_id: '5', name: 'A', userType: MEMBER }],
      ['contactAddGroupGroupContacts', { group_id: '5', name: 'A' }],
    ],
    'admin 5 A',
  ],
  [
    'made by the user, and told by the server last',
    [
      ['contactAddGroupGroupContacts', { group_id: '5', name: 'A' }],
      ['contactAddGroupGroupContacts', { group_id: '5', name: 'A', userType: MEMBER }],
    ],
    'admin 5 A',
  ],
  [
    'handed to somebody else, and renamed',
    [
      ['contactAddGroupGroupContacts', { group_id: '5', name: 'A' }],
      ['contactsetGroupTypeContacts', { group_id: '5', user_type: MEMBER }],
      ['contactUpdateGroupContacts', { group_id: '5', name: 'B' }],
    ],
    'ordinary 5 B',
  ],
  ['one that nobody knows', [['contactUpdateGroupContacts', { group_id: '5', name: 'B' }]], ''],
];

test.each(STORIES)('a group is listed once: %s', async (_story, events, listed) => {
  const { state, bus } = await start();
  for (const [event, group] of events) bus.emit(event, group);
  const { groupList } = state.contacts;
  // Gathers the groups of both classes, so one that is listed twice would yield two places and
  // fail the comparison. With no group at all the joined text is empty, as the last story expects.
  const places = ['admin', 'ordinary'].flatMap((id) => {
    const node = groupList.get(id);
    if (node?.type !== '1') return [];
    // The number is stored apart from the children and must keep step with them.
    expect(node.number).toBe(node.children.length);
    return node.children.map((child) => `${id} ${child} ${groupList.get(child)?.data.name}`);
  });
  expect(places.join()).toBe(listed);
});

test('a list of contacts that some news has overtaken is asked for again', async () => {
  // Each request takes the next answer. The first was put together before contact 4 came; the
  // second has him, with his id in `exuid` and the user's own in `uid`.
  const answers = [[{ uid: '3' }], [{ uid: '3' }, { exuid: '4', uid: '1' }]];
  const { state, action, bus } = await start({
    io: {
      cloudContacts: {
        GoGetUserList: async () => answered({ datas: answers.shift() }),
      } as never,
    },
  });
  const loading = action.cloud.getCloudList();
  // Sent before the loading is awaited, so the news arrives while the first request is still
  // running.
  bus.emit('addExternalUserContacts', { uid: '4', name: 'New' });
  await loading;
  expect(state.cloud.cloudList.map(({ uid }) => uid)).toEqual(['3', '4']);
  const other = state.contacts.collapseList.find(({ id }) => id === 'other');
  expect(other).toMatchObject({ number: 2, mark: 1 });
});

test('groups that change whenever their list is asked for are taken as the news tells them', async () => {
  const entry = (group_id: string) => ({ group_id, group_name: 'old', mem_type: MEMBER });
  // Every request sets off news of its own, so no answer can ever be newer than the news. `bus` is
  // assigned only below, which works because the list is first asked for after `start` has
  // returned.
  const GoGetList = vi.fn(async () => {
    bus.emit('contactDeleteGroupContacts', { id: '5' });
    bus.emit('contactAddGroupGroupContacts', { group_id: '6', name: 'new', userType: MEMBER });
    return answered({ groups: ['5', '6', '7'].map(entry) });
  });
  const { state, action, bus } = await start({ io: { group: { GoGetList } as never } });
  await action.contacts.getSelfGroup();
  // The asking ends after three attempts instead of going on for as long as news comes.
  expect(GoGetList).toHaveBeenCalledTimes(3);
  const { groupList } = state.contacts;
  // Group 5 stays deleted although the answer names it, 6 keeps the name from the news, and 7 is
  // known from the answer alone.
  expect(groupList.get('ordinary')).toMatchObject({ number: 2, children: ['7', '6'] });
  expect(groupList.get('6')).toMatchObject({ data: { name: 'new' } });
});

test('whom the organisation works with is seen as soon as it is told', async () => {
  const corp = (cid: string) => ({ cid, cn_name: `corp ${cid}` });
  // The first request finds two organisations, the second none.
  const clusters = [[corp('7'), corp('8')], []];
  const { state, bus } = await start({
    io: {
      contacts: {
        GoGetCollapse: async () =>
          answered({ datas: { cluster_name: 'Partners', corp_list: clusters.shift() } }),
        GoGetCorpInfo: async () => answered({ corps: [{ data: { cn_name: 'Renamed' } }] }),
      } as never,
    },
  });
  const entry = (name: string) => state.contacts.collapseList.find(({ id }) => id === name);
  // Making the list of contacts visible is enough to have the cluster loaded; the test calls no
  // action itself.
  bus.emit('cloudEntryVisibleContacts', { id: 'other', data: { visible: true } });
  await vi.waitFor(() =>
    expect(entry('collapse')).toMatchObject({ title: 'Partners', visible: true }),
  );
  expect([...state.contacts.colconList.keys()]).toEqual(['7', '8']);
  // This event has the cluster asked for again. The list is empty now, so its entry must be
  // hidden.
  bus.emit('updateMarkContacts');
  await vi.waitFor(() => expect(entry('collapse')).toMatchObject({ visible: false }));
  await vi.waitFor(() => expect(entry('company')).toMatchObject({ title: 'Renamed' }));
});

test('a contact who goes takes only his own card along', async () => {
  const { state, action, bus } = await start();
  for (const uid of ['3', '4']) bus.emit('addExternalUserContacts', { uid, name: uid });
  // The card of contact 3 is open while both contacts are deleted in turn: removing 4 must leave
  // it alone, removing 3 must close it, which shows as a null `type`.
  action.contacts.setDetail({ type: '2', id: 'user', _id: '3' });
  bus.emit('deleteExternalUserContacts', { uid: '4' });
  expect(state.contacts.contactsDetail).toMatchObject({ type: '2', _id: '3' });
  bus.emit('deleteExternalUserContacts', { uid: '3' });
  expect(state.contacts.contactsDetail.type).toBeNull();
});
