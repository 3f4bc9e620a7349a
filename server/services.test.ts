/*
 * Checks searches, passwords, meetings and portraits through the requests of people who are logged
 * in to one shared test server. Two of them stay logged in throughout, and further ones join where
 * a test needs a third person or a second device. What a test changes, such as messages, groups or
 * the password of `wuting`, stays for those after it. Most answers carry an `err_code`, and
 * searches put their finds under `datas`.
 */
import { createHash } from 'node:crypto';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { SAMPLE, SPECIAL_ACCOUNTS } from './index';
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
 * Searches of people, groups and messages share this shape, so one helper reads them all.
 */
const hitsOf = (answer: Fields) => (answer.datas as Fields).hits as Fields[];

it('refuses what comes without a valid token', async () => {
  const answer = await fetch(`${server.address}/im/user/config`, { method: 'POST' });
  expect(await answer.json()).toMatchObject({ err_code: '10000007' });
});

it('finds people and messages, in one conversation and in all', async () => {
  const people = await zhang.post('cloud/search/alluser', { keyword: 'emma' });
  expect(hitsOf(people)).toMatchObject([
    { name: 'Emma Brown', isOutter: '1', depts: [{ name: expect.any(String) }] },
  ]);
  const inOne = await zhang.post('search/message/single', { to_uid: li.uid, keyword: '302' });
  expect(hitsOf(inOne)).toMatchObject([{ from_uid: li.uid, from_name: '李四' }]);
  const inAll = await zhang.post('v2/search/msg/aggs', { keyword: '三点开始', part_size: '2' });
  // A search through everything groups its finds: each hit is a conversation, with the messages
  // found in it under `part`.
  expect(hitsOf(inAll)).toMatchObject([{ uid: li.uid, part: { hits: [{ from_uid: li.uid }] } }]);
  expect(hitsOf(inOne)[0]).toMatchObject({ to_uid: zhang.uid });
  // A hit in a single conversation names a user as its target and leaves the group field out
  // altogether, rather than sending it empty.
  expect(hitsOf(inOne)[0]).not.toHaveProperty('to_gid');
  const mentions = await zhang.post('search/message/atme');
  expect(hitsOf(mentions)[0]).toMatchObject({ readstatus: '0' });
});

it('finds groups by their members, and people within a department', async () => {
  const groups = await zhang.post('cloud/search/allgroup', { keyword: 'emma' });
  // The highlight stands under `member.name`, which shows that the group was found through a
  // member and not by its own name.
  expect(hitsOf(groups)).toMatchObject([{ highlight: { 'member.name': ['<hi>Emma Brown</hi>'] } }]);
  const { depts } = server.world;
  const design = [...depts.values()].find(({ name }) => name === '设计部');
  const within = async (did: unknown) =>
    hitsOf(await zhang.post('cloud/search/alluser', { keyword: 'zhao', did }));
  // A keyword in Latin letters finds the Chinese name, and the highlight then marks the name as it
  // is written.
  expect(await within([design?.id])).toMatchObject([
    { name: '赵敏', highlight: { 'name.cn': ['<hi>赵敏</hi>'] } },
  ]);
  // The same keyword finds nobody in this other department, so it is `did` that narrows the
  // search.
  expect(await within(['1'])).toEqual([]);
});

it('pages through one conversation from a message on, up and down', async () => {
  const wu = await server.login('wuting');
  const ids: string[] = [];
  for (let at = 0; at < 5; at += 1) {
    // Message 2 comes from the other side and message 1 is of another type, so that each filter
    // below has something to leave out. Of type 4 are 0, 2, 3 and 4.
    const sender = at === 2 ? li : wu;
    const to_uid = sender === wu ? li.uid : wu.uid;
    const msg = JSON.stringify({ dt: [{ txt: { v: `picture ${at}` } }] });
    const sent = await sender.ask('10000', { to_uid, msg, msg_type: at === 1 ? '1' : '4' });
    ids.push(String(sent.srv_msg_id));
  }
  const search = async (fields: Fields) => {
    const answer = await wu.post('search/message/single', { to_uid: li.uid, ...fields });
    const { hits, count, total } = answer.datas as Fields;
    // Turns ids back into the positions in which the messages were sent, so the expectations can
    // be read as plain numbers.
    return [(hits as Fields[]).map((hit) => ids.indexOf(String(hit.svr_msg_id))), count, total];
  };
  const pictures = { msg_type: '4,19', size: '2' };
  // Without a message to start from, the newest come first. The page holds 2 of the 4 that match.
  expect(await search(pictures)).toEqual([[4, 3], '2', '4']);
  // Going up from message 4 leaves it out: 0, 2 and 3 match, and the two newest of them make the
  // page.
  expect(await search({ ...pictures, svr_msg_id: ids[4], up: 'true' })).toEqual([[3, 2], '2', '3']);
  // Above message 2 there are 0 and 1, but 1 has the wrong type.
  expect(await search({ ...pictures, svr_msg_id: ids[2], up: 'true' })).toEqual([[0], '1', '1']);
  // Going down turns the order round: after message 0 come 2, 3 and 4, oldest first, and the page
  // ends at 3.
  expect(await search({ ...pictures, svr_msg_id: ids[0], up: 'false' })).toEqual([
    [2, 3],
    '2',
    '3',
  ]);
  expect(await search({ from_uid: li.uid })).toEqual([[2], '1', '1']);
  // Several senders are joined by commas. With no type asked for, message 1 counts too, which
  // makes 5.
  expect((await search({ from_uid: `${li.uid},${wu.uid}` }))[1]).toBe('5');
});

