// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pageDatabase } from '../../../shared/page-db';
import { io } from '../../io';
import { store } from '..';

/**
 * One store serves all tests here, so what a test leaves behind has to be cleared before the next.
 */
const { userInfo, loginInfo } = store.action;
const { userInfo: users, workInfo } = store.state.userInfo;

const person = (uid: string, more = {}) => ({ uid, name: `name ${uid}`, cid: '3', ...more });

/** Answers with everybody who is asked for. */
const lookUp = vi.fn(async ({ uids }: { uids: string[]; sceneName?: string }) => ({
  res: { err_code: '0' },
  users: uids.map((uid) => person(uid)),
}));

beforeEach(() => {
  // Just these three are faked, so promises and other ways of scheduling go on by themselves while
  // the tests move the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  lookUp.mockClear();
  // Some tests put their own function in this place, so the common one is set again each time.
  Object.assign(io.user, { GoGetUserInfo: lookUp });
  loginInfo.update({ uid: '1' });
  // destroy runs init, which empties the people, remarks and work states and forgets shared
  // lookups.
  userInfo.destroy();
});

afterEach(() => vi.useRealTimers());

test('calls that come close together are one request, and each gets whom it asked for', async () => {
  // All three calls fall within the 300 ms of the batch. Its set keeps "a" once, which makes the
  // request a, b, c.
  const answers = [['a'], ['b', 'a'], ['c']].map((uids) => userInfo.getUserInfo(uids));
  await vi.advanceTimersByTimeAsync(300);
  const found = (await Promise.all(answers)).map((answer) => answer.users.map(({ uid }) => uid));
  // The second caller asked for b before a but gets a first: getUserInfo filters the server's list
  // and keeps its order.
  expect(found).toEqual([['a'], ['a', 'b'], ['c']]);
  expect(lookUp.mock.calls).toMatchObject([[{ uids: ['a', 'b', 'c'] }]]);
});

test('scenes are asked apart, and what they answer is kept for nobody else', async () => {
  // A lookup with a scene returns before anything is stored, so "a" must be missing from the store
  // at the end. The key of a batch contains the scene, hence two requests for calls made at the
  // same moment.
  const scene = userInfo.getUserInfo(['a'], 'contacts_ferrow');
  const plain = userInfo.getUserInfo(['b']);
  await vi.advanceTimersByTimeAsync(300);
  await Promise.all([scene, plain]);
  expect(lookUp.mock.calls.map(([{ uids, sceneName }]) => [uids, sceneName])).toEqual([
    [['a'], 'contacts_ferrow'],
    [['b'], undefined],
  ]);
  expect([...users.keys()]).toEqual(['b']);
});

test('a person who is asked for again within a minute is looked up once, found or not', async () => {
  // A successful answer without users gives undefined, and the shared promise holds on to that as
  // it would to a person.
  lookUp.mockResolvedValue({ res: { err_code: '0' }, users: [] });
  const ask = async () => {
    const answer = userInfo.getUserData('gone', 'card');
    await vi.advanceTimersByTimeAsync(300);
    return answer;
  };
  expect([await ask(), await ask()]).toEqual([undefined, undefined]);
  expect(lookUp).toHaveBeenCalledTimes(1);
  // The minute runs from the first answer, at 300 ms. The second ask has moved the clock to 600
  // ms, so this step ends at 60,600 ms, past the 60,300 ms at which the entry goes.
  await vi.advanceTimersByTimeAsync(60_000);
  await ask();
  expect(lookUp).toHaveBeenCalledTimes(2);
  // mockClear in beforeEach forgets calls but not answers, so the empty answer has to be removed
  // here.
  lookUp.mockReset();
});

test('a newer record empties the phone, but never the name or the departments', () => {
  const data = { name: '李四', department: [{ dept: 'A' }], phone: '138' };
  userInfo.update({ uid: 'a', data: data as never });
  // Name and department are among the fields kept when the new value is empty. The phone isn't, so
  // an empty one replaces "138".
  userInfo.update({ uid: 'a', data: { name: '', department: [], phone: '' } });
  expect(users.get('a')).toMatchObject({ ...data, phone: '' });
});

