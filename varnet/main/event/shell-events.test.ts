// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { event } from './bus';
import { listenToModules } from './shell-events';

/**
 * Hoisted because vi.mock is moved above the imports, and its factories need these mocks by then.
 * The one object stands in for both the `cloud` and the `userInfo` actions.
 */
const actions = vi.hoisted(() => ({ deleteCloudPeople: vi.fn(), getUserInfo: vi.fn() }));
const showPersonal = vi.hoisted(() => vi.fn());
vi.mock(import('../personal'), () => ({ showPersonal }));
vi.mock('../store', () => ({ store: { action: { cloud: actions, userInfo: actions } } }));

const told = vi.fn();
beforeEach(() => {
  // Events that the shell sends out. Recording name and payload together lets a test compare
  // content and order in one go.
  const names = ['deleteExternalUserContacts', 'deleteExternalUserIm', 'createSessionIm'] as const;
  for (const name of names) event.on(name, (payload) => told(name, payload));
});
afterEach(() => {
  // The bus is shared by all tests here. Without emptying it, each further listenToModules would
  // add a second set of listeners, and every event would be handled twice.
  event.handles = {};
  told.mockClear();
});

test.each([
  [
    '0',
    [
      ['deleteExternalUserContacts', { uid: '7' }],
      ['deleteExternalUserIm', { id: '7' }],
    ],
  ],
  ['10009325', []],
])('after the answer %s to a contact’s removal the modules hear %j', async (err_code, expected) => {
  actions.deleteCloudPeople.mockResolvedValue({ res: { err_code } });
  listenToModules();
  event.emit('deleteExternalUserMain', { uid: '7' });
  await vi.waitFor(() => expect(actions.deleteCloudPeople).toHaveBeenCalledWith({ uid: '7' }));
  // waitFor ends as soon as the action was called, but its answer still has to reach the code
  // behind the `await`. This gives it a turn before the events are compared.
  await Promise.resolve();
  expect(told.mock.calls).toEqual(expected);
});

test('somebody whom the user may write to gets a conversation, others are shown', async () => {
  listenToModules();
  const formatData = { uid: '7', name: 'Li', oneCompany: '0', department: [{ companyId: '3' }] };
  const res = { err_code: '0' };
  // A user without `canbe_chat` counts as one who can't be written to, so the card is shown
  // although `formatData` is there.
  actions.getUserInfo.mockResolvedValueOnce({ res, users: [{}], formatData });
  event.emit('judgetContactMain', { uid: '7' });
  await vi.waitFor(() => expect(showPersonal).toHaveBeenCalled());
  // Here `canbe_chat` is '0', which leads on to the conversation. Its `host_cid` of '3' is taken
  // from the first department.
  actions.getUserInfo.mockResolvedValueOnce({ res, users: [{ canbe_chat: '0' }], formatData });
  event.emit('judgetContactMain', { uid: '7' });
  await vi.waitFor(() => expect(told).toHaveBeenCalled());
  expect(showPersonal.mock.calls).toEqual([[{ uid: '7' }]]);
  expect(told.mock.calls).toEqual([
    [
      'createSessionIm',
      {
        type: '1',
        sessionId: '7',
        host_cid: '3',
        data: expect.objectContaining({ title: 'Li', isOneCompany: '0' }),
      },
    ],
  ]);
});