it('changes a password against the old one and sends other devices off', async () => {
  const person = await server.login('wuting', 'desk', '5');
  const phone = await server.login('wuting', 'phone', '2');
  // Asked for before the password changes, as the notice comes with the change.
  const kicked = phone.next('10024');
  const change = (old: string) =>
    person.post('im/user/resetPwd', {
      reset_type: '2',
      user_info: { old_password: old, new_password: 'Another-1' },
    });
  expect(await change('guess')).toMatchObject({ err_code: '10002012' });
  const { passwordDigest } = server.world.users.get(person.uid) ?? { passwordDigest: '' };
  // The old password is given as its digest, in the form in which the server keeps it.
  expect(await change(passwordDigest)).toMatchObject({ err_code: '0' });
  expect(JSON.parse(String((await kicked).notice))).toMatchObject({ protocol: '1007' });
  expect((await phone.ask('100', {})).res).toMatchObject({ err_code: '126' });
  // The device that made the change stays logged in, while the phone is treated like one that
  // never was.
  expect((await person.ask('100', {})).res).toMatchObject({ err_code: '0' });
});

it('asks a new device for the code sent by SMS', async () => {
  const { passwordDigest } =
    [...server.world.users.values()].find((u) => u.account === SPECIAL_ACCOUNTS.newDevice) ?? {};
  // Repeats the same login from an unknown device, so that only the code differs between the three
  // tries.
  const verify = async (fields: Fields) =>
    zhang.post('v2/login/verifyAccounts', {
      account: SPECIAL_ACCOUNTS.newDevice,
      encrypt_password: passwordDigest,
      client_umid: 'new',
      ...fields,
    });
  expect(await verify({})).toMatchObject({
    err_code: '10000023',
    datas: { phone: expect.stringMatching(/^138/) },
  });
  // A wrong code gets another error than a missing one, so a client can tell asking from refusing.
  expect(await verify({ sms_code: '000000' })).toMatchObject({ err_code: '10002013' });
  expect(await verify({ sms_code: SAMPLE.smsCode })).toMatchObject({ err_code: '0' });
});

it('calls people to a meeting and ends it when only one is left', async () => {
  const invited = li.next('10024');
  const { datas } = await zhang.post('im/conference/create', { media: '1', users: [li.uid] });
  const { content } = JSON.parse(String((await invited).notice));
  expect(content).toMatchObject({ event: '11001', datas: { inviter: zhang.uid, status: '1' } });
  const room = { room_id: (datas as Fields).room_id };
  // Only two people belong to this meeting, so this action of the second leaves one, and the room
  // is gone for him too.
  await li.post('im/conference/action', { ...room, status: '5' });
  expect(await zhang.post('im/conference/ping', room)).toMatchObject({ err_code: '10004305' });
});

it('calls nobody for longer than a minute', async () => {
  // Only these two are replaced, before the call is made, so that its time limit runs on the fake
  // clock. The rest of what the requests need goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const { datas } = await zhang.post('im/conference/create', { media: '1', users: [li.uid] });
    const room = { room_id: (datas as Fields).room_id };
    vi.advanceTimersByTime(59_999);
    expect(await zhang.post('im/conference/ping', room)).toMatchObject({ err_code: '0' });
    // The limit is exactly 60,000 ms: at 59,999 the room still answers, and one more ends it.
    vi.advanceTimersByTime(1);
    expect(await zhang.post('im/conference/ping', room)).toMatchObject({ err_code: '10004305' });
  } finally {
    // Put back even when an expectation fails, as the tests that follow share this process and its
    // server.
    vi.useRealTimers();
  }
});

it('takes only bitmaps as portraits, whichever way they are set', async () => {
  const upload = (path: string, content: BlobPart, fields: Record<string, string> = {}) => {
    const form = new FormData();
    for (const [name, value] of Object.entries(fields)) form.append(name, value);
    // The name can say anything.
    form.append('file', new Blob([content]), 'me.png');
    return zhang.post(path, form);
  };
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg"/>';
  const size = String(drawing.length);
  const md5 = createHash('md5').update(drawing).digest('hex');
  const whole = { md5, size, partition: `bytes=0-${size}` };
  // As an ordinary file the drawing is accepted and gets an id. That lets the test try to make a
  // portrait of it later by naming the id.
  const { fid: avatar } = await upload('file/upload', drawing, whole);
  const made = await zhang.post('im/group/createGroup', { members: [li.uid] });
  const group_id = String((made.datas as Fields).group_id);
  // Two ways send the file itself, and two name the one uploaded before. All four have to end in
  // the same refusal.
  const answers = [
    await upload('file/upload_avatar', drawing),
    await upload('im/group/uploadGroupAvatar', drawing, { group_id }),
    await zhang.post('im/user/update', { avatar }),
    await zhang.post('custom/user/update', { user_info: { avatar } }),
  ];
  expect(answers.map(({ err_code }) => err_code)).toEqual(Array(4).fill('10001017'));

  const photo = server.world.files.get('sample-photo')?.content;
  if (!Buffer.isBuffer(photo)) throw new Error('The sample photo is gone');
  // A real photo goes through by the same path and under the same file name, so the refusals above
  // were due to the content.
  expect(await upload('file/upload_avatar', new Uint8Array(photo))).toMatchObject({
    err_code: '0',
  });
});
