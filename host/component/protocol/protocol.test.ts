/*
 * Sends links through the protocol code with a fake main whose bridge and SDK methods note their
 * name and argument in `calls`. Two flags decide whether login and conversation list count as
 * ready, and `appSdk` is a real emitter, so a test releases waiting links by emitting the event.
 * Actions run unawaited, hence `settle` before `calls` is read.
 */
import { EventEmitter } from 'node:events';
import { app } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeWindow, fakeMain } from '../../fakes';
import { system } from '../../system';
import { initZelvoxProtocol, processZelvoxProtocol } from '.';

/**
 * Vitest moves `vi.mock` above the imports, so the function that its factory returns has to be
 * hoisted as well.
 */
const tell = vi.hoisted(() => vi.fn());
vi.mock(import('../util/show-dialog'), () => ({ tell }));

let isLoggedIn: boolean;
let isListReady: boolean;
const calls: [string, unknown][] = [];
const record = (name: string) => async (data: unknown) => {
  calls.push([name, data]);
};
const names = ['toConversation', 'openH5App', 'navToChat', 'navToContracts', 'navToVantry'];
const appSdk = Object.assign(
  new EventEmitter(),
  Object.fromEntries([...names, 'openDormix'].map((name) => [name, record(name)])),
);
const win = new FakeWindow();
const main = fakeMain({
  appSdk,
  showMainWindow: win.plCustomizedShow,
  bridge: {
    // Read at call time, so a test can change the flags after `main` is built.
    getLoginState: () => isLoggedIn,
    getSesListState: () => isListReady,
    openMiniAppFull: record('openMiniAppFull'),
    openZoomFull: record('openZoomFull'),
    createConference: record('createConference'),
  },
});

beforeEach(() => {
  isLoggedIn = true;
  isListReady = true;
  calls.length = 0;
  tell.mockClear();
});

/**
 * An immediate runs after the pending promise callbacks, so by then an action has either made its
 * call or is waiting for an event.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

test.each<[string, string, object]>([
  ['zelvox://umapp/?appId=1', 'openMiniAppFull', { appId: '1' }],
  ['pellin://conference/showZoomVCWithParam?id=2', 'openZoomFull', { id: '2' }],
  ['pellin://conference/create_conference?uid=3&media=1', 'createConference', { uid: '3' }],
  ['zelvox://message/open_message?id=1', 'toConversation', { chatId: '1', type: '1' }],
  [
    'zelvox://message/open_message?chatId=5&type=2&message_id=9&message_id=10',
    'toConversation',
    { chatId: '5', type: '2', msgId: '9' },
  ],
  ['zelvox://h5app/open?appid=4', 'openH5App', { appid: '4' }],
  ['zelvox://Chat', 'navToChat', {}],
  ['zelvox://dormix?roomid=6', 'openDormix', { roomid: '6' }],
])('%s runs %s', async (link, name, data) => {
  expect(processZelvoxProtocol(main, link)).toBe(true);
  await settle();
  // Parameters beyond the expected ones are let through, such as media=1 in the conference link.
  expect(calls).toEqual([[name, expect.objectContaining(data)]]);
});

test.each([
  ['zelvox://conference/other', 0],
  ['zelvox://message/Open_Message?id=1', 0],
  ['zelvox://quitsafe', 1],
  ['zelvox://constructor', 1],
  ['zelvox://', 1],
])('%s runs nothing', async (link, dialogs) => {
  expect(processZelvoxProtocol(main, link)).toBe(true);
  await settle();
  expect(calls).toEqual([]);
  expect(tell).toHaveBeenCalledTimes(dialogs);
});

// The scheme must stand at the very start and in lower case.
test('other texts are no links of ours', () => {
  for (const text of ['ZELVOX://chat', ' zelvox://chat', 'https://a.example', '--flag']) {
    expect(processZelvoxProtocol(main, text)).toBe(false);
  }
});

test('links wait for the login or for the conversations, in their order', async () => {
  isLoggedIn = false;
  isListReady = false;
  // This link comes first but waits for the list, so it must not hold up the two that wait for the
  // login.
  processZelvoxProtocol(main, 'zelvox://message/open_message?id=1');
  processZelvoxProtocol(main, 'zelvox://umapp/?appId=1');
  processZelvoxProtocol(main, 'zelvox://umapp/?appId=2');
  await settle();
  expect(calls).toEqual([]);
  appSdk.emit('userLogined');
  await settle();
  expect(calls).toEqual([
    ['openMiniAppFull', { appId: '1' }],
    ['openMiniAppFull', { appId: '2' }],
  ]);
  appSdk.emit('sesListReady');
  // The listener is gone after the first event, so a second one doesn't open the conversation
  // again: two calls and one make three.
  appSdk.emit('sesListReady');
  await settle();
  expect(calls).toHaveLength(3);
});

test('a second start shows the window, runs its link on Windows, or makes the client quit', async () => {
  const quit = vi.spyOn(app, 'quit').mockReturnValue();
  // With the schemes already bound, `initZelvoxProtocol` doesn't register them again.
  Object.assign(app, { isDefaultProtocolClient: () => true });
  expect(initZelvoxProtocol(main)).toBe(true);

  system.name = 'windows';
  // All arguments are tried as links; the first two match no scheme and are passed over.
  app.emit('second-instance', {}, ['pellin.exe', '--x', 'zelvox://chat']);
  expect(win.plCustomizedShow).toHaveBeenCalledTimes(1);
  await settle();
  expect(calls).toEqual([['navToChat', {}]]);
  expect(quit).not.toHaveBeenCalled();

  app.emit('second-instance', {}, ['pellin.exe', 'pellin://quitsafe/']);
  expect(quit).toHaveBeenCalledTimes(1);
  // Still one: a request to quit is handled before the window would be shown.
  expect(win.plCustomizedShow).toHaveBeenCalledTimes(1);
});
