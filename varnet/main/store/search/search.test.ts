// @vitest-environment jsdom
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { event } from '../../event/bus';
import { SearchState, searchActions } from '.';
import { entryOf } from './entries';

type Answer = Record<string, unknown>;

/** Answers as the server would, or waits for the test to do it. */
const api = vi.hoisted(() => ({
  GoSearchContacts: vi.fn(),
  GoSearchGroup: vi.fn(),
  GoSearchMsgAggs: vi.fn(),
  GoSearchSingleMsg: vi.fn(),
  GoSearchApp: vi.fn(),
  GoSearchAppMsg: vi.fn(),
}));
vi.mock('../../io', () => ({ io: { search: api } }));
const openMiniApp = vi.hoisted(() => vi.fn());
vi.mock('../../desktop', () => ({
  inDesktop: (ask: (host: object) => unknown) => ask({ openMiniApp }),
}));

const SELF = '9';
const found = (datas: unknown): Answer => ({ err_code: '0', datas });
const people = (...uids: string[]): Answer =>
  found({ hits: uids.map((uid) => ({ uid, name: `n${uid}` })), total: uids.length });
const many = (from: number) => Array.from({ length: 20 }, (_, at) => String(from + at));

function open() {
  const loginInfo = observable.map({ uid: SELF });
  const search = new SearchState();
  const action = searchActions({ search, loginInfo: { loginInfo } as never });
  const type = (keyword: string) => {
    action.setStatus({ value: keyword, keyword });
    return action.triggerSearch();
  };
  const logIn = (uid?: string) => {
    runInAction(() => loginInfo.replace(uid ? { uid } : {}));
  };
  return { search, action, type, logIn };
}

beforeEach(() => {
  localStorage.clear();
  for (const call of Object.values(api)) call.mockReset().mockResolvedValue(found({ hits: [] }));
  api.GoSearchAppMsg.mockResolvedValue(found([]));
});
afterEach(() => {
  event.handles = {};
  vi.useRealTimers();
});

test('an old answer never replaces a newer one, nor starts what would have followed it', async () => {
  const { search, type } = open();
  const answers: ((answer: Answer) => void)[] = [];
  api.GoSearchContacts.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const first = type('ab');
  const second = type('abc');
  const third = type('ab');
  answers[2]?.(people('3'));
  await third;
  answers[0]?.(people('1'));
  answers[1]?.(people('2'));
  await Promise.all([first, second]);
  expect(search.searchUser.list.map(({ uid }) => uid)).toEqual(['3']);
  expect(search.searchUser.inSelectIndex).toBe(0);
  expect(api.GoSearchGroup).toHaveBeenCalledTimes(1);
});

test('pages follow each other until a short one, and nobody comes twice', async () => {
  const { search, action, type } = open();
  api.GoSearchContacts.mockResolvedValueOnce(people(...many(1)));
  action.setCurrent(search.tabKeys.user);
  await type('a');
  expect(search.searchUser).toMatchObject({ noMore: false, page: 0, total: 20 });
  api.GoSearchContacts.mockResolvedValueOnce(people('20', '21'));
  await action.triggerSearch({ page: 1 });
  expect(api.GoSearchContacts).toHaveBeenLastCalledWith(
    expect.objectContaining({ keyword: 'a', from: 20, size: 20 }),
  );
  expect(search.searchUser).toMatchObject({ noMore: true, page: 1, total: 20 });
  expect(search.searchUser.list).toHaveLength(21);
});

test('a search without an answer isn’t one that found nothing', async () => {
  const { search, type } = open();
  await type('a');
  expect(search).toMatchObject({ done: true, failed: false, loading: false });
  for (const call of Object.values(api)) call.mockResolvedValue({ err_code: '-3' });
  await type('b');
  expect(search).toMatchObject({ failed: true, loading: false });
});

