/*
 * Drives one `AppSdk` on a fake main whose bridge has a mocked `send` and a login flag. The tests
 * look at two things: the error answered before `send` is reached, and the operation and data that
 * `send` receives. Flag and mock are shared, so they are set back before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeMain } from '../../fakes';
import { AppSdk } from '.';

let isLoggedIn = true;
const send = vi.fn(async (_type: string, _data?: unknown): Promise<object> => ({ errCode: 0 }));
const sdk = new AppSdk(fakeMain({ bridge: { send, getLoginState: () => isLoggedIn } }));

beforeEach(() => {
  isLoggedIn = true;
  // Forgets the recorded calls but keeps the default answer. The checks that nothing was sent, and
  // the full list of calls in the last test, depend on it.
  send.mockClear();
});

test.each(['emit', 'call', '_callBridge', 'sendMsg2Web', 'constructor', 'nothing'])(
  'nobody calls "%s" by name',
  async (action) => {
    // Logged out on purpose: 404 instead of 110 shows that the name is checked before the login.
    isLoggedIn = false;
    expect(await sdk.call(action)).toEqual({ errCode: 404, errMsg: `"${action}" is not defined` });
  },
);

test('every action waits for a login, that of asking for it too', async () => {
  isLoggedIn = false;
  expect(await sdk.call('getLoginState')).toEqual({ errCode: 110, errMsg: 'User not logged in' });
  isLoggedIn = true;
  expect(await sdk.call('getLoginState')).toMatchObject({ errCode: 0, data: { isLogin: true } });
});

test.each<[string, unknown]>([
  ['previewImage', { images: 'a' }],
  ['previewImage', { images: [] }],
  ['toConversation', { chatId: '1' }],
  ['toConversation', { type: '1' }],
  ['shareApp', { name: 'a', appId: '1' }],
  ['getDepartmentInfo', undefined],
  ['multipleChoose', { users: [] }],
  ['customChoose', { multiple: true }],
])('%s without what it needs asks nobody: %j', async (action, data) => {
  expect(await sdk.call(action, data)).toEqual({
    errCode: 504,
    errMsg: 'Missing required parameters',
  });
  expect(send).not.toHaveBeenCalled();
});

test('the client adds its version to the common parameters, where there are any', async () => {
  send.mockResolvedValueOnce({ errCode: 0, data: { uid: '1' } });
  expect(await sdk.commonParams()).toEqual({
    errCode: 0,
    data: { uid: '1', clientVer: expect.stringMatching(/^\d+\.\d+/) },
  });
  // An answer without a data object must come back as it is, with no version added.
  send.mockResolvedValueOnce({ errCode: 500 });
  expect(await sdk.commonParams()).toEqual({ errCode: 500 });
});

test("pickers lay the caller's options between their defaults and what nobody changes", async () => {
  // `title` and `max` replace defaults, while `type` and `corpNodeConf` must lose to the fixed
  // values.
  await sdk.choose({ title: '谁？', max: 3, type: 'dept', corpNodeConf: true });
  expect(send).toHaveBeenLastCalledWith(
    'chooseAny',
    expect.objectContaining({
      title: '谁？',
      max: 3,
      multiple: true,
      type: 'user',
      corpNodeConf: { selectDept: false, props: { isCheckedShow: false } },
    }),
  );

  // The bare id 12 becomes an object of type "dept"; an entry that is an object already keeps its
  // fields.
  await sdk.complexPicker({ selectedUsers: [7], selectedDepartments: [12, { id: 34, x: 1 }] });
  const [, options] = send.mock.lastCall ?? [];
  expect(options).toMatchObject({ selectedUsers: [7, { id: 12, type: 'dept' }, { id: 34, x: 1 }] });
  expect(options).not.toHaveProperty('selectedDepartments');

  // The title must survive the second layer, `multipleChoose`, which has a default title of its
  // own.
  await sdk.customChoose({ users: [1], multiple: true });
  expect(send).toHaveBeenLastCalledWith(
    'chooseAny',
    expect.objectContaining({ title: '选择联系人（单选）', multiple: false, users: [1] }),
  );
});

test('the video meeting is an app with a name of its own', async () => {
  await sdk.openDormix({ roomid: '1' });
  await sdk.openDormix({ appId: 'other' });
  expect(send.mock.calls).toEqual([
    ['openH5App', { roomid: '1', appId: 'dormix' }],
    ['openH5App', { appId: 'other' }],
  ]);
});
