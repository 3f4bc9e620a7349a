/*
 * Runs the client in a browser against a test server and disturbs the line between them: cut for a
 * while, links dropped, the server restarted, the page closed. A test typically brings the client
 * to a known state, changes the server's world while the client can't hear of it, and lets it
 * return. Then it waits until the page, or the requests the server received, show that the client
 * caught up. A promise from server.next is taken before the step that causes the request, since
 * the request could otherwise pass unnoticed.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { SAMPLE, status } from '../../server/index';
import { startTestServer } from '../../server/testing';
import { badgesOf } from '../../server/world/apps';
import { followsOf } from '../../server/world/follows';
import { removeMember } from '../../server/world/groups';
import { post, read } from '../../server/world/inbox';
import { aliasesOf } from '../../server/world/keepings';
import { inGroup, singleWith } from '../../server/world/messages';
import { configOf, stored } from '../../server/world/user-config';
import { hurry } from '../tools/hurry';
import { openInBrowser, rowOf } from '../tools/opened';
import { openWriters, type Writer } from '../tools/two-people';

const GROUP = '桌面端项目组';
const MENTION_READERS = '10043';

/**
 * Requests for data that isn't on the screen. After a restart of the server, 50,000 clients must
 * not send them all at once.
 */
const UNSEEN = [
  'gointerface/alias/list',
  'gointerface/client/follow/list',
  'gointerface/getConfByKeys',
  'search/message/atme',
  'search/message/convLastFollow',
  'dealLater/count',
  'search/message/emojiReaction',
];

test('who was cut off hears of what changed meanwhile, without logging in anew', async () => {
  const { server, page, close } = await openInBrowser();
  // Math.random now stays below 1/30, so a moment picked within 60 seconds comes in less than 2.
  await page.evaluate(hurry);
  const { world } = server;
  const row = (name: string) => rowOf(page, name);
  await row(GROUP).click();
  const group = [...world.groups.values()].find(({ name }) => name === GROUP);
  const colleague = [...world.users.values()].find(({ name }) => name === '李四');
  const last = [...(group?.members.keys() ?? [])].at(-1);
  if (!group || !colleague || !last) throw new Error('The sample lacks its people');
  const count = group.members.size;
  // The old number has to be on the screen first; otherwise the lower one below could come from
  // the first load instead of from the return.
  await page.getByText(`(${count})`, { exact: true }).waitFor();

  const comeBack = server.goOffline();
  aliasesOf(world, SAMPLE.uid).set(colleague.uid, { alias: '老李', description: '' });
  removeMember(group, last);
  comeBack();
  await row('老李').waitFor();
  await page.getByText(`(${count - 1})`, { exact: true }).waitFor();
  // The alias must replace the name in the existing row, not add a second row for the same person.
  expect(await row('李四').count()).toBe(0);
  await close();
});

test('strong notices that came during a break stand over the window, without those that were put aside', async () => {
  const server = await startTestServer();
  const { browser, writers } = await openWriters(server, [SAMPLE.account]);
  const { page } = writers[0] as Writer;
  await page.evaluate(hurry);
  const colleague = await server.login('lisi');
  const card = (content: string) => page.locator('.call-card', { hasText: content });
  const call = (content: string) =>
    colleague.post('call/create', {
      content,
      conversation: { type: '1', targeted: SAMPLE.uid },
      to_users: [{ uid: SAMPLE.uid, cid: SAMPLE.cid }],
    });
  await call('会议室漏水');
  // This notice is put aside while the line still works, so the list fetched after the break has
  // to leave it out.
  await card('会议室漏水').getByRole('button', { name: '忽略' }).click();

  // Both addresses are refused before the links are dropped; in the other order the client could
  // reconnect at once and get the next call live. Each refusal returns the function that lifts it.
  const letIn = [server.address, server.secureAddress].map((address) => server.refuse(address));
  server.dropLinks(SAMPLE.uid);
  await call('机房着火了');
  // The first request for the missed notices fails with a 502, so the card appears only if the
  // client asks again.
  server.answerOnce('call/list/offline', status(502));
  for (const open of letIn) open();
  await card('机房着火了').waitFor();
  // Counted after the other card is up: before the list has arrived, a count of 0 would prove
  // nothing.
  expect(await card('会议室漏水').count()).toBe(0);
  await browser.close();
  await server.close();
});

