/*
 * Runs one server for the whole suite and acts on it as people of the sample world: through
 * requests, through pushes that they wait for, and through messages put straight into the world.
 * The server and `wu` are shared, and changes last beyond their test: the account of li is closed
 * and a partner is disconnected midway, so later tests can't count on either. A push is awaited by
 * calling `next` before the action that causes it.
 */
import { createHash } from 'node:crypto';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { SAMPLE } from './index';
import { type Fields, type Person, startTestServer, type TestServer } from './testing';
import { post } from './world/inbox';
import { withApp } from './world/messages';
import { APPROVAL, CALENDAR, ROOMS, TASK_FEEDS, TASKS } from './world/sample/apps';

let server: TestServer;
let wu: Person;

beforeAll(async () => {
  server = await startTestServer();
  wu = await server.login('wuting');
});
afterAll(() => server.close());

/**
 * Puts a card from an application into wu's conversation without a request. Where `ba` is left
 * out, JSON.stringify drops the key altogether.
 */
function receive(app: string, attachment: Fields, ba?: Fields) {
  const body = JSON.stringify({ dt: [{ attachment }], r: { type: '12' }, u: { uid: app }, ba });
  return post(server.world, withApp(server.world, app, wu.uid), { from: app, type: '12', body });
}

it('rebuilds a card whose button was pressed, once', async () => {
  const card = receive(APPROVAL, {
    fields: [{ name: '意见', input: { type: 'text', must: true } }],
    action: [{ text: '同意' }, { text: '退回' }],
  });
  // The press sends back more than a client may change. Only the typed text is to reach the card;
  // the name and the url "forged" must not, as the expected fields below show.
  const press = () =>
    wu.post('v1/message/action', {
      message: {
        msgid: card.id,
        conversation: { type: 'app', targeted: APPROVAL },
        fields: [{ name: 'forged', input: { type: 'text', text: '可以', url: 'forged' } }],
        action: [{ text: '同意' }],
      },
    });
  const pushed = wu.next('10012');
  expect((await press()).datas).toMatchObject({ result_type: 0 });
  // The push holds JSON within JSON: push_msg is a text, and so is the msg_content inside it,
  // which is why there are two rounds of parsing.
  const { protocol, content } = JSON.parse(String((await pushed).push_msg));
  expect([protocol, content.srv_msg_id, content.conv_id]).toEqual(['1003', card.id, APPROVAL]);
  const [{ attachment }] = JSON.parse(content.msg_content).dt;
  expect(attachment.fields).toEqual([
    { name: '意见', input: { type: 'text', must: true, text: '可以' } },
  ]);
  expect(attachment.footer[0].rtext).toBe('吴婷 · 同意');
  expect(attachment).not.toHaveProperty('action');
  // The first press has removed the buttons and written the footer, so a second one has nothing to
  // do and reports 1 instead of 0.
  expect((await press()).datas).toMatchObject({ result_type: 1 });
});

it('filters a channel by application and state, and pages both ways', async () => {
  const [expenses, helpdesk] = TASK_FEEDS.map(({ id }) => id);
  // The tests below speak of these four cards by their place here, 0 to 3. Cards 0 and 3 share
  // both application and state.
  const ids = [
    [expenses, '1'],
    [helpdesk, '1'],
    [expenses, '2'],
    [expenses, '1'],
  ].map(([app_id, app_msg_status]) => receive(TASKS, {}, { app_id, app_msg_status }).id);
  const pull = async (fields: Fields) => {
    const answer = await wu.post('im/worktable/getAppMsg', { channel_id: TASKS, ...fields });
    // Ids become places in the list above. Any other message would show as -1, so the first pull
    // also proves that the channel holds nothing else.
    return (answer.datas as Fields[]).map((message) => ids.indexOf(String(message.srv_msg_id)));
  };
  const newest = { sync_type: '2', srv_msg_id_start: '', srv_msg_id_end: '', limit: '20' };
  expect(await pull(newest)).toEqual([3, 2, 1, 0]);
  expect(await pull({ ...newest, app_id: expenses, app_msg_status: '1' })).toEqual([3, 0]);
  // Only card 2 was made with the state "2".
  expect(await pull({ ...newest, app_msg_type: '2' })).toEqual([2]);
  const newer = { sync_type: '1', srv_msg_id_start: ids[1], srv_msg_id_end: '', limit: '2' };
  // Going towards newer messages, the start itself is included and the limit counts from there:
  // cards 1 and 2 fit, 3 is left for the next page. The answer still has the newest first.
  expect(await pull(newer)).toEqual([2, 1]);
  const info = await wu.post('im/worktable/getAppInfo', { app_id: TASKS });
  const [first] = (info.datas as Fields).channel_apps as Fields[];
  // The first count fits cards 0 and 3, the two of this application with state "1".
  expect(first).toMatchObject({ app_id: expenses, app_config: [{ count: '2' }, { count: '0' }] });
});

