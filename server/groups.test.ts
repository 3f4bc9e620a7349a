/*
 * Takes a group through its life on a test server, from creation to dismissal, as seen by three
 * logged-in users. The tests share the server, the logins and the `id` that the first one sets, so
 * they depend on their order and can't run singly. The second removes `wang`, and the later ones
 * count on his being outside. The last test makes a group of its own, as the shared one is
 * dismissed by then.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { SAMPLE } from './index';
import { type Fields, type Person, startTestServer, type TestServer } from './testing';
import { isContact } from './world/contacts';
import { inGroup } from './world/messages';

let server: TestServer;
let zhang: Person;
let li: Person;
let wang: Person;
let id: string;

beforeAll(async () => {
  server = await startTestServer();
  zhang = await server.login(SAMPLE.account);
  li = await server.login('lisi');
  wang = await server.login('wangxiaoming');
});
afterAll(() => server.close());

/**
 * `push_msg` is JSON within the push, and the event with its `datas` lies under `content`.
 */
const eventOf = (push: Fields) => JSON.parse(String(push.push_msg)).content;

/**
 * `held` is the version of the list the client has, `sum` its check on it. The zeros stand for a
 * client that has nothing yet and is sent the whole list.
 */
const members = (who: Person, held = '0', sum = '0') =>
  who.ask('2023', {
    group_id: id,
    client_uc: held,
    uc_verify: sum,
    data_limit: '200',
    mask: '255',
  });

it('makes a group that everybody hears of and finds in the lists', async () => {
  // The waiting starts before the request, because the push may arrive ahead of the answer.
  const told = li.next('10012');
  const made = await zhang.post('im/group/createGroup', { members: [li.uid, wang.uid] });
  const group = made.datas as Fields;
  id = String(group.group_id);
  // Only two members were passed, yet the name has three: the maker is added and comes first.
  expect(group).toMatchObject({ name: '张三、李四、王小明', user_role_type: '104' });
  expect(eventOf(await told)).toMatchObject({ event: '10011', datas: { group_id: id } });
  const { groups } = await li.ask('2025', { begin_id: '0', data_limit: '50' });
  expect(groups).toContainEqual(expect.objectContaining({ group_id: id, mem_type: '110' }));
  expect((await li.ask('10016', { peer_id: id })).info).toMatchObject({ conversation_type: '2' });
});

it('answers member lists by versions', async () => {
  const whole = await members(li);
  expect(whole).toMatchObject({ update_all: '1', continue_type: '0' });
  // The check is the sum of the members' uids: 5, 7 and 9 would give "21". `BigInt` keeps it exact
  // however long the uids are.
  const sum = [zhang, li, wang].reduce((total, { uid }) => total + BigInt(uid), 0n);
  const again = await members(li, String(whole.server_uc), String(sum));
  // Version and sum both fit, so a code comes back in place of a list.
  expect(again.res).toMatchObject({ err_code: '99' });
  // The version is right but the sum is not, so the client's copy can't be relied on and the whole
  // list is sent again.
  const damaged = await members(li, String(whole.server_uc), '1');
  expect(damaged.update_all).toBe('1');

  // Who is removed hears of it himself, although he is no member any more.
  const removed = wang.next('10012');
  await zhang.post('im/group/removeGroupMember', { group_id: id, members: [wang.uid] });
  expect(eventOf(await removed)).toMatchObject({ event: '10015', datas: { quit_type: '1' } });
  // Sent after the removal: `wang` may still ask for the conversation, but must not see what was
  // said without him.
  await zhang.ask('10008', { to_group_id: id, msg: '{"dt":[{"txt":{"v":"among us"}}]}' });
  const { info } = await wang.ask('10016', { peer_id: id });
  expect(JSON.stringify(info)).not.toContain('among us');
  // The sum still includes `wang`, as it has to fit the version the client holds and not the
  // present members. Only then does the server answer with the changes alone.
  const changes = await members(li, String(whole.server_uc), String(sum));
  expect(changes).toMatchObject({
    update_all: '0',
    members: [{ uid: wang.uid, operator_type: '2' }],
  });
});

it('shows a private group to who may have been invited, but not to who was removed', async () => {
  const look = async (who: Person) => who.post('im/group/getMemberGroupInfo', { group_id: id });
  // Not a member, as `in_group` "0" shows, but allowed to see the name. `wang` is refused because
  // he was removed in the test before.
  const feng = await server.login('fengxue');
  const details = { group_id: id, in_group: '0', name: '张三、李四、王小明', announce: '' };
  expect((await look(feng)).datas).toMatchObject(details);
  expect(await look(wang)).toMatchObject({ err_code: '10005004' });
  expect(await look(await server.login('lucas.weber'))).toMatchObject({ err_code: '0' });
  expect(await look(await server.login('mei.tanaka'))).toMatchObject({ err_code: '10005004' });
});

