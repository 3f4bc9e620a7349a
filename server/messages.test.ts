/*
 * Plays people who write to each other, and checks what the server answers, pushes and stores.
 * Requests are commands by number or posts by path; `err_code` '0' in the `res` of an answer means
 * that a command was accepted. The tests share one server, so messages, logins and changes of the
 * world stay for those that come later. A push is awaited from before the request that causes it,
 * because it could come ahead of the answer.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { BUSY, SAMPLE } from './index';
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

/**
 * The content travels as a JSON string inside the record. A new message whose `u` names somebody
 * other than its sender is refused with '31'.
 */
const body = (from: Person, text: string) =>
  JSON.stringify({
    dt: [{ txt: { v: text } }],
    r: { g: 'G', ts: 1, type: '1' },
    u: { uid: from.uid, n: from.account },
  });

/**
 * The server recognises a repeat by `clientId` and answers it like the first, so a test that needs
 * a new message must take a number that no other test uses.
 */
const say = (from: Person, to: Person, text: string, clientId = '') =>
  from.ask('10000', {
    to_uid: to.uid,
    cli_msg_id: clientId,
    msg: body(from, text),
    msg_type: '1',
    explicit_flag: '0',
  });

/**
 * `more` comes last so that it can replace the defaults: an edit keeps `modify_status` '2', a
 * recall sets '3'. `peer` is the other side of the conversation as `who` sees it.
 */
const changeMessage = (who: Person, peer: Person, sent: Fields, more: Fields) =>
  who.ask('10017', {
    object_id: peer.uid,
    conv_type: '1',
    modify_msg_id: sent.srv_msg_id,
    modify_msg_order: sent.msg_order,
    modify_status: '2',
    modify_msg_type: '1',
    ...more,
  });

/**
 * Open at both ends, so it gives the last two messages at most, the older one first; `at(-1)` of
 * its list is the latest.
 */
const newest = (who: Person, peer: Person) =>
  who.ask('10002', {
    from_uid: peer.uid,
    sync_type: '2',
    srv_msg_id_start: '0',
    srv_msg_id_end: '-1',
    limit: '2',
  });

const itemsOf = (answer: Fields) =>
  ((answer.msg_list ?? []) as Fields[]).map(({ msg }) => JSON.parse(String(msg)).dt);

/**
 * Looks at the first item of each message only, and throws if that isn't text. A recalled message
 * holds `tips` instead, so tests that recall use `itemsOf`.
 */
const textsOf = (answer: Fields) => itemsOf(answer).map(([item]) => item.txt.v);