test('work states are asked again after two minutes, and stay when nobody answers', async () => {
  const query = vi.fn(async ({ uids }: { uids: string[] }) => ({
    err_code: '0',
    datas: { list: uids.map((uid) => ({ uid, ws: '开会中', dept_name: '研发部' })) },
  }));
  Object.assign(io.user, { GoQueryUserFields: query });
  const ask = async () => {
    const answer = userInfo.batchQueryUserFields(['a']);
    await vi.advanceTimersByTimeAsync(800);
    return answer;
  };
  expect(await ask()).toMatchObject({ a: { ws: '开会中', dn: '研发部' } });
  // The clock stands at 800 ms after the first ask, so the second starts at 118,800 ms, still
  // within two minutes. It ends at 119,600 ms, and 2,000 ms more bring the third to 121,600 ms,
  // which needs a new request.
  await vi.advanceTimersByTimeAsync(118_000);
  await ask();
  expect(query).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(2000);
  await ask();
  expect(query).toHaveBeenCalledTimes(2);
  expect(workInfo.get('a')?.ws).toBe('开会中');

  // The stored state is too old by the next ask, so a request goes out and fails. What was known
  // must survive it.
  query.mockResolvedValueOnce({ err_code: '-3', datas: { list: [] } });
  await vi.advanceTimersByTimeAsync(120_000);
  await ask();
  expect(workInfo.get('a')).toMatchObject({ ws: '开会中', dn: '研发部' });
});

test('remarks that were changed since somebody asked or saved stay, as does what he left alone', async () => {
  const { aliasInfo } = store.state.userInfo;
  const remark = (alias: string, description = '') => ({ alias, description });
  const set = vi.fn(async (_: object) => ({ err_code: '0' }));
  const meanwhile = async () => userInfo.updateAlias('a', remark('new'));
  // The remark on "a" changes while the list is on its way, and the list doesn't mention "a".
  // Without the mark taken before the request, "a" would be emptied like a remark removed
  // elsewhere.
  const list = async () => {
    await meanwhile();
    return { err_code: '0', datas: [{ ptg: 'b', alias: 'B', description: 'tall' }] };
  };
  Object.assign(io.user, { GoGetAlias: list, GoSetAlias: set });
  // Stored before the request and missing from its answer, so it ends up empty.
  userInfo.updateAlias('c', remark('taken back elsewhere'));
  await userInfo.getAlias();
  const all = { a: remark('new'), b: remark('B', 'tall'), c: remark('') };
  expect(Object.fromEntries(aliasInfo)).toEqual(all);

  await userInfo.setAlias({ ptg: 'b', type: 1, alias: 'Bo' });
  // The wish named the alias alone; "tall" was filled in from the stored remark.
  expect(set).toHaveBeenCalledWith({ ptg: 'b', type: 1, ...remark('Bo', 'tall') });
  // Here the change comes during the save itself: the server accepts "old", but "new" was written
  // after the save began and stays.
  set.mockImplementationOnce(async () => {
    await meanwhile();
    return { err_code: '0' };
  });
  await userInfo.setAlias({ ptg: 'a', type: 1, alias: 'old' });
  expect(Object.fromEntries(aliasInfo)).toEqual({ ...all, b: remark('Bo', 'tall') });
});

