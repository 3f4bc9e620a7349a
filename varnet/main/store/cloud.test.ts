// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../shared/page/page.fake';
import { requestTip } from '../../shared/widgets/request-tip';
import { ShellCloudAction, ShellCloudState } from './cloud';

/**
 * vi.mock is moved above the imports, so the functions it hands out have to be hoisted too.
 */
const api = vi.hoisted(() => ({
  GoSearchCorpUser: vi.fn(),
  GoAddContacts: vi.fn(),
  GoRemoveContacts: vi.fn(),
  GoIsExUser: vi.fn(),
}));
vi.mock('../io', () => ({ io: { cloudContacts: api } }));

let cloud: ShellCloudAction;
const show = vi.spyOn(requestTip, 'show');
beforeEach(() => {
  // A new state each time, so no search of one test is seen by the next.
  cloud = new ShellCloudAction({ cloud: new ShellCloudState() });
  show.mockClear();
});
afterEach(clearPage);

const people = (count: number) => Array.from({ length: count }, (_, uid) => ({ uid }));
const search = (count: number, page?: number) => {
  // Answers one request only; a search that asked twice would not get these hits again.
  api.GoSearchCorpUser.mockResolvedValueOnce({ err_code: '0', datas: { hits: people(count) } });
  return cloud.searchPeopleList({ cid: '1', value: 'li', page });
};

test('pages follow each other until a short one, and a new search begins again', async () => {
  const seen = () => {
    const { list, noMore, page } = cloud.state.searchDetail;
    return [list.length, noMore, page];
  };
  await search(20);
  expect(seen()).toEqual([20, false, 0]);
  // Page 2 starts at hit 2 × 20 = 40. Five hits are fewer than a page holds, so the list ends, at
  // 20 + 5 = 25.
  await search(5, 2);
  expect(api.GoSearchCorpUser).toHaveBeenLastCalledWith(
    expect.objectContaining({ from: 40, size: 20, target_cid: '1', keyword: 'li' }),
  );
  expect(seen()).toEqual([25, true, 2]);
  // Without a page it is 0, which replaces the list and takes noMore back.
  await search(20);
  expect(seen()).toEqual([20, false, 0]);

  // A refused search leaves list, noMore and page as they were.
  api.GoSearchCorpUser.mockResolvedValueOnce({ err_code: '5', err_msg: 'busy' });
  await cloud.searchPeopleList({ cid: '1', value: 'li' });
  expect(seen()).toEqual([20, false, 0]);
  expect(show).toHaveBeenCalledWith({ errMsg: 'busy', errStatus: 'error' });
});

test('only a refused request to become a contact is told here', async () => {
  const add = (err_code: string) => {
    api.GoAddContacts.mockResolvedValueOnce({ err_code, err_msg: 'no', res: { err_code } });
    return cloud.addCloudPeople({ uid: '7', text: 'hello' });
  };
  // This is the code in WAITS: the caller gets it, but nothing is shown.
  expect(await add('10009322')).toMatchObject({ err_code: '10009322' });
  expect(show).not.toHaveBeenCalled();
  expect(await add('10009324')).toMatchObject({ err_code: '10009324' });
  expect(show).toHaveBeenCalledWith({ errMsg: 'no', errStatus: 'error' });
});

test.each([
  ['0', '-3', '0'],
  ['1', '0', '-3'],
])(
  'when answers were lost, "is a contact: %s" tells what came of them',
  async (is_ex_contactor, added, removed) => {
    fakePage({ io: { login: { isLoggedOn: true, whenLoggedOn: async () => {} } } });
    const lost = { err_code: '-3', err_msg: '', res: { err_code: '-3', err_msg: '' } };
    api.GoAddContacts.mockResolvedValueOnce(lost);
    api.GoRemoveContacts.mockResolvedValueOnce(lost);
    // The same relation answers both lookups. Told '0', the add keeps its '-3' and the removal
    // becomes '0'; told '1', it is the other way round.
    const check_ret = [{ uid: '7', is_ex_contactor }];
    // Not limited to one answer, as the add and the removal each look the relation up.
    api.GoIsExUser.mockResolvedValue({ res: { err_code: '0' }, check_ret });
    const add = await cloud.addCloudPeople({ uid: '7', text: 'hello' });
    const remove = await cloud.deleteCloudPeople({ uid: '7' });
    expect([add.res.err_code, remove.res.err_code]).toEqual([added, removed]);
    expect(api.GoIsExUser).toHaveBeenLastCalledWith({ uids: ['7'] });
  },
);