test('the articles of one account go on behind those that were shown, and the others stay', async () => {
  const { search, action, type } = open();
  const articles = (app_id: string, ids: string[]) => ({
    app_id,
    app_name: app_id,
    logo_url: 'logo',
    hits: ids.map((msgid) => ({ msgid })),
  });
  api.GoSearchAppMsg.mockResolvedValueOnce(
    found([articles('A', ['1', '2']), articles('B', ['3'])]),
  );
  action.setCurrent(search.tabKeys.appmsg);
  await type('a');
  api.GoSearchAppMsg.mockResolvedValueOnce(found([articles('A', many(1))]));
  await action.getSearchAppMsg({ app_id: 'A' });
  const [first, second] = search.searchAppMsg.list;
  expect(search.currAppId).toBe('A');
  expect(first).toMatchObject({ noMore: false, page: 0, name: 'A' });
  expect(first?.list).toHaveLength(20);
  expect(second?.list).toHaveLength(1);
});

test('keywords that led somewhere are kept, newest first, in their last spelling', () => {
  const { search, action } = open();
  for (let word = 1; word <= 15; word += 1) action.addHistoryKeyWord(`w${word}`);
  action.addHistoryKeyWord('W3');
  action.addHistoryKeyWord('new');
  expect(search.historyKeywords.slice(0, 3)).toEqual(['new', 'W3', 'w15']);
  expect(search.historyKeywords).toHaveLength(15);
  expect(open().search.historyKeywords).toEqual(search.historyKeywords);
});

test('each user of the client finds his own words, and nothing that another has found', async () => {
  api.GoSearchContacts.mockResolvedValue(people('1'));
  const { search, action, type, logIn } = open();
  action.clearHistoryKeyWord();
  action.addHistoryKeyWord('salary');
  await type('li');
  logIn();
  logIn('8');
  expect(search).toMatchObject({ historyKeywords: [], keyword: '' });
  expect(search.searchUser.list).toEqual([]);
  action.addHistoryKeyWord('lunch');
  logIn(SELF);
  expect(search.historyKeywords).toEqual(['salary']);
  logIn('8');
  expect(search.historyKeywords).toEqual(['lunch']);
});

const message = { svr_msg_id: '50', name: 'Li', content: 'x' };
test.each<[string, object, object]>([
  ['a person', { uid: '7', name: 'Li' }, { type: '1', sessionId: '7', serverId: '' }],
  ['a group', { gid: '8', name: 'G' }, { type: '2', sessionId: '8', serverId: '' }],
  [
    'a message to the user',
    { ...message, from_uid: '7', to_uid: SELF },
    { type: '1', sessionId: '7', serverId: '50' },
  ],
  [
    'a message of the user',
    { ...message, from_uid: SELF, to_uid: '7' },
    { type: '1', sessionId: '7', serverId: '50' },
  ],
  [
    'a message in a group',
    { ...message, from_uid: '7', to_gid: '8' },
    { type: '2', sessionId: '8', serverId: '50' },
  ],
  [
    'an article',
    {
      app_id: '6',
      msgid: '70',
      msgbody: '{"dt":[{"attachment":{"url":"https://a/1","urltarget":"3"}}]}',
    },
    { type: '3', sessionId: '6', serverId: '70', openAppMsgUrl: 'https://a/1', urltarget: '3' },
  ],
])('%s opens where it belongs', (_, hit, expected) => {
  const told = vi.fn();
  event.on('createSessionIm', told);
  open().action.openSession(entryOf(hit));
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ ...expected, _by: 'search' }));
});

test('what was found is opened, remembered, and ends the search', async () => {
  vi.useFakeTimers();
  const { search, action, type } = open();
  const closed = vi.fn();
  event.on('searchViewMain', closed);
  api.GoSearchContacts.mockResolvedValueOnce(people('7'));
  await type('li');
  openMiniApp.mockResolvedValue({ errCode: 0 });
  action.openSession(entryOf({ app_id: '5', name: 'Mini', extend_type: 4 }));
  expect(openMiniApp).toHaveBeenCalledWith({ appId: '5', name: 'Mini' });
  vi.advanceTimersByTime(300);
  expect(closed).toHaveBeenCalledWith(false);
  expect(search).toMatchObject({ keyword: '', value: '', historyKeywords: ['li'] });
  expect(search.searchUser.list).toEqual([]);
});
