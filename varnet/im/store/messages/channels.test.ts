// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { answered, emptyDisk, startStore } from '../store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

/**
 * The count of the "waiting" filter varies. The 7 of the "done" filter has type "0" and must not
 * show up in any sum.
 */
const app = (app_id: string, count: string) => ({
  app_id,
  channel_id: '5',
  name: `app ${app_id}`,
  app_config: [
    { key: '1', val: 'waiting', type: '1', count },
    { key: '2', val: 'done', type: '0', count: '7' },
  ],
});
/**
 * "all" stands last because switchAppAll picks the last filter.
 */
const channel_config = [
  { key: '1', val: 'waiting' },
  { key: '0', val: 'all' },
];

/** A channel in whose conversation so many apps speak. */
async function start(channel_apps: object[]) {
  const datas = { app_id: '5', name: 'Channel', channel_apps, channel_config };
  const GoSyncMsgWeb = vi.fn(async () => answered({ msg_list: [] }));
  const GoGetInfo = vi.fn(async () => answered({ datas }));
  const page = await startStore({ io: { application: { GoSyncMsgWeb, GoGetInfo } } });
  const pull = async () => {
    await page.action.message.getFirstPageMsgs({ id: '5', type: '3', byReconnect: true });
    // Gives the request of the latest pull, whose fields show the selection.
    return GoSyncMsgWeb.mock.lastCall?.at(0);
  };
  return { ...page, messages: page.action.message, pull, GoGetInfo };
}

const newest = { srv_msg_id_start: '', srv_msg_id_end: '', channel_id: '5' };

test('one app is asked for by its filters, several for what all of them call so', async () => {
  // A single app gets no entry for all apps. The selection starts at its first filter, key "1".
  const one = await start([app('7', '3')]);
  expect(await one.pull()).toMatchObject({ ...newest, from_app_id: '7', app_msg_status: '1' });
  // Selects the added last filter, whose key -1 is left out of the request.
  one.messages.switchAppAll('5');
  expect(await one.pull()).not.toHaveProperty('app_msg_status');

  const two = await start([app('7', '3'), app('8', '0')]);
  expect(await two.pull()).toMatchObject({ ...newest, app_msg_type: '1' });
  const tree = two.state.message.appSortAppTree.get('5') ?? [];
  // App 7 has 3 waiting, app 8 has none, and the entry for all apps follows any of them.
  expect(tree.map(({ show_undo }) => show_undo)).toEqual([true, false, true]);
  // 3 + 0, for each filter of the channel alike.
  expect(tree.at(-1)?.app_config.map(({ count }) => count)).toEqual([3, 3]);
  expect(await two.pull()).not.toHaveProperty('from_app_id');
  two.messages.switchAppIndex(1, 1);
  expect(await two.pull()).toMatchObject({ from_app_id: '8', app_msg_status: '2' });
});

test('a message that is looked for isn’t filtered away', async () => {
  const { messages, pull } = await start([app('7', '3'), app('8', '0')]);
  // Has to be set before the first pull, since the selection is made when the tree is built.
  messages.setSearchId('99');
  expect(await pull()).toMatchObject({ app_msg_type: '0' });
});

// The chosen pair is the index of the entry and of its filter: entry 0 is app 7, 1 is app 8, 2 is
// all apps. The second pair is the app and status that the message has afterwards.
test.each<[string, [number, number], [string, string], boolean]>([
  ['all of all apps', [2, 1], ['7', '2'], true],
  ['what waits in any app', [2, 0], ['7', '2'], false],
  ['all of its app', [0, 2], ['7', '2'], true],
  ['what waits in its app', [0, 0], ['7', '2'], false],
  ['what is done in its app', [0, 1], ['7', '2'], true],
  ['all of another app', [1, 2], ['7', '2'], false],
])(
  'who looks at %s sees or loses a message that was dealt with',
  async (_, chosen, [appIdAfter, statusAfter], stays) => {
    const { messages, pull, state, GoGetInfo } = await start([app('7', '3'), app('8', '0')]);
    await pull();
    messages.switchAppIndex(...chosen);
    messages.update({ key: '1', value: { msg: {} } });
    await messages.deleteSorted({ key: '1', channel_id: '5', appIdAfter, statusAfter });
    expect(state.message.messageInfo.has('1')).toBe(stays);
    // The tree was built again meanwhile, but the user's choice has to survive that.
    expect([state.message.appIndex, state.message.configIndex]).toEqual(chosen);
    // The second call comes from deleteSorted, which reads the counts anew.
    expect(GoGetInfo).toHaveBeenCalledTimes(2);
  },
);