test('who has read a mention is told as soon as it is sent, and after a break', async () => {
  const { server, page, close } = await openInBrowser();
  await rowOf(page, GROUP).click();
  const colleague = [...server.world.users.values()].find(({ name }) => name === '李四');
  const group = [...server.world.groups.values()].find(({ name }) => name === GROUP);
  if (!group || !colleague) throw new Error('The sample lacks its people');
  await page.evaluate(
    ([sessionId, uid]) =>
      void window.sending.sendMessages({
        sessionId,
        messageType: '1',
        value: { val: '@李四 请看' },
        at: [{ uid, name: '李四' }],
      }),
    [group.id, colleague.uid] as const,
  );
  const mention = page.locator('.im-content-list-item', { hasText: '请看' });
  await mention.getByText('未读').first().waitFor();
  const asked = () => server.received(MENTION_READERS).length;
  await expect.poll(asked).toBe(1);
  // The server still accepts connections here, so the client can return by itself. The count then
  // goes from 1, asked on sending, to 2, asked after the break.
  server.dropLinks();
  await expect.poll(asked).toBe(2);
  await close();
});

test('whoever looks at his contacts meanwhile learns at his messages that a group is gone', async () => {
  const { server, page, close } = await openInBrowser();
  await rowOf(page, GROUP).click();
  await page.locator('.im-footer').waitFor();
  await page.getByTitle('通讯录', { exact: true }).click();
  const group = [...server.world.groups.values()].find(({ name }) => name === GROUP);
  if (!group) throw new Error('The sample lacks its group');
  const comeBack = server.goOffline();
  group.dismissed = true;
  const asked = server.next('im/group/getMemberGroupInfo');
  comeBack();
  await asked;
  const question = page.getByRole('alertdialog');
  // The client has already asked about its groups, but the notice must wait while the contacts are
  // in front. It comes up once the messages are shown again.
  expect(await question.count()).toBe(0);
  await page.getByTitle('聊天', { exact: true }).click();
  await question.getByText(`群聊${GROUP}已被解散`).waitFor();
  await close();
});

test('who is asked back into a group while his line is broken keeps it', async () => {
  const { server, page, close } = await openInBrowser();
  await rowOf(page, GROUP).click();
  await page.locator('.im-footer').waitFor();
  const group = [...server.world.groups.values()].find(({ name }) => name === GROUP);
  // Kept so that the same record can be put back when the user is asked into the group again.
  const member = group?.members.get(SAMPLE.uid);
  if (!group || !member) throw new Error('The sample lacks its group');
  removeMember(group, SAMPLE.uid);
  const datas = { group_id: group.id, name: GROUP, uids: [SAMPLE.uid], quit_type: '1' };
  const push_msg = JSON.stringify({ protocol: '1001', content: { event: '10015', datas } });
  // push_msg is itself a JSON string inside the pushed message, hence the separate stringify
  // above.
  server.push(SAMPLE.uid, '10012', { from_app_id: '1', push_msg });
  const farewell = page.getByRole('alertdialog');
  await farewell.waitFor();

  const comeBack = server.goOffline();
  group.members.set(SAMPLE.uid, member);
  comeBack();
  // Nobody clicks the notice away: it has to vanish because the client learns on its return that
  // the user is a member again.
  await farewell.waitFor({ state: 'detached' });
  await page.locator('.msg-rich-text-inner').click();
  await page.keyboard.type('我回来了');
  await page.keyboard.press('Enter');
  // Looks into the server's world, not at the page, where a message might show without having been
  // delivered.
  const last = () => inGroup(server.world, group.id).messages.at(-1)?.body;
  await expect.poll(last).toContain('我回来了');
  await close();
});

test('after a restart of the server a client asks for what its user sees, and later for the rest', async () => {
  const { server, page, close } = await openInBrowser();
  const { world } = server;
  const row = (name: string) => rowOf(page, name);
  await row('李四').waitFor();
  const asked = () => UNSEEN.filter((name) => server.received(name).length > 0);
  // Waits until the requests of the first start are all through, so that none of them is counted
  // after the restart. The filter keeps the order of UNSEEN, so the order of arrival doesn't
  // matter.
  await expect.poll(asked).toEqual(UNSEEN);
  const group = [...world.groups.values()].find(({ name }) => name === GROUP)?.id ?? '';
  const colleague = [...world.users.values()].find(({ name }) => name === '李四');
  const badges = badgesOf(world, SAMPLE.uid);
  const [app] = badges.keys();
  if (!colleague || !app) throw new Error('The sample lacks its people or its apps');

  await page.evaluate(hurry);
  const before = server.requests.length;
  const isBack = server.next('10006');
  await server.restart('hard');
  // These changes are made after the restart and concern data the client already fetched at its
  // start, so it can know them only by asking again.
  aliasesOf(world, SAMPLE.uid).set(colleague.uid, { alias: '老李', description: '' });
  followsOf(world, SAMPLE.uid).set(colleague.uid, colleague.cid);
  configOf(world, SAMPLE.uid).set('folded_conv', stored(JSON.stringify({ group: [group] })));
  badges.set(app, 42);
  await isBack;
  // Gives requests sent straight after the return time to show up; without the pause the empty
  // list below would be no proof.
  await sleep(2000);
  const names = server.requests.slice(before).map(({ name }) => name);
  expect(names.filter((name) => UNSEEN.includes(name))).toEqual([]);

  // Yields three values: whether the colleague is followed, which groups are folded, and whether
  // an entry of the navigation carries the mark 42. Until the stores exist they are undefined, and
  // the poll goes on.
  const known = () =>
    page.evaluate((uid) => {
      const { msgTrain, mainInfo } = globalThis.__zxMainStore__?.state ?? {};
      const marks = mainInfo?.centerNavs.map(({ mark }) => mark);
      return [msgTrain?.followUsers.has(uid), msgTrain?.foldConv.value.group, marks?.includes(42)];
    }, colleague.uid);
  await row('老李').waitFor();
  await expect.poll(known).toEqual([true, [group], true]);
  await close();
});

