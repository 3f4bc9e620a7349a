// @vitest-environment jsdom
import { runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { Deferred } from '../../shared/values/address';
import { contactActions } from '../store/contacts/actions';
import { ContactState } from '../store/contacts/state';

const GoSearchCorpsUser = vi.fn();
const GoSearchCorpUser = vi.fn();

let contact: ContactState;
let actions: ReturnType<typeof contactActions>;
beforeEach(() => {
  // The clock is faked before any keyword is set, since pause moves only the faked one.
  vi.useFakeTimers();
  fakePage({ io: { cloudContacts: { GoSearchCorpsUser, GoSearchCorpUser } } });
  contact = new ContactState();
  actions = contactActions({ contact });
});
afterEach(() => {
  vi.useRealTimers();
  vi.resetAllMocks();
  clearPage();
});

const people = (count: number) => Array.from({ length: count }, (_, uid) => ({ uid }));
/**
 * Five people are handed out where only three were asked for, and the total comes as text: corp(5,
 * '4') has to end up as total 4 with 3 hits.
 */
const corp = (count: number, total = '0') => ({
  cid: '5',
  cn_name: 'Harbour',
  total,
  hits: people(count),
});
/**
 * The async form also lets promises settle, so an answer already given by a mock has reached the
 * state when this returns.
 */
const pause = () => vi.advanceTimersByTimeAsync(300);

test('a search waits for a pause, and only the newest answer shows', async () => {
  // Left open until the second search has been answered, so that the older answer comes in last.
  const late = new Deferred<unknown>();
  GoSearchCorpsUser.mockReturnValueOnce(late.promise);
  actions.setKeyword('l');
  actions.setKeyword('li');
  await pause();
  // Two keystrokes within one pause make one request, and that has the later keyword.
  expect(GoSearchCorpsUser.mock.calls).toEqual([[{ keyword: 'li', size: 3 }]]);

  GoSearchCorpsUser.mockResolvedValueOnce({ err_code: '0', datas: [corp(5, '4')] });
  actions.setKeyword('lin');
  await pause();
  // Were this stale, empty answer taken in, the list checked below would be empty.
  late.resolve({ err_code: '0', datas: [] });
  await pause();
  expect(contact).toMatchObject({ loading: false, noMore: true });
  expect(contact.corpsList).toEqual([{ cid: '5', name: 'Harbour', total: 4, hits: people(3) }]);

  actions.setKeyword('link');
  // A blank keyword also calls off the search for 'link' that was still waiting, so the count of
  // requests stays at 2.
  actions.setKeyword(' ');
  await pause();
  expect(GoSearchCorpsUser).toHaveBeenCalledTimes(2);
  expect(contact).toMatchObject({ keyword: '', loading: false, corpsList: [] });
});

test('an organisation is listed page after page, until one is short; one that fails costs nothing', async () => {
  // Written straight into the state, because setKeyword would start a search over all
  // organisations first.
  runInAction(() => {
    contact.keyword = 'li';
  });
  GoSearchCorpUser.mockResolvedValueOnce({ err_code: '0', datas: corp(20) });
  actions.setCid('5');
  await pause();
  expect(contact.noMore).toBe(false);
  // Seven is less than the page size of 20, which ends the list: 20 + 7 = 27 hits, and noMore is
  // true.
  GoSearchCorpUser.mockResolvedValueOnce({ err_code: '0', datas: corp(7) });
  await actions.searchUsers();
  expect(GoSearchCorpUser).toHaveBeenLastCalledWith({
    target_cid: '5',
    keyword: 'li',
    from: 20,
    size: 20,
  });
  expect([contact.corpsList[0]?.hits.length, contact.noMore]).toEqual([27, true]);

  GoSearchCorpUser.mockResolvedValueOnce({ err_code: '31' });
  await actions.searchUsers();
  expect(contact).toMatchObject({ isFailed: true, loading: false });
  expect(contact.corpsList[0]?.hits.length).toBe(27);
});

test('who was added from the list can’t be added again', async () => {
  GoSearchCorpsUser.mockResolvedValueOnce({ err_code: '0', datas: [corp(2)] });
  actions.setKeyword('li');
  await pause();
  // The uid is given as text and still finds the hit whose uid is the number 1; the other hit
  // stays untouched.
  actions.setExternal('1', '1');
  expect(contact.corpsList[0]?.hits).toEqual([{ uid: 0 }, { uid: 1, is_external_user: '1' }]);
});