test('the last of two remark names is stored, and one whose answer is lost is looked up', async () => {
  const { aliasInfo } = store.state.userInfo;
  const stored: Record<string, string> = {};
  const set = vi.fn(async ({ ptg, alias }: { ptg: string; alias: string }) => {
    // The first save is the slowest. Were the three sent side by side, "Wrong" would reach the
    // server's store last and win.
    await new Promise((resolve) => setTimeout(resolve, alias === 'Wrong' ? 500 : 0));
    // Stored before the answer is chosen, so "Lost" is saved although its answer carries an error
    // code.
    stored[ptg] = alias;
    return { err_code: alias === 'Lost' ? '-3' : '0' };
  });
  const list = async () => ({
    err_code: '0',
    datas: Object.entries(stored).map(([ptg, alias]) => ({ ptg, alias })),
  });
  Object.assign(io.user, { GoGetAlias: list, GoSetAlias: set });
  vi.spyOn(io.login, 'isLoggedOn', 'get').mockReturnValue(true);
  vi.spyOn(io.login, 'whenLoggedOn').mockResolvedValue();
  const names = ['Wrong', 'Right', 'Lost'];
  const answers = Promise.all(
    names.map((alias) => userInfo.setAlias({ ptg: 'd', type: 1, alias })),
  );
  await vi.advanceTimersByTimeAsync(1000);
  // The third is "0" as well: after the lost answer the list is read, and the remark found there
  // equals what was sent.
  expect((await answers).map(({ err_code }) => err_code)).toEqual(['0', '0', '0']);
  expect(set.mock.calls.map(([{ alias }]) => alias)).toEqual(names);
  expect([stored.d, aliasInfo.get('d')?.alias]).toEqual(['Lost', 'Lost']);
  vi.restoreAllMocks();
});

test('what a person is called and does since he was looked up is newer than the answer', async () => {
  const found = vi.fn(async ({ uids }: { uids: string[] }) => {
    // Learnt while the request is under way, so the name is marked as news and "name a" from the
    // answer is dropped. Nobody has touched the phone, so it is taken from the answer.
    userInfo.learn('a', { name: 'new' });
    return { res: { err_code: '0' }, users: uids.map((uid) => person(uid, { mobile: '138' })) };
  });
  const own = vi.fn(async () => {
    // The same for work states: the answer's empty text must not replace the newer one, while its
    // department is still taken.
    userInfo._wsUpdate({ datas: { val: '开会中' } });
    return { err_code: '0', datas: { list: [{ uid: '1', ws: '', dept_name: '研发部' }] } };
  });
  Object.assign(io.user, { GoGetUserInfo: found, GoQueryUserFields: own });
  const asked = Promise.all([userInfo.getUserInfo(['a']), userInfo.queryUserFields(['1'])]);
  // Long enough for both lookups, of which the one for people waits 300 ms.
  await vi.advanceTimersByTimeAsync(800);
  await asked;
  expect(users.get('a')).toMatchObject({ name: 'new', phone: '138' });
  expect(workInfo.get('1')).toMatchObject({ ws: '开会中', dn: '研发部' });
});

test('names and pictures alone change nothing else, and are no whole record', async () => {
  const answer = (name: string) => ({
    err_code: '0',
    // If no organisations are asked for, the library marks the person as one of ours.
    users: [{ uid: 'a', name, avatar: 'new', is_one_company: '1', hide_flag: '0', dept_list: '' }],
  });
  // Somebody from another organisation, with fields that contradict the answer above. If names
  // stored more than name and picture, oneCompany would turn into "1".
  const outsider = { name: '李四', cid: '9', oneCompany: '0', isIdleUser: false, phone: '138' };
  const old = { avatar: 'old', avatarId: 'old', avatarUrl: 'old.png' };
  const mergeSesInfo = vi.fn();
  vi.stubGlobal('__zxImStore__', {
    state: { session: { sessionInfo: new Map([['a', { title: '李四', host_cid: '9' }]]) } },
    action: { session: { mergeSesInfo } },
  });
  userInfo.update({ uid: 'a', data: { ...outsider, ...old } });
  lookUp.mockResolvedValueOnce(answer('李五') as never);
  // getNames asks without a batch, so the clock needn't move.
  await userInfo.getNames(['a']);
  // The picture went from "old" to "new", and "old.png" still shows the former, so the address is
  // emptied.
  const now = { name: '李五', avatar: 'new', avatarId: 'new', avatarUrl: '' };
  expect(users.get('a')).toEqual({ uid: 'a', ...outsider, ...now });
  // The answer has no cid. The one sent on is the session's own "9", which mirrorNames puts in.
  expect(mergeSesInfo.mock.calls).toMatchObject([['a', { title: '李五', host_cid: '9' }]]);
  vi.unstubAllGlobals();

  // From here on the person is unknown. getNames then stores a record without isIdleUser, which
  // counts as brief, so getUserData asks the server instead of returning it.
  userInfo.destroy();
  lookUp.mockResolvedValueOnce(answer('李五') as never);
  await userInfo.getNames(['a']);
  expect(users.get('a')).toMatchObject(now);
  lookUp.mockResolvedValueOnce(answer('李五') as never);
  const whole = userInfo.getUserData('a');
  await vi.advanceTimersByTimeAsync(300);
  expect(await whole).toMatchObject({ ...now, isIdleUser: false });
});