test('what others have read while the client was closed is no longer unread at its next start', async () => {
  const { server, page, close } = await openInBrowser();
  const { world, address } = server;
  const row = (name: string) => rowOf(page, name);
  // The stores are saved half a minute after the last change. Here that is set to a shorter time,
  // before they start.
  await page.addInitScript(() => {
    // The script runs before the page's own code, when the database object doesn't exist yet, so
    // it looks every millisecond until it does. It takes effect from the next load on, hence the
    // reload below.
    const timer = setInterval(() => {
      if (!window._plIndexedDb) return;
      clearInterval(timer);
      Object.assign(window._plIndexedDb, { sesStoreSetDelay: 100, msgStoreSetDelay: 100 });
    }, 1);
  });
  await page.reload();
  await row('李四').click();
  await page.getByRole('textbox', { name: '消息输入框' }).click();
  await page.keyboard.type('看到了吗');
  await page.keyboard.press('Enter');
  await row(GROUP).click();
  await row('李四').getByText('[未读]').waitFor();
  const snapshot = () =>
    page.evaluate(async (key) => {
      let all = '';
      for await (const piece of window._plIndexedDb?.getPieces(key) ?? []) {
        all += JSON.stringify(piece);
      }
      return all;
    }, `message_data_${SAMPLE.uid}`);
  // The message must be in the saved data, still unread, before the page closes; otherwise the
  // next start would not begin from an outdated copy.
  await expect.poll(snapshot).toContain('看到了吗');

  // Leaving the page ends the client but keeps the browser's storage, so the reading below happens
  // while nobody listens.
  await page.goto('about:blank');
  const colleague = [...world.users.values()].find(({ name }) => name === '李四')?.uid ?? '';
  const conversation = singleWith(world, SAMPLE.uid, colleague);
  const ids = conversation.messages.map(({ id }) => id);
  read(world, conversation, colleague, ids);
  await page.goto(address);
  await row('李四').getByText('[已读]').waitFor();
  await close();
});

test('a new group gets its name, though the line breaks twice while that is looked up', async () => {
  const { server, page, close } = await openInBrowser();
  await rowOf(page, GROUP).waitFor();
  const { world } = server;
  const like = [...world.groups.values()].find(({ name }) => name === GROUP);
  const from = [...(like?.members.keys() ?? [])].find((uid) => uid !== SAMPLE.uid);
  if (!like || !from) throw new Error('The sample lacks its group');
  // BigInt keeps a long id exact, where a Number would round beyond 2^53.
  const id = String(BigInt(like.id) + 300_000n);
  // The copy is shallow: the new group shares its members with the old one, so the user and the
  // sender belong to it.
  world.groups.set(id, { ...like, id, name: '新来的群' });
  const body = JSON.stringify({ r: { type: '1' }, u: { uid: from }, dt: [{ txt: { v: '好' } }] });
  const { id: srv_msg_id } = post(world, inGroup(world, id), { from, type: '1', body });

  let asked = server.next('2021');
  for (let at = 0; at < 2; at += 1) server.lose('2021');
  server.push(SAMPLE.uid, '10009', { srv_msg_id, push_msg: body, from_group_id: id });
  for (let at = 0; at < 2; at += 1) {
    await asked;
    // The promise for the next question is taken before the links drop, because the client may
    // repeat it as soon as it is back. With two rounds, the first and second questions are each
    // followed by a break, and the name has to come from a later one.
    asked = server.next('2021');
    server.dropLinks();
  }
  await rowOf(page, '新来的群').waitFor();
  await close();
});