it('shows a new notice to the members, and none that was emptied', async () => {
  // The array grows in place, so it is fetched once, and what an announcement added is whatever
  // lies beyond the earlier length.
  const { messages } = inGroup(server.world, id);
  const announce = async (groupNotice: string) => {
    const before = messages.length;
    const notice = JSON.stringify({ groupNotice });
    const { datas } = await zhang.post('im/group/updateMemberGroupInfo', {
      group_id: id,
      announce: notice,
    });
    // The line that tells of the change comes first, followed by the card if there is one.
    const [line, ...cards] = messages.slice(before);
    // What the client pins is the line.
    expect(datas).toMatchObject({ tips_srv_msg_id: line?.id });
    return cards.map(({ body }) => JSON.parse(body).dt);
  };
  const attachment = { head: { text: '群公告' }, body: { content: '周五停电' } };
  expect(await announce('周五停电')).toEqual([[{ attachment }]]);
  // Emptying the notice still adds the line, but no card.
  expect(await announce('')).toEqual([]);
});

it('gives who comes back his conversation again, though he has deleted it at all his devices', async () => {
  // A second device of the same user, to see that a deletion at one reaches the other and that the
  // return does too.
  const phone = await server.login(wang.account, 'phone', '3');
  const told = phone.next('10019');
  // He was removed earlier and is still outside, which doesn't keep him from deleting the
  // conversation.
  await wang.ask('10007', { conversation_id: id });
  expect(await told).toMatchObject({ conversation_id: id });
  await zhang.post('im/group/addGroupMember', { group_id: id, members: [wang.uid] });
  const { info } = await phone.ask('10016', { peer_id: id });
  expect(info).toMatchObject({ delta_flag: '1', active_flag: '1' });
  // Puts him outside again, since the next test begins with his being refused.
  await zhang.post('im/group/removeGroupMember', { group_id: id, members: [wang.uid] });
});

it('keeps out who is no member, and rights with those who have them', async () => {
  const sent = await wang.ask('10008', { to_group_id: id, msg: '{"dt":[]}' });
  expect(sent.res).toMatchObject({ err_code: '10005004' });
  const code = async (who: Person, path: string, fields: Fields = {}) =>
    (await who.post(`im/group/${path}`, { group_id: id, ...fields })).err_code;
  expect(await code(li, 'dismissGroup')).toBe('10005003');
  // Must precede the next line: the setting is what stops `li`, an ordinary member, from renaming
  // the group.
  expect(await code(zhang, 'updateMemberGroupInfo', { update_group_only: '1' })).toBe('0');
  expect(await code(li, 'updateMemberGroupInfo', { name: '新名字' })).toBe('10005003');
  // From here on `li` can't add members directly, which the next line checks.
  expect(await code(zhang, 'updateMemberGroupInfo', { validate_setting: '1' })).toBe('0');
  expect(await code(li, 'addGroupMember', { members: [wang.uid] })).toBe('10005009');
  // The owner has the right to change this setting, so the code is about the value.
  expect(await code(zhang, 'updateMemberGroupInfo', { validate_setting: '7' })).toBe('10005007');
  const stranger = await server.login('mei.tanaka', 'desk', '1');
  expect(await code(zhang, 'addGroupMember', { members: [stranger.uid] })).toBe('10005020');
  // Naming the owner as inviter doesn't help somebody whom the owner himself couldn't add.
  expect(await code(stranger, 'applyJoinGroup', { inviter_uid: zhang.uid })).toBe('10005003');
  // The owner can't just leave; dismissing the group is open to him. That comes last, for
  // afterwards the group isn't found even by its members.
  expect(await code(zhang, 'quitGroup')).toBe('10005022');
  expect(await code(zhang, 'dismissGroup')).toBe('0');
  expect(await code(li, 'getMemberGroupInfo')).toBe('10005001');
});

it('belongs to its owner’s organisation, also when he is of another', async () => {
  const outside = [...server.world.users.values()].find(
    ({ uid, cid }) => cid !== SAMPLE.cid && isContact(server.world, zhang.uid, uid),
  );
  // Fails with a plain reason if the sample data has no such contact, rather than later on an
  // undefined uid.
  if (!outside) throw new Error('The sample user knows nobody outside');
  const made = await zhang.post('im/group/createGroup', { members: [outside.uid, li.uid] });
  const { group_id } = made.datas as Fields;
  // Reads the organisation from three different answers, so that none of them can lag behind after
  // the transfer. The third is searched as text for the cid.
  const hosts = async () => {
    const record = await li.post('im/group/getMemberGroupInfo', { group_id });
    const listed = await li.ask('2025', { begin_id: '0', data_limit: '50' });
    const info = await li.ask('2021', { group_ids: [group_id], mask: '128' });
    return [
      (record.datas as Fields).host_cid,
      (listed.groups as Fields[]).find((group) => group.group_id === group_id)?.host_cid,
      JSON.stringify(info.groups),
    ];
  };
  expect(await hosts()).toEqual([SAMPLE.cid, SAMPLE.cid, expect.stringContaining(SAMPLE.cid)]);
  const told = li.next('10012');
  // Handing the group to the outside contact moves it to his organisation, and the push to the
  // other member already names the new one.
  await zhang.post('im/group/transferGroup', { group_id, owner_uid: outside.uid });
  expect(eventOf(await told)).toMatchObject({ datas: { host_cid: outside.cid } });
  expect(await hosts()).toEqual([outside.cid, outside.cid, expect.stringContaining(outside.cid)]);
});
