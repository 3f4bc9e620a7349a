// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { autorun, observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { SessionRecord } from '../../../shared/types';
import { emptyDisk, idsOf, startStore } from '../store.fake';
import type { SessionView } from '.';

beforeEach(emptyDisk);
afterEach(clearPage);

/**
 * A text message from Li, whose uid is 9.
 */
const said = (v: string) => ({ r: { type: '1' }, u: { uid: '9', n: 'Li' }, dt: [{ txt: { v } }] });

/** Conversations as [id, fields], the newest first. */
async function start(
  sessions: [id: string, fields?: Partial<SessionRecord>][],
  folded: string[] = [],
) {
  // Folding of apps is on, with app 32 on the white list; the ids in `folded` are the groups
  // chosen for folding.
  const page = await startStore({
    mainInfo: { locaIdxDb: false },
    company: { fold_conf: { switch: 1, white_list: ['32'] } },
    action: {
      msgTrain: { getFoldGidsMap: () => Object.fromEntries(folded.map((id) => [id, true])) },
    },
  });
  sessions.forEach(([id, fields], place) => {
    // The first gets 100, the second 99 and so on, so the order given is the order of the list
    // unless fields say otherwise.
    const time = 100 - place;
    const value = { id, type: '1', title: `t${id}`, updateTime: String(time), sortWeight: time };
    page.action.session.update({ key: id, value: { ...value, ...fields } });
  });
  return { ...page, views: page.computed.session };
}

const at = { flags: { at: 1, audio: 0, follow: 0, emoji: 0 } };
/**
 * Quiet by default, since only a quiet group can be folded.
 */
const group = (more: Partial<SessionRecord> = {}) => ({ type: '2', isCall: '1', ...more });
/**
 * Empty parts and a mark of 0 are left out, so '4 t4' is a row with neither unread messages nor a
 * summary.
 */
const shown = (rows: readonly SessionView[]) =>
  rows.map(({ id, mark, title, msgTxt }) => [id, mark, title, msgTxt].filter(Boolean).join(' '));

test('quiet conversations count only while they mean the user, folded ones never', async () => {
  const { views } = await start(
    [
      ['2', { mark: 3 }],
      ['3', { mark: 7, isCall: '1' }],
      ['4', { mark: 7, isCall: '1', ...at }],
      ['21', group({ mark: 5, ...at })],
      ['31', { type: '3', mark: 5 }],
      ['32', { type: '3', mark: 2 }],
    ],
    ['21'],
  );
  const counts: string[] = [];
  views.forEachUnreadNum(({ id, num }) => counts.push(`${id}: ${num}`));
  // Missing are 3, quiet without the at flag; 21, a folded group in spite of its flag; and 31, a
  // folded app. Conversation 4 counts 1 instead of its 7.
  expect(counts).toEqual(['2: 3', '4: 1', '32: 2']);
  // 3 + 1 + 2.
  expect(views.unMarkNumber).toBe(6);
});

test('folded groups are one row that tells of the most urgent, folded apps one where the first stood', async () => {
  const { views } = await start(
    [
      ['2', { topTime: '5', isTop: '1' }],
      ['21', group({ mark: 1, msg: said('first') })],
      ['31', { type: '3', mark: 2, msg: said('app') }],
      ['22', group({ mark: 2, msg: said('to you'), ...at })],
      ['4'],
      ['32', { type: '3' }],
      ['33', { type: '3', mark: 4 }],
      ['23', group({ mark: 0, msg: said('last') })],
    ],
    ['21', '22', '23'],
  );
  // The groups' entry sums 1 + 2 + 0 = 3 and tells of 22, which has the at flag, though 21 is
  // newer. It takes its weight from 21, but stays below the pinned 2. The apps' entry sums 2 + 4 =
  // 6 and tells of 31, the first folded one; 32 is on the white list and keeps its row.
  expect(shown(views.recentFilterFoldGroupSess)).toEqual([
    '2 t2',
    '-222 3 折叠的群聊 t22：to you',
    '-333 6 订阅号消息 Li：app',
    '4 t4',
    '32 t32',
  ]);
  // Here only the apps are folded: -333 stands where 31 was, and 33 is gone.
  expect(idsOf(views.recentAllSessions)).toBe('2 21 -333 22 4 32 23');
  expect(idsOf(views.foldGroupSess)).toBe('21 22 23');
  // 23 is folded too, but has nothing unread.
  expect(idsOf(views.foldGroupUnreadSess)).toBe('21 22');
  expect(idsOf(views.foldAppSessions)).toBe('31 33');
});