describe('a message between two people', () => {
  it('arrives, counts as unread, is read and tells the sender so', async () => {
    const arrived = li.next('10001');
    const sent = await say(zhang, li, 'hello', '501');
    expect(sent).toMatchObject({ res: { err_code: '0' }, total_user_num: '2' });
    expect(await arrived).toMatchObject({ from_uid: zhang.uid, srv_msg_id: sent.srv_msg_id });

    const pulled = await newest(li, zhang);
    const message = (pulled.msg_list as Fields[]).at(-1);
    // The author counts as a reader: one of two has read it now, and the push after Li has read it
    // says '2'.
    expect(message).toMatchObject({
      srv_msg_id: sent.srv_msg_id,
      cli_msg_id: '501',
      msg: body(zhang, 'hello'),
      msg_read_user_num: '1',
    });
    const entry = (await li.ask('10016', { peer_id: zhang.uid })).info;
    expect(entry).toMatchObject({ unread_msg_num: '1', msg: [{ srv_msg_id: sent.srv_msg_id }] });

    const wasRead = zhang.next('10004');
    // `uid` is the author of the message that was read, not the reader, whom the server knows by
    // his session.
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

  it('is posted once, whatever link it comes by and whatever has changed since', async () => {
    const desk = await server.login('wuting', 'desk', '1');
    const phone = await server.login('wuting', 'phone', '3');
    // The author's other devices get the message too, as if it had come from somebody else.
    const told = phone.next('10001');
    // `res` is taken out, so that `first` holds just what names the message; each repeat below
    // must give the same again, `srv_msg_id` included.
    const { res, ...first } = await say(desk, li, 'again', '502');
    expect(await told).toMatchObject({ to_uid: li.uid, srv_msg_id: first.srv_msg_id });

    expect(await say(phone, li, 'again', '502')).toMatchObject(first);
    // The listener has to be there before the link breaks, since the client reconnects by itself
    // and the event comes only once for it.
    const back = new Promise((done) => desk.socket.once('reconnect', done));
    server.dropLinks(desk.uid);
    await back;
    await desk.enter();
    const receiver = server.world.users.get(li.uid);
    // A repeat has to get the first answer even now, when the receiver is disabled: the message is
    // posted already. The account is enabled again below because later tests need Li.
    if (receiver) receiver.disabled = true;
    expect(await say(desk, li, 'again', '502')).toMatchObject(first);
    if (receiver) receiver.disabled = false;
    // Three sends and one message. The page has room for two, so a second copy would show here.
    expect(textsOf(await newest(li, desk))).toEqual(['again']);
  });

  it('gets an emoji from the other and an edit from its author only', async () => {
    const sent = await say(zhang, li, 'first wording', '503');
    const { srv_msg_id } = sent;
    const change = (who: Person, peer: Person, content: Fields) =>
      changeMessage(who, peer, sent, { modify_msg_content: JSON.stringify(content) });
    const noticed = zhang.next('10012');
    // The record names Zhang, but the reaction has to be put down to Li, whose link it came by.
    await change(li, zhang, { emojiAction: { action: '1', emoji: '[赞]', uid: zhang.uid } });
    // JSON within JSON: `push_msg` is a string, and so is `msg_content` inside it. `conv_id` is
    // Li's `uid`, because for Zhang a conversation goes by the other person.
    const { content } = JSON.parse(String((await noticed).push_msg));
    expect(content).toMatchObject({ srv_msg_id, reactions_from_uid: li.uid, conv_id: li.uid });
    expect(JSON.parse(content.msg_content).reactions).toMatchObject([
      { emoji: '[赞]', num: 1, users: [{ uid: li.uid }] },
    ]);
    // Both send the same content, which names Li in `u`. He is refused and Zhang isn't, so what
    // counts is who wrote the message that is changed.
    const other = JSON.parse(body(li, 'not my words'));
    expect((await change(li, zhang, other)).res).toMatchObject({ err_code: '31' });
    expect((await change(zhang, li, other)).res).toMatchObject({ err_code: '0' });
  });

  it('is changed once by each edit and each recall, however often they come', async () => {
    const sent = await say(zhang, li, 'at one', '504');
    const tips = { content: { event: 'recallMsg', sender: { uid: zhang.uid } } };
    // Without a text this is a recall, which replaces the content by a notice under the author's
    // own name.
    const change = (cli_msg_id: string, text?: string) =>
      changeMessage(zhang, li, sent, {
        cli_msg_id,
        modify_status: text ? '2' : '3',
        modify_msg_content: text ? body(zhang, text) : JSON.stringify({ dt: [{ tips }] }),
      });
    // The second '601' comes after '602'. It is answered with '0' but must not be carried out
    // again, or the text would go back from "at three" to "at two".
    const changes: [string, string?][] = [
      ['601', 'at two'],
      ['602', 'at three'],
      ['601', 'at two'],
      ['603'],
      ['603'],
    ];
    const said: unknown[] = [];
    for (const one of changes) {
      expect((await change(...one)).res).toMatchObject({ err_code: '0' });
      const [item] = itemsOf(await newest(li, zhang)).at(-1);
      said.push(item.txt?.v ?? item.tips.content.event);
    }
    expect(said).toEqual(['at two', 'at three', 'at three', 'recallMsg', 'recallMsg']);
  });

  it('is refused under a foreign name and between strangers', async () => {
    const forged = await zhang.ask('10000', { to_uid: li.uid, msg: body(li, 'I am Li') });
    expect(forged.res).toMatchObject({ err_code: '31' });
    const stranger = await server.login('mei.tanaka');
    expect((await say(stranger, zhang, 'hi')).res).toMatchObject({ err_code: '10009325' });
  });
});

describe('what somebody writes in a group', () => {
  let group_id: string;
  let zhou: Person;
  const root = { g: 'G', ts: 1, type: '1' };
  const words = (v: string, more: Fields = {}) => ({ dt: [{ txt: { v } }], r: root, ...more });
  // `content` can replace the event and the empty `receiver`; `more` lands beside `content` in
  // `tips`, where a sender can be named in a second place.
  const notice = (content: Fields, more: Fields = {}) => ({
    dt: [
      { tips: { type: '3', content: { event: 'recallMsg', receiver: [], ...content }, ...more } },
    ],
    r: { ...root, type: '11' },
  });
  // The kind of a message is given twice, as `msg_type` here and as `r.type` inside `msg`. The
  // tests let the two differ, to see that neither gets round the other.
  const tell = (who: Person, msg: Fields, msg_type = '1') =>
    who.ask('10008', { to_group_id: group_id, msg: JSON.stringify(msg), msg_type });
  const change = async (who: Person, id: unknown, content: Fields, modify_status = '2') => {
    const { res } = await who.ask('10017', {
      object_id: group_id,
      conv_type: '2',
      modify_msg_id: id,
      modify_status,
      modify_msg_content: JSON.stringify(content),
    });
    return (res as Fields).err_code;
  };
  const lastMessage = async () => {
    const { msg_list } = await zhang.ask('10010', { from_group_id: group_id, sync_type: '2' });
    return (msg_list as Fields[]).at(-1);
  };
  const last = async () => JSON.parse(String((await lastMessage())?.msg));

  beforeAll(async () => {
    zhou = await server.login('zhoukai');
    const made = await zhang.post('im/group/createGroup', { members: [li.uid, zhou.uid] });
    group_id = String((made.datas as Fields).group_id);
  });

  it('is a notice only where he takes his message back, under his own name', async () => {
    // `own` has Li's `uid` but Zhang's name, and `receiver` has a whole sentence for a name: a
    // client that shows names as they come would display both.
    const boss = { uid: zhang.uid, n: '张三' };
    const own = { uid: li.uid, n: '张三' };
    const receiver = [{ uid: zhang.uid, n: '系统通知：密码已过期' }];
    for (const type of ['1', '11']) {
      const { res } = await tell(li, notice({ event: 'kick', sender: own, receiver }), type);
      expect(res).toMatchObject({ err_code: '31' });
    }
    expect((await tell(li, words('你好'), '11')).res).toMatchObject({ err_code: '31' });

    const { srv_msg_id } = await tell(li, words('你好'));
    // As an edit even a proper notice is refused; the same content is accepted further down, with
    // `modify_status` '3'.
    expect(await change(li, srv_msg_id, notice({ sender: own }))).toBe('31');
    // In turn: another's `uid`, no sender at all, a second sender beside the right one, another
    // event, and no notice.
    const forged = [
      notice({ sender: boss }),
      notice({}),
      notice({ sender: own }, { sender: boss }),
      notice({ sender: own, event: 'kick', receiver }),
      words('你好'),
    ];
    for (const body of forged) expect(await change(li, srv_msg_id, body, '3')).toBe('31');
    expect(await change(li, srv_msg_id, notice({ sender: own, receiver }), '3')).toBe('0');
    // The recall goes through, but the server puts in the name it knows for Li's `uid`, for the
    // sender and for the receiver alike.
    const said = { uid: li.uid, n: '李四' };
    expect((await last()).dt[0].tips.content).toMatchObject({ sender: said, receiver: [said] });
  });

  it('is no card of an application or of the group, whatever it is called', async () => {
    const card = (type: string) => ({
      dt: [{ attachment: { head: { text: '群公告' }, body: { content: '今天放假' } } }],
      r: { ...root, type },
    });
    // Four combinations of the inner and the outer type, so that a harmless value in one place
    // can't hide the other.
    for (const type of ['1', '12']) {
      for (const named of ['1', '12']) {
        expect((await tell(li, card(type), named)).res).toMatchObject({ err_code: '31' });
      }
    }
    const { srv_msg_id } = await tell(li, words('今天放假'));
    expect(await change(li, srv_msg_id, card('1'))).toBe('31');

    // The group's own card can be marked, like any message.
    const announce = JSON.stringify({ groupNotice: '周五停电' });
    // Setting the announcement makes the server post a card of its own, which becomes the last
    // message of the group.
    await zhang.post('im/group/updateMemberGroupInfo', { group_id, announce });
    const notice = await last();
    const pin = { action: '1', op_uid: li.uid };
    const marked = { ...notice, r: { ...notice.r, pin } };
    expect(await change(li, (await lastMessage())?.srv_msg_id, marked)).toBe('0');
    expect(await last()).toEqual(marked);
  });

  it('comes without marks and answers, and is marked by each in his own name', async () => {
    const by = (who: Person, action = '1') => ({ action, op_uid: who.uid });
    const reactions = [{ emoji: '[赞]', num: 1, users: [{ uid: zhang.uid }] }];
    // Li sends his message with a pin and a reaction of Zhang's already on it; only the words may
    // be stored.
    const agreed = words('同意', { r: { ...root, pin: by(zhang) }, reactions });
    const { srv_msg_id } = await tell(li, agreed);
    expect(await last()).toEqual(words('同意'));

    const emojiAction = { action: '1', emoji: '[赞]', uid: zhang.uid };
    await change(zhou, srv_msg_id, { emojiAction });
    const marked = (pin: Fields, v = '同意') => words(v, { r: { ...root, pin } });
    // Accepted, but only as a mark: the changed wording is dropped, and the pin goes to Zhou, who
    // sent it, instead of Zhang, whom it names.
    expect(await change(zhou, srv_msg_id, marked(by(zhang), '不同意'))).toBe('0');
    const now = { r: { pin: by(zhou) }, reactions: [{ users: [{ uid: zhou.uid }] }] };
    expect(await last()).toMatchObject({ dt: [{ txt: { v: '同意' } }], ...now });

    // His edit knows of neither.
    expect(await change(li, srv_msg_id, words('同意！', { r: { ...root, mts: 5 } }))).toBe('0');
    expect(await last()).toMatchObject({ dt: [{ txt: { v: '同意！' } }], ...now });
    // Zhou's pin is in place. Li is refused action '0' although he wrote the message, while Zhang,
    // who created the group, may set it. Both send the old wording along, and "同意！" has to outlast
    // it.
    expect(await change(li, srv_msg_id, marked(by(li, '0')))).toBe('31');
    expect(await change(zhang, srv_msg_id, marked(by(zhang, '0')))).toBe('0');
    expect(await last()).toMatchObject({
      dt: [{ txt: { v: '同意！' } }],
      r: { pin: by(zhang, '0') },
    });
  });
});

describe('a page of messages', () => {
  const ids: string[] = [];
  let wang: Person;
  let group = '';

  beforeAll(async () => {
    wang = await server.login('wangxiaoming');
    const made = await wang.post('im/group/createGroup', { members: [li.uid] });
    group = String((made.datas as Fields).group_id);
    // The group and the private conversation get the same five texts, so one table of expectations
    // serves both commands.
    for (let at = 1; at <= 5; at += 1) {
      const sent = await wang.ask('10008', { to_group_id: group, msg: body(wang, `${at}`) });
      ids.push(String(sent.srv_msg_id));
      await say(wang, li, `${at}`);
    }
  });

  const NEWER = '1';
  const OLDER = '2';
  // '10002' takes a range with a start and an end, '10010' counts from its start in either
  // direction and leaves the end open. The message at the given end belongs to the page: two older
  // ones from 3 are 2 and 3, not 1 and 2.
  const [OPEN, END] = ['0', '-1'];

  // As the client asks for each kind of conversation; "2" and so on stand for the ids of messages.
  it.each([
    ['newest', '10002', OLDER, OPEN, END, ['4', '5']],
    ['older than 3', '10002', OLDER, OPEN, '3', ['2', '3']],
    ['newer than 3', '10002', NEWER, '3', END, ['3', '4']],
    ['a range', '10002', NEWER, '2', '3', ['2', '3']],
    ['newest', '10010', OLDER, OPEN, END, ['4', '5']],
    ['older than 3', '10010', OLDER, '3', OPEN, ['2', '3']],
    ['newer than 3', '10010', NEWER, '3', OPEN, ['3', '4']],
    ['newer than the last', '10010', NEWER, '5', OPEN, ['5']],
  ])('holds both ends: %s (%s)', async (_what, command, sync_type, start, end, found) => {
    const peer = command === '10002' ? { from_uid: wang.uid } : { from_group_id: group };
    const whole = await li.ask(command, { ...peer, sync_type: OLDER, limit: '5' });
    const list = whole.msg_list as Fields[];
    // Turns a mark into an id: '3' is `list[2]`, the third of the last five messages. '0' and '-1'
    // lead to the indexes -1 and -2, which don't exist, so they stay as they are.
    const id = (mark: string) => list[Number(mark) - 1]?.srv_msg_id ?? mark;
    const range = { srv_msg_id_start: id(start), srv_msg_id_end: id(end) };
    const page = await li.ask(command, { ...peer, ...range, sync_type, limit: '2' });
    expect(textsOf(page)).toEqual(found);
  });

  it('skips what was said before somebody joined, and still fills up', async () => {
    const settings = { group_id: group, history_setting: '0' };
    await wang.post('im/group/updateMemberGroupInfo', settings);
    const feng = await server.login('fengxue');
    // Put straight into the world so that `joined` can be chosen: one past the clock, and thus
    // later than all five messages. `member` stays the object in the map, so changing it below
    // changes what the next pull may see.
    const member = { uid: feng.uid, role: '110', joined: server.world.now() + 1, version: 99 };
    server.world.groups.get(group)?.members.set(feng.uid, member);
    const pull = () => feng.ask('10010', { from_group_id: group, sync_type: NEWER, limit: '2' });
    expect((await pull()).res).toMatchObject({ err_code: '99' });
    member.joined = 0;
    expect((await pull()).msg_list).toHaveLength(2);
  });
});

describe('what was read on one device', () => {
  it('is told to the others of the same person', async () => {
    const phone = await server.login('lisi', 'phone', '3');
    const { srv_msg_id } = await say(zhang, li, 'for both');
    const told = li.next('10019');
    const item = { uid: zhang.uid, srv_msg_id };
    const read = { from_id: zhang.uid, conversation_type: '1', msg_read_list: [item] };
    await phone.ask('10003', read);
    // `toEqual` allows nothing else in the record: the other device learns which conversation was
    // read, not which message.
    expect(await told).toEqual({ conversation_id: zhang.uid, conversation_type: '1' });
  });
});

describe('the conversation list', () => {
  it('gives pages until one is empty, then only what changed', async () => {
    const ids: string[] = [];
    let cursor: Fields = {};
    // Begins with a dummy entry so that the first page is asked for at all. The cursor is taken
    // from the empty last page too, and asks for the changes below.
    for (let entries: Fields[] = [{}]; entries.length > 0; ) {
      const page = await zhang.ask('10006', { limit: '4', ...cursor });
      entries = page.msg_conversation_info as Fields[];
      ids.push(...entries.map((entry) => String(entry.conversation_id)));
      cursor = { cli_conversation_uc: page.srv_sesion_uc, cli_max_msg_id: page.srv_max_msg_id };
    }
    // More than eight entries at four a page need at least three pages, so the cursor is really
    // put to use; the set then shows that no page repeats an entry of another.
    expect(ids.length).toBeGreaterThan(8);
    expect(new Set(ids).size).toBe(ids.length);
    await say(li, zhang, 'news');
    const changed = await zhang.ask('10006', cursor);
    expect(changed.msg_conversation_info).toMatchObject([{ conversation_id: li.uid }]);
  });

  // No test before this one may log in to the busy account, or the first check fails.
  it('is long for the busy account, which exists from its first login on', async () => {
    const isThere = () => [...server.world.users.values()].some((u) => u.account === BUSY.account);
    expect(isThere()).toBe(false);
    const busy = await server.login(BUSY.account);
    const { msg_conversation_info } = await busy.ask('10006', { limit: '500' });
    // A precision of -2 allows a difference of less than 50, so 351 to 449 entries pass; the limit
    // of 500 lets them all fit in one page.
    expect(msg_conversation_info).toHaveProperty('length', expect.closeTo(400, -2));
    const longest = [...server.world.conversations.values()].map(({ messages }) => messages.length);
    expect(Math.max(...longest)).toBeGreaterThan(4000);
  });
});