it('hands out the packages of a mini-app, with the digests that it has named', async () => {
  const info = (await wu.post('im/worktable/getAppInfo', { app_id: ROOMS })).datas as Fields;
  const get = (fid: unknown) => {
    const query = { access_token: wu.token, format: 'binary', fid: String(fid) };
    return fetch(`${server.address}/file/get?${new URLSearchParams(query)}`);
  };
  // The mini-app names two packages, its own and a public one, and each digest has to fit the
  // bytes that are served.
  const packages = [{ fid: info.package_fid, md5: info.md5 }, info.public_package_config as Fields];
  for (const { fid, md5 } of packages) {
    const bytes = Buffer.from(await (await get(fid)).arrayBuffer());
    expect(createHash('md5').update(bytes).digest('hex')).toBe(md5);
  }
  // A missing file is reported in a header, since the body of this route is binary.
  expect((await get('none')).headers.get('response-code')).toBe('10001013');
});

it('opens the meeting account to who signed on, and to nobody else', async () => {
  const { params } = await wu.post('v1/sso/sign_in', { appid: APPROVAL });
  const ask = async (body: unknown) => {
    // No access token is sent: what sign_in has returned must be enough to identify the user.
    const headers = { 'content-type': 'application/json' };
    const request = { method: 'POST', headers, body: JSON.stringify(body) };
    return (await fetch(`${server.address}/rtc/conference/auth/zx_auth`, request)).json();
  };
  expect(await ask(params)).toMatchObject({ datas: { email: 'wuting@mingyuan.example' } });
  expect((await ask({ msgSignature: 'guess' })).err_code).toBe('10004320');
});

it('tells everybody concerned what administrators do', async () => {
  const li = await server.login('lisi');
  const noticeOf = async (push: Promise<Fields>) => JSON.parse(String((await push).notice));
  const { administrator } = server;

  const landing = noticeOf(wu.next('10024'));
  // The value is the reverse of the argument: false for "allowed" becomes "1" for data_no_landing.
  // The config that is fetched afterwards must show it too, not just the notice.
  administrator.allowFilesOnDevices(SAMPLE.cid, false);
  expect(await landing).toEqual({
    protocol: '4001',
    content: { event: '40011', datas: { data_no_landing: '1' } },
  });
  const config = await wu.post('im/user/config');
  expect(config.corp_conf).toMatchObject({ data_no_landing: '1' });

  // Closing an account is told only to those who have a conversation with that person, so li has
  // to write to wu first.
  await li.ask('10000', { to_uid: wu.uid, msg: JSON.stringify({ dt: [] }) });
  const closed = noticeOf(wu.next('10024'));
  administrator.close(li.uid, 'deleted');
  expect(await closed).toEqual({
    protocol: '10001',
    content: { to_uid: li.uid, conv_status: '2' },
  });

  const partner = [...server.world.corps.keys()].find((cid) => cid !== SAMPLE.cid) ?? '';
  const parted = noticeOf(wu.next('10024'));
  administrator.connect(partner, false);
  // The list is empty because the sample has no other partner that is still connected.
  expect((await parted).content).toEqual({ event: '50015', datas: { cloud_list: [] } });
});

it('counts what waits for approval, until it is answered on its page or its card', async () => {
  const zhang = await server.login(SAMPLE.account);
  const badge = async () => {
    const { datas } = await zhang.post('im/getAppsBadge', { app_id_list: APPROVAL });
    return (datas as { apps: Fields[] }).apps[0]?.badge;
  };
  const { messages } = withApp(server.world, APPROVAL, SAMPLE.uid);
  const card = messages.find(({ body }) => body.includes('travel-117'));
  const conversation = { type: 'app', targeted: APPROVAL };
  // Neither fields nor actions are sent: the id of the card and its conversation are enough to
  // answer it.
  await zhang.post('v1/message/action', { message: { msgid: card?.id, conversation } });
  expect(await badge()).toBe('2');
  // Two requests still wait, but four names are answered. The surplus ones, answered before or
  // unknown like the last, must not take the count below 0.
  for (const request of ['赵敏 · 差旅申请', '王小明 · 请假', '林子涵 · 采购申请', '没有的申请']) {
    await zhang.post('workbench/answered', { request });
  }
  expect(await badge()).toBe('0');
});

it('reminds the user of a message that he has put aside, once', async () => {
  const zhang = await server.login(SAMPLE.account);
  // The content travels as Base64. btoa takes only Latin-1 characters, so the text is in English
  // here.
  const msg = { sender_uid: wu.uid, msg_content: btoa('{"dt":[{"txt":{"v":"Call me"}}]}') };
  // The reminder is due at once, so the test needn't wait for a later time.
  const remind_at = String(server.world.now());
  const { datas } = await zhang.post('dealLater/add', {
    conv_type: '1',
    conv_id: wu.uid,
    msg,
    remind_at,
  });
  expect(datas).toMatchObject({ remind_at });
  const { messages } = withApp(server.world, CALENDAR, SAMPLE.uid);
  const isReminder = ({ body }: { body: string }) => body.includes('提醒 · 吴婷：Call me');
  await vi.waitUntil(() => messages.some(isReminder), { timeout: 10_000 });
  // A repeated reminder would come only after the first one, so the test goes on watching for a
  // while before it counts.
  await new Promise((done) => setTimeout(done, 1500));
  expect(messages.filter(isReminder)).toHaveLength(1);
});
