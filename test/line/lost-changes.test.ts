/*
 * Loses the answers to changes that a logged-in user makes, and checks that the client neither
 * sends them twice nor calls a finished change a failure. A test arms the loss with breakBehind,
 * makes the change through the screen or the page's stores, and compares the client's state with
 * the server's world and its count of requests. One server and one page serve all tests, so what
 * one test changes is still there for the next, and the tests on muting depend on their order.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterEach, beforeAll, expect, test } from 'vitest';
import { SAMPLE } from '../../server/index';
import { startTestServer, type TestServer } from '../../server/testing';
import { isContact } from '../../server/world/contacts';
import { inboxOf } from '../../server/world/inbox';
import { im } from '../../varnet/shared/page/event-names';
import { rowOf } from '../tools/opened';
import { openWriters } from '../tools/two-people';

const GROUP = '桌面端项目组';
const SETTING = 'im/session/update';

let server: TestServer;
let page: Page;

beforeAll(async () => {
  server = await startTestServer();
  const { browser, writers } = await openWriters(server, [SAMPLE.account]);
  if (!writers[0]) throw new Error('Nobody has logged in');
  ({ page } = writers[0]);
  // Vitest runs the function that beforeAll returns once the tests are over. The browser goes
  // first, so that the page doesn't see its server disappear.
  return async () => {
    await browser.close();
    await server.close();
  };
});
afterEach(() => server.forget());

/**
 * A dismissed group stays in the world's map, so it has to be left out here. Without a match
 * groupId gives an empty text instead of throwing.
 */
const groups = (name: string) =>
  [...server.world.groups.values()].filter((group) => group.name === name && !group.dismissed);
const groupId = (name: string) => groups(name)[0]?.id ?? '';
const lisi = () => [...server.world.users.values()].find(({ account }) => account === 'lisi')?.uid;
const settingsOf = (name: string) => inboxOf(server.world, SAMPLE.uid).find(groupId(name));

async function choose(name: string, entry: string): Promise<void> {
  await rowOf(page, name).click({ button: 'right' });
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
}

test('the last of two choices wins, whichever request is faster', async () => {
  // The first request is kept back for a second, the next one for no time. If the client sent both
  // side by side, '0' would reach the server first and '1' last, and the group would stay muted
  // although the user's last choice was the opposite.
  let delay = 1000;
  await page.route(`**/${SETTING}`, async (route) => {
    await page.waitForTimeout(delay);
    await route.continue();
  });
  await choose(GROUP, '消息免打扰');
  delay = 0;
  await page.evaluate((id) => {
    void globalThis.__zxImStore__?.action.session.messageIsCall(id, '0');
  }, groupId(GROUP));
  // The count has to reach two before the setting is read: muted is false before the first request
  // too, so an early look would prove nothing.
  await expect.poll(() => server.received(SETTING).length).toBe(2);
  expect(settingsOf(GROUP)?.muted).toBe(false);
  // The page is shared, so the route must go, or it would handle the requests of the later tests
  // as well.
  await page.unroute(`**/${SETTING}`);
});

/** The line breaks exactly behind the next request of that name, and is back a moment later. */
function breakBehind(name: string, meanwhile = () => {}): void {
  // Call this before the change is made: both the loss and the wait for the request have to be in
  // place when it arrives. The wait is not awaited here, so the caller can go on and cause the
  // request. Once it has come, the line is down for about 300 ms.
  server.lose(name);
  void server.next(name).then(async () => {
    const comeBack = server.goOffline();
    await sleep(300);
    // Runs while the line is still down, so the client can't hear of this change when it happens
    // and has to find it out after coming back.
    meanwhile();
    comeBack();
  });
}

/** As the client knows it. */
const isMuted = () =>
  page.evaluate(
    (id) => globalThis.__zxImStore__?.state.session.sessionInfo.get(id)?.isCall,
    groupId(GROUP),
  );
const failures = () => page.locator('.message-notice-error, .kv-message-notice-error').count();

test('a setting whose answer is lost is done, and was sent once', async () => {
  const before = server.received(SETTING).length;
  breakBehind(SETTING);
  await choose(GROUP, '消息免打扰');
  await expect.poll(isMuted).toBe('1');
  expect([server.received(SETTING).length, await failures()]).toEqual([before + 1, 0]);
});

// Starts from the group that the test before has muted, since the menu entry chosen here is the
// one that ends muting. While the line is down the phone mutes it again, so the user's own change
// no longer holds: he is told once, and nothing is sent again.
test('what he chooses on his phone meanwhile stays', async () => {
  const before = server.received(SETTING).length;
  const entry = settingsOf(GROUP);
  if (!entry) throw new Error('There is no such conversation');
  breakBehind(SETTING, () => inboxOf(server.world, SAMPLE.uid).change(entry, { muted: true }));
  await choose(GROUP, '关闭免打扰');
  await expect.poll(failures).toBe(1);
  expect([server.received(SETTING).length, entry.muted, await isMuted()]).toEqual([
    before + 1,
    true,
    '1',
  ]);
  // The message has to be gone before the next test, which expects to count no failures.
  await expect.poll(failures).toBe(0);
});

