import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { SAMPLE } from './index';
import { type Fields, type Person, startTestServer, type TestServer } from './testing';

let server: TestServer;
let zhang: Person;
let li: Person;

beforeAll(async () => {
  server = await startTestServer();
  zhang = await server.login(SAMPLE.account);
  li = await server.login('lisi');
});
afterAll(() => server.close());

const body = (from: Person, text: string) =>
  JSON.stringify({
    dt: [{ txt: { v: text } }],
    r: { g: 'G', ts: 1, type: '1' },
    u: { uid: from.uid, n: from.account },
  });

const say = (from: Person, to: Person, text: string, clientId = '') =>
  from.ask('10000', {
    to_uid: to.uid,
    cli_msg_id: clientId,
    msg: body(from, text),
    msg_type: '1',
    explicit_flag: '0',
  });

const newest = (who: Person, peer: Person) =>
  who.ask('10002', {
    from_uid: peer.uid,
    sync_type: '2',
    srv_msg_id_start: '0',
    srv_msg_id_end: '-1',
    limit: '2',
  });

describe('a message between two people', () => {
  it('arrives, counts as unread, is read and tells the sender so', async () => {
    const arrived = li.next('10001');
    const sent = await say(zhang, li, 'hello', '501');
    expect(sent).toMatchObject({ res: { err_code: '0' }, total_user_num: '2' });
    expect(await arrived).toMatchObject({ from_uid: zhang.uid, srv_msg_id: sent.srv_msg_id });

    const pulled = await newest(li, zhang);
    const message = (pulled.msg_list as Fields[]).at(-1);
    expect(message).toMatchObject({
      srv_msg_id: sent.srv_msg_id,
      cli_msg_id: '501',
      msg: body(zhang, 'hello'),
      msg_read_user_num: '1',
    });
    const entry = (await li.ask('10016', { peer_id: zhang.uid })).info;
    expect(entry).toMatchObject({ unread_msg_num: '1', msg: [{ srv_msg_id: sent.srv_msg_id }] });

    const wasRead = zhang.next('10004');
    const item = { uid: zhang.uid, srv_msg_id: sent.srv_msg_id };
    await li.ask('10003', {
      from_id: zhang.uid,
      conversation_type: '1',
      msg_read_list: [item],
    });
    expect(await wasRead).toMatchObject({ srv_msg_id: sent.srv_msg_id, read_user_num: '2' });
    const after = (await li.ask('10016', { peer_id: zhang.uid })).info;
    expect(after).toMatchObject({ unread_msg_num: '0' });
  });

  it('is posted once though it is sent twice', async () => {
    const first = await say(zhang, li, 'again', '502');
    expect(await say(zhang, li, 'again', '502')).toMatchObject({ srv_msg_id: first.srv_msg_id });
  });

  it('gets an emoji from the other and an edit from its author only', async () => {
    const { srv_msg_id, msg_order } = await say(zhang, li, 'first wording', '503');
    const change = (who: Person, peer: Person, content: Fields) =>
      who.ask('10017', {
        object_id: peer.uid,
        conv_type: '1',
        modify_msg_id: srv_msg_id,
        modify_msg_order: msg_order,
        modify_status: '2',
        modify_msg_type: '1',
        modify_msg_content: JSON.stringify(content),
      });
    const noticed = zhang.next('10012');
    await change(li, zhang, { emojiAction: { action: '1', emoji: '[赞]', uid: zhang.uid } });
    const { content } = JSON.parse(String((await noticed).push_msg));
    expect(content).toMatchObject({ srv_msg_id, reactions_from_uid: li.uid, conv_id: li.uid });
    expect(JSON.parse(content.msg_content).reactions).toMatchObject([
      { emoji: '[赞]', num: 1, users: [{ uid: li.uid }] },
    ]);
    const other = JSON.parse(body(li, 'not my words'));
    expect((await change(li, zhang, other)).res).toMatchObject({ err_code: '31' });
    expect((await change(zhang, li, other)).res).toMatchObject({ err_code: '0' });
  });

  it('is refused under a foreign name and between strangers', async () => {
    const forged = await zhang.ask('10000', { to_uid: li.uid, msg: body(li, 'I am Li') });
    expect(forged.res).toMatchObject({ err_code: '31' });
    const stranger = await server.login('mei.tanaka');
    expect((await say(stranger, zhang, 'hi')).res).toMatchObject({ err_code: '10009325' });
  });
});

describe('the conversation list', () => {
  it('gives pages until one is empty, then only what changed', async () => {
    const ids: string[] = [];
    let cursor: Fields = {};
    for (let entries: Fields[] = [{}]; entries.length > 0; ) {
      const page = await zhang.ask('10006', { limit: '4', ...cursor });
      entries = page.msg_conversation_info as Fields[];
      ids.push(...entries.map((entry) => String(entry.conversation_id)));
      cursor = { cli_conversation_uc: page.srv_sesion_uc, cli_max_msg_id: page.srv_max_msg_id };
    }
    expect(ids.length).toBe(10);
    expect(new Set(ids).size).toBe(10);
    await say(li, zhang, 'news');
    const changed = await zhang.ask('10006', cursor);
    expect(changed.msg_conversation_info).toMatchObject([{ conversation_id: li.uid }]);
  });
});
