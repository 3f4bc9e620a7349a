// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import { LoginInfoState } from '../login-info/state';
import { UserInfoState } from './state';
import { workStates } from './work-states';

/**
 * The mock factory below is lifted above the imports, so what it hands out has to be hoisted as
 * well.
 */
const server = vi.hoisted(() => {
  // Setting and adding both answer '-3', so only the list from GoGetWorkState can settle whether
  // the state was taken.
  const lost = async () => ({ err_code: '-3' });
  return { GoGetWorkState: vi.fn(), GoSetWorkState: lost, GoAddWorkState: lost };
});
vi.mock('../../io', () => ({ io: { user: server } }));

beforeEach(() => {
  const login = { isLoggedOn: true, whenLoggedOn: async () => {} };
  fakePage({ login: { uid: '1' }, io: { login } });
});
afterEach(clearPage);

const HOUR = 3600;
/**
 * Expires in 3600 seconds, as text. A wanted end of 3605 lies within the 30 seconds that
 * isSameTime allows; one of 7200 doesn't.
 */
const own = { key: 'custom_1', val: 'At home', status: '1', expire_in: String(HOUR) };
/**
 * Without expire_in the ends aren't compared, so the wanted 86400 seconds still match.
 */
const none = { key: 'default', val: '', status: '1' };

// Each row holds its name, the wanted state, the one state in the list, and whether that proves
// success. Rows without a key go through addWorkState, where only the words and the end can be
// compared.
test.each<[string, Rec, Rec, boolean]>([
  ['is there', { key: 'custom_1', val: 'At home', expire_in: HOUR + 5 }, own, true],
  ['has the old words', { key: 'custom_1', val: 'In the garden', expire_in: HOUR }, own, false],
  ['has the old end', { key: 'custom_1', val: 'At home', expire_in: 2 * HOUR }, own, false],
  ['still ends', { key: 'custom_1', val: 'At home', expire_in: -1 }, own, false],
  [
    'never ends',
    { key: 'default_2', expire_in: -1 },
    { key: 'default_2', status: '1', expire_in: '-1' },
    true,
  ],
  [
    'says nothing, for which the server has no end',
    { key: 'default', expire_in: 86_400 },
    none,
    true,
  ],
  ['is new', { val: 'At home', expire_in: HOUR }, own, true],
  ['had these words before', { val: 'At home', expire_in: 86_400 }, own, false],
])(
  'when the answer to a state was lost, the list tells: it %s',
  async (_, wanted, stored, isDone) => {
    server.GoGetWorkState.mockResolvedValue({ err_code: '0', datas: { ws: [stored] } });
    const { setWorkState, addWorkState } = workStates(new UserInfoState(), new LoginInfoState());
    const answer = await (wanted.key ? setWorkState : addWorkState)(wanted);
    expect(answer.err_code).toBe(isDone ? '0' : '-3');
  },
);