test('a group whose making wasn’t answered is there once, and opens', async () => {
  const making = 'im/group/createGroup';
  const count = server.world.groups.size;
  await rowOf(page, '李四').click();
  await page.evaluate(([event, userId]) => void globalThis.__mainEvent__?.emit(event, { userId }), [
    im.createGroup,
    lisi(),
  ] as const);
  const dialog = page.getByRole('dialog', { name: '创建群聊', exact: true });
  breakBehind(making);
  await dialog.getByRole('button', { name: '确定' }).click();
  await dialog.waitFor({ state: 'detached' });
  // The head shows the number of members, so "(2)" tells that the new group of two has been
  // opened.
  await page.locator('.im-content-head', { hasText: '(2)' }).waitFor();
  expect([server.received(making).length, await failures()]).toEqual([1, 0]);
  // Compared with the count from before, this also finds a second group that a repeated request
  // would have made.
  expect(server.world.groups.size).toBe(count + 1);
});

test('a group that the user leaves goes from his list, whatever became of the answer', async () => {
  const leaving = 'im/group/quitGroup';
  const name = '读书会';
  // Another account makes the group directly at the server, so the user finds himself in a group
  // that he was only added to.
  await server
    .login('wuting')
    .then((owner) => owner.post('im/group/createGroup', { name, members: [SAMPLE.uid] }));
  await rowOf(page, name).click();
  await page.getByTitle('群设置').click();
  await page.getByRole('button', { name: '退出群聊' }).click();
  breakBehind(leaving);
  await page.getByRole('button', { name: '确定', exact: true }).click();
  await rowOf(page, name).waitFor({ state: 'detached' });
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  expect([server.received(leaving).length, await failures()]).toEqual([1, 0]);
});

/** What the user changes, by the request whose answer gets lost. */
const CHANGES: [request: string, change: (place: Place) => unknown][] = [
  [
    'gointerface/alias/set',
    ({ uid }) =>
      globalThis.__zxMainStore__?.action.userInfo.setAlias({ ptg: uid, type: 1, alias: '老李' }),
  ],
  [
    'gointerface/client/follow/set',
    ({ uid }) => globalThis.__zxMainStore__?.action.msgTrain.setFollow('add', uid),
  ],
  [
    'gointerface/setConfByKeys',
    ({ group }) => globalThis.__zxMainStore__?.action.msgTrain.updateFoldGroupIds('add', group),
  ],
  [
    'gointerface/setConfByKeys',
    () => globalThis.__zxMainStore__?.action.msgTrain.addQuickReply('马上到', '1'),
  ],
  [
    'gointerface/client/workState/set',
    () =>
      globalThis.__zxMainStore__?.action.userInfo.setWorkState({ key: 'default_2', expire_in: -1 }),
  ],
  [
    'im/group/updateMemberGroupInfo',
    ({ group }) =>
      globalThis.__zxImStore__?.action.group.updateGroup({ group_id: group, at_all_setting: '1' }),
  ],
  [
    'im/group/uploadGroupAvatar',
    async ({ group }) => {
      // The picture is drawn here because this function runs in the page, and its argument comes
      // as JSON, which can't carry a File.
      const canvas = new OffscreenCanvas(9, 9);
      canvas.getContext('2d')?.fillRect(0, 0, 9, 9);
      const file = new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' });
      return globalThis.__zxImStore__?.action.group.uploadGroupAvatar({ group_id: group, file });
    },
  ],
  [
    'file/upload_avatar',
    async () => {
      const canvas = new OffscreenCanvas(9, 9);
      canvas.getContext('2d')?.fillRect(0, 0, 9, 9);
      const file = new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' });
      const answer = await globalThis.__zxMainStore__?.action.userInfo.uploadAvatar(file);
      // isDone would take an object without err_code for done, even an empty one. So the answer is
      // turned into true or false by the two fields that a finished upload must have.
      return Boolean(answer?.fid && answer.url);
    },
  ],
  [
    'call/create',
    ({ uid, group }) =>
      globalThis.__zxImStore__?.action.message.createCall({
        content: '机房着火了',
        conversation: { type: '2', targeted: group },
        to_users: [{ uid, cid: '' }],
      }),
  ],
  [
    'cloud/contactor/remove',
    ({ contact }) => globalThis.__zxMainStore__?.action.cloud.deleteCloudPeople({ uid: contact }),
  ],
  [
    'gointerface/session/stickMessage',
    ({ group, message }) =>
      globalThis.__zxImStore__?.action.message.stickMessage({
        conversation_id: group,
        conversation_type: '2',
        message_ids: message,
      }),
  ],
  [
    '10017',
    ({ group, message }) =>
      globalThis.__zxImStore__?.action.message.pinMessage({
        sesId: group,
        msgId: message,
        action: '1',
      }),
  ],
  [
    'dealLater/add',
    ({ group, message }) => {
      // If the store doesn't know the message, nothing is sent and undefined comes back, which
      // isDone takes for done. The count of requests is what fails the test then.
      const record = globalThis.__zxImStore__?.state.message.messageInfo.get(message);
      const conversation = { id: group, type: '2' };
      return (
        record && globalThis.__zxMainStore__?.action.msgTrain.addDealLater(record, conversation)
      );
    },
  ],
  [
    'collection/add',
    ({ group, message }) => {
      const record = globalThis.__zxImStore__?.state.message.messageInfo.get(message);
      const sessionData = { id: group, type: '2' };
      return (
        record &&
        globalThis.__zxImStore__?.action.collection.addCollection({
          sessionData,
          msgsData: [record],
        })
      );
    },
  ],
  [
    'collection/remove',
    async () => {
      // Needs the entry before it, which puts the message into the collection. Only the removal
      // loses its answer; the list is fetched normally first.
      const favourites = globalThis.__zxImStore__?.action.collection;
      const answer = await favourites?.getCollectionList();
      const [newest] = Object(answer).datas;
      return favourites?.removeCollection(newest.collect_id);
    },
  ],
  ['10007', ({ uid }) => globalThis.__zxImStore__?.action.session.deleteSession(uid)],
];