test('whoever logs in next without a reload gets the people of his own last time', async () => {
  // The records come from the page database here, and the test waits for that work itself instead
  // of moving a clock.
  vi.useRealTimers();
  for (const uid of ['1', '2']) {
    // The key is the prefix that people gives its snapshot, followed by the uid of whoever is
    // logged in.
    await pageDatabase().setAnyStore(`user_info_${uid}`, {
      [`friend of ${uid}`]: person(`friend of ${uid}`),
    });
  }
  for (const uid of ['1', '2']) {
    // destroy starts reading while no uid is set, and the uid follows afterwards, as when somebody
    // logs in on a page that stays open.
    loginInfo.update({ uid: null });
    userInfo.destroy();
    loginInfo.update({ uid });
    await userInfo.idxDbReady();
    expect([...users.keys()]).toEqual([`friend of ${uid}`]);
  }
});

test('what a record leaves open stays as it is known, and is asked for again; so is whoever got no answer', async () => {
  const contact = {
    cid: '9',
    is_one_company: '0',
    is_external_user: '1',
    avatar: 'f',
    avatar_url: 'u',
  };
  const ask = async (uid: string, ...answers: object[]) => {
    // Calls are counted anew for each ask, so the number returned belongs to this person alone.
    lookUp.mockClear();
    for (const answer of answers) lookUp.mockResolvedValueOnce(answer as never);
    void userInfo.getUserInfo([uid]);
    // Covers the 300 ms of the batch and the repeated requests after it.
    await vi.advanceTimersByTimeAsync(60_000);
    return [lookUp.mock.calls.length, users.get(uid)];
  };
  const told = (more: object) => ({ res: { err_code: '0' }, users: [person('a', more)] });
  userInfo.update({
    uid: 'a',
    data: { externalUser: '1', oneCompany: '0', avatar: 'f', avatarUrl: 'u' },
  });
  // Neither is_external_user nor is_one_company is told, so the stored values stay. The picture is
  // the same "f", so its address stays too.
  const open = told({ avatar: 'f', isPartial: true });
  const known = { externalUser: '1', oneCompany: '0', avatarUrl: 'u' };
  // Two partial answers and then a whole one make three requests.
  expect(await ask('a', open, open, told(contact))).toEqual([3, expect.objectContaining(known)]);
  // The first request fails and the second gets the common answer, which knows everybody.
  expect(await ask('b', { res: { err_code: '-5' } })).toMatchObject([2, { name: 'name b' }]);
});

test('a face whose address nobody has told appears once the server does', async () => {
  // The first answer lists "f" as unanswered, so its empty address isn't handed out and the caller
  // goes on waiting. The second brings the address.
  const answers = [{ datas: { f: '' }, unanswered: ['f'] }, { datas: { f: 'http://f' } }];
  const GoGetUserAvatarUrls = vi.fn(async () => ({ err_code: '0', ...answers.shift() }));
  Object.assign(io.user, { GoGetUserAvatarUrls });
  const logo = userInfo.getUserLogo({ fuid: 'x', fid: 'f' });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await logo).toEqual({ url: 'http://f' });
  // One request from the batch and one from pictures, both for the same single call of
  // getUserLogo.
  expect(GoGetUserAvatarUrls).toHaveBeenCalledTimes(2);
});