test('one new message makes one new row, and a remark is a name at once', async () => {
  const { views, action } = await start([['2'], ['3', { msg: said('old') }], ['4']]);
  const names = observable.map<string, { alias: string }>(undefined, { deep: false });
  // Has to be there before the rows are first read: the global itself is not observable, only the
  // map in it, so a map set later would go unnoticed.
  Object.assign(globalThis, { __zxMainAlias__: names });
  const seen: (readonly SessionView[])[] = [];
  // The autorun keeps the computed rows alive between reads and notes each list that it is given.
  const stop = autorun(() => seen.push(views.recentFilterFoldGroupSess));
  // The new weight of 200 lifts conversation 3 from the second place to the first.
  action.session.mergeSesInfo('3', { msg: said('new'), updateTime: '200', sortWeight: 200 });
  // The first run saw the list before the message, the second the one after it.
  const [before = [], after = []] = seen;
  expect(shown(after)).toEqual(['3 t3 new', '2 t2', '4 t4']);
  expect([after[1], after[2]]).toEqual([before[0], before[2]]);
  // Equality would also hold for a copy; only identity shows that the row was kept.
  expect(after[1]).toBe(before[0]);

  // A changed name drops all known rows, so the title is read anew although no session changed.
  runInAction(() => names.set('2', { alias: 'Mother' }));
  expect(seen.at(-1)?.[1]?.title).toBe('Mother');
  stop();
});

test('pickers offer who can be written to, up to a limit', async () => {
  // Forty people with the ids 100 to 139, all older than the four special conversations.
  const people = Array.from({ length: 40 }, (_, index): [string] => [String(100 + index)]);
  const { views } = await start([
    ['2', { isIdleUser: true }],
    ['3', { title: '' }],
    ['4', { type: '2', groupType: '100', host_cid: '7', isOneCompany: '0' }],
    ['31', { type: '3' }],
    ...people,
  ]);
  // Of the four in front, 2 is idle, 3 has no title, 4 is a group and 31 an app, so the thirty
  // begin with 100.
  expect(views.recentSingleSessions).toHaveLength(30);
  expect(views.recentSingleSessions[0]).toMatchObject({ key: '100', itemType: 'user' });
  // The group 4 and 39 of the people; 31 is a folded app and is passed over.
  expect(views.recentAny).toHaveLength(40);
  // The company is compared with that of the login, and the result '1' wins over the '0' in the
  // record.
  expect(views.recentAny[0]).toMatchObject({
    key: '4',
    itemType: 'group',
    isDeptGroup: true,
    is_one_company: '1',
  });
});

// Each case is a name, the fields of the only conversation and the summary expected. The long text
// is made of emoji to show that the cut leaves no half characters: the letter and 149 emoji make
// 150.
test.each([
  ['nothing', {}, ''],
  ['characters that a browser would read', { msg: said('a &lt; b') }, 'a < b'],
  ['a text that goes on and on', { msg: said(`a${'😀'.repeat(100_000)}`) }, `a${'😀'.repeat(149)}`],
  [
    'somebody who is no contact any more',
    { msg: said('a'), noFriends: true },
    '对方已不是您的联系人',
  ],
  [
    'a message that was destroyed',
    { msg: { r: { type: '11' }, dt: [{ tips: { content: { event: 'adminDestroyMsg' } } }] } },
    '',
  ],
])('the summary of %s', async (_, fields, expected) => {
  const { views } = await start([['2', fields]]);
  expect(views.recentAllSessions[0]?.msgTxt).toBe(expected);
});

// Sender 9 is not among the known people, so the name in his message may be anybody's. It is left
// out if it is the name, remark or conversation title of someone else, and shown if nobody bears
// it or if it is the sender's own known name.
test.each([
  ['a name that somebody else is known by', { uid: '9', n: '王小明' }, 'pay'],
  ['that of somebody whom the list alone knows', { uid: '9', n: 't2' }, 'pay'],
  ['what the user calls another', { uid: '9', n: '老板' }, 'pay'],
  ['a name that nobody bears', { uid: '9', n: '王大明' }, '王大明：pay'],
  ['the name of a namesake who is known', { uid: '6', n: '王小明' }, '王小明：pay'],
  ['his own name', { uid: '2', n: 't2' }, 't2：pay'],
])('under %s a row tells who writes only once that is known', async (_, u, expected) => {
  const { views } = await start([['2'], ['21', group({ msg: { ...said('pay'), u } })]]);
  // Two people share a name, so the name alone doesn't tell whether the sender is the one who
  // bears it; his uid decides.
  const people = { 5: { name: '王小明' }, 6: { name: '王小明' } };
  const { aliasInfo, userInfo } = globalThis.__zxMainStore__?.state.userInfo ?? {};
  for (const [uid, user] of Object.entries(people)) userInfo?.set(uid, user);
  aliasInfo?.set('5', { alias: '老板', description: '' });
  // The summary is made on reading, so it already takes in the people added above.
  expect(views.recentAllSessions.find(({ id }) => id === '21')?.msgTxt).toBe(expected);
});