/**
 * Goes into the page as JSON, so it holds plain texts only.
 */
interface Place {
  uid: string;
  group: string;
  message: string;
  /** Somebody of another organisation. */
  contact: string;
}

test('nothing that is done is called a failure or sent twice, whatever the user changes', async () => {
  await rowOf(page, GROUP).click();
  // The store must have the messages before the newest one is picked from it below.
  await page.locator('.im-content-list-item').first().waitFor();
  const group = groupId(GROUP);
  const message = await page.evaluate(
    (id) => globalThis.__zxImStore__?.state.message.messageList.get(id)?.at(-1)?.id ?? '',
    group,
  );
  // As the dialog does that shows them.
  await page.evaluate(() => globalThis.__zxMainStore__?.action.msgTrain.getQuickReplyConf());
  const contact =
    [...server.world.users.keys()].find((uid) => isContact(server.world, SAMPLE.uid, uid)) ?? '';
  const place: Place = { uid: lisi() ?? '', group, message, contact };
  for (const [request, change] of CHANGES) {
    const before = server.received(request).length;
    breakBehind(request);
    // The source text of the function is sent to the page and called there. A change can therefore
    // use only its argument and the globals of the page, nothing from this module. The evaluation
    // waits for the promise that a change may return.
    const answer = await page.evaluate(`(${change})(${JSON.stringify(place)})`);
    // The request's name stands on both sides only so that a failed comparison shows which change
    // it was.
    expect([request, isDone(answer), await failures()]).toEqual([request, true, 0]);
    // Counted anew in each round, because the same request can occur more than once in the list. A
    // change that was sent again would give before + 2.
    expect([request, server.received(request).length]).toEqual([request, before + 1]);
  }
});

test('a new password is set whatever became of the answer, also when the browser has asked twice', async () => {
  const setting = 'im/user/resetPwd';
  const set = (password: string, newPwd: string) =>
    page.evaluate((data) => globalThis.__zxMainStore__?.action.mainInfo.revisePwd(data), {
      password,
      newPwd,
    });
  const wanted = `${SAMPLE.password}-2`;
  breakBehind(setting);
  expect(isDone(await set(SAMPLE.password, wanted))).toBe(true);
  // By now the old one is wrong.
  expect(isDone(await set(SAMPLE.password, wanted))).toBe(true);
  expect(await failures()).toBe(0);
  // The other half of the rule: with an old password that was never right, the refusal still has
  // to reach the caller. Otherwise the two checks above would pass for a client that hides every
  // error.
  expect(await set('guess', `${wanted}3`)).toMatchObject({ err_code: '10002012' });
});

/** As the stores answer: nothing, whether it is done, or what the server said. */
function isDone(answer: unknown): boolean {
  // Missing fields count as success: undefined and true become objects without err_code and isOk,
  // so the defaults '0' and true apply. False would pass in the same way and is therefore ruled
  // out by itself. An answer like { err_code: '10002012' } is not done.
  const { err_code = '0', isOk = true } = Object(answer);
  return answer !== false && err_code === '0' && isOk === true;
}

test('a notice for the top of the group gets there, also when its answer is lost', async () => {
  const publishing = 'im/group/updateMemberGroupInfo';
  const sticking = 'gointerface/session/stickMessage';
  // One call leads to two requests: the notice is published, then put at the top. The second must
  // still follow when the answer to the first is lost.
  const before = server.received(sticking).length;
  breakBehind(publishing);
  await page.evaluate(async (group_id) => {
    const settings = { group_id, announce: '周五不发版', noticeStick: true };
    await globalThis.__zxImStore__?.action.group.updateGroup(settings);
  }, groupId(GROUP));
  await expect.poll(() => server.received(sticking).length).toBe(before + 1);
});
