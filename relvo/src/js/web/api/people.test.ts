/*
 * Checks how the client puts a user together from several server commands, how `getData` bundles
 * such questions, and how a notice is heard. Most tests share one client and server: they queue
 * answers, call a method of `io.user`, and compare the result and the recorded requests. The
 * record is emptied before each test, but settings made on the server's world are not undone here,
 * so the order of the tests can matter.
 */
import { type RunningServer, status } from 'server';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { startClient, stopClient } from '../../../../test/client';
import type { InitSockets } from '../../entry';
import { getData } from '../../helpers/get-data';
import type { Rec } from '../../types';
import { records } from '../../util/records';

let server: RunningServer;
let io: InitSockets;

beforeAll(async () => {
  ({ server, io } = await startClient());
});
afterAll(() => stopClient({ server, io }));
beforeEach(() => {
  server.requests.splice(0);
});

const sentTo = (name: string) => server.received(name).map(({ data }) => data);
const FAILED = { err_code: '31' };
/** A field as the server writes it: its bit, and its value. */
const field = (bit: number, value: string) => ({ mask: `${bit}`, mask_value: { value_64: value } });
const [UID, CID, MOBILE, ADDRESS, SHOWN] = [0x1, 0x2, 0x1000, 0x100000, 0x800000];

describe('a user', () => {
  it('comes with picture, organisations, departments and posts', async () => {
    const answer = await io.user.GoGetUserInfoAcc({ account: ['lisi'], if_dept_list: '1' });
    expect(sentTo('2017')).toMatchObject([{ user_mask: '62914303', user_corp_mask: '15' }]);
    const dept_list = [{ pos_text: '明远科技-产品研发中心-客户端部-桌面端组(组长)' }];
    expect(answer.users).toMatchObject([
      {
        name: '李四',
        avatar_url: expect.stringContaining('fid=avatar-'),
        is_external_user: '0',
        is_one_company: '1',
        hide_flag: '0',
        cid: io.cid,
        corp_list: [{ cid: io.cid, name: '明远科技', hide_flag: '0', dept_list }],
        dept_list,
      },
    ]);
  });

  // Each row names a scene and the commands it may cost. The session list does without pictures,
  // contacts need the record alone, the tree adds only the picture, and without a scene all of
  // these are looked up.
  it.each([
    ['sessionList_ferrow', ['2008', '2012', '2014', '2016']],
    ['contacts_ferrow', ['2008']],
    ['tree_ferrow', ['2008', 'file/batch/get_avatar']],
    [undefined, ['2008', '2012', '2014', '2016', 'file/batch/get_avatar']],
  ])('is looked up only as far as the screen shows it (%s)', async (sceneName, expected) => {
    // Addresses are asked for once, so each time the picture is another.
    const datas = [field(UID, '5'), field(0x80, `picture of ${sceneName}`)];
    server.answerOnce('2008', { users: [{ uid: '5', datas }] });
    const isForeign = expected.includes('2014');
    // Tells that user 5 belongs to organisation 9 and not to the client's own, so is_one_company
    // turns to '0' in the rows that ask '2014'; the others don't hear of it and give '1'.
    const user_infos = [{ uid: '5', infos: [{ datas: [field(CID, '9')] }] }];
    if (isForeign) server.answerOnce('2014', { user_infos });
    const { users } = await io.user.GoGetUserInfo({ uids: ['5'], sceneName });
    expect(server.requests.map(({ name }) => name).sort()).toEqual(expected);
    expect(users).toMatchObject([
      { uid: '5', is_one_company: isForeign ? '0' : '1', dept_list: '', hide_flag: '0' },
    ]);
    expect(sentTo('2008')[0]).not.toHaveProperty('sceneName');
  });

  it('has his organisations looked up while his record is on its way', async () => {
    // The record is held back until both look-ups have reached the server. If they waited for the
    // record, neither side could go on, and the test would never get past the wait below.
    const arrive = server.hold('2008');
    // Set up before the call, so that the requests can't go by unnoticed.
    const lookUps = ['2014', '2016'].map((name) => server.next(name));
    const answer = io.user.GoGetUserInfo({ uids: [io.uid], sceneName: 'sessionList_ferrow' });
    await Promise.all(lookUps);
    arrive();
    const corp_list = [{ cid: io.cid, name: '明远科技' }];
    expect((await answer).users).toMatchObject([{ uid: io.uid, is_external_user: '0', corp_list }]);
  });

  it('hides from others what he does not want to show', async () => {
    // Mobile is switched off by the text "0" and address switched on by the number 1. The prefix
    // `user_info.` is gone in the field_show_control of the result.
    const shown = '{"user_info.mobile":"0","user_info.address":1,"mobile":"0"}';
    const datas = [field(MOBILE, '139'), field(ADDRESS, 'Pier 4'), field(SHOWN, shown)];
    // Both users get the same fields, so only being the client's own user explains why one keeps
    // `mobile`.
    const users = ['5', io.uid].map((uid) => ({ uid, datas: [field(UID, uid), ...datas] }));
    server.answerOnce('2008', { users });
    const answer = await io.user.GoGetUserInfo({ sceneName: 'contacts_ferrow' });
    const [other, own] = records(answer.users);
    expect(other).toMatchObject({ address: 'Pier 4', field_show_control: { mobile: '0' } });
    expect(other).not.toHaveProperty('mobile');
    expect(own).toMatchObject({ mobile: '139' });
  });

  it('is there also when nothing more can be found out', async () => {
    // A refusal with code 31 counts as an answer: the user comes without organisations but isn't
    // marked isPartial, as he is after the '500' in the next test.
    for (const command of ['2014', '2016']) server.answerOnce(command, FAILED);
    server.answerOnce('2008', { users: [{ uid: '5', datas: [] }] });
    const { users } = await io.user.GoGetUserInfo({ uids: ['5'], mask: ['uid', 'name'] });
    // What nobody has told is unknown.
    expect(users).toEqual([{ uid: '5', name: '' }]);
  });

  it.each(['2012', '2013', '2014', '2016', 'file/batch/get_avatar'])(
    'is marked where the server has said nothing of a part: %s',
    async (name) => {
      // Names with a slash are HTTP paths, which fail by their status; the others are commands and
      // fail by an err_code.
      const isHttp = name.includes('/');
      const avatar = [field(UID, '5'), field(0x80, `face for ${name}`)];
      server.answerOnce('2008', { users: [{ uid: isHttp ? '5' : io.uid, datas: avatar }] });
      server.answerOnce(name, isHttp ? status(502) : { err_code: '500' });
      const query = { uids: [io.uid], if_dept_list: '1' };
      const partial = await io.user.GoGetUserInfo(query);
      expect(partial.users).toMatchObject([{ isPartial: true }]);
      // The failure was queued for one request. The same query now gives the whole user, which it
      // couldn't if the partial result had been kept.
      const whole = await io.user.GoGetUserInfo(query);
      expect(records(whole.users)[0]).not.toHaveProperty('isPartial');
    },
  );

  it('comes with the name of his organisation however few the server tells at once', async () => {
    // Nothing here takes this limit back, so it stays for the tests that follow. Eight users need
    // three requests, 3 + 3 + 2, as the second call shows.
    server.world.membersAtOnce = 3;
    const uids = [...server.world.users.values()]
      .filter(({ cid }) => cid === io.cid)
      .map(({ uid }) => uid)
      .slice(0, 8);
    const namesOf = async () => {
      const { user_infos } = await io.user.GoGetUserCorpList({ uids });
      return records(user_infos).map(({ infos }) => records(infos)[0]?.name);
    };
    expect(await namesOf()).toEqual(Array(8).fill('明远科技'));
    server.requests.splice(0);
    expect(await namesOf()).toHaveLength(8);
    expect(sentTo('2012').map(({ users }) => records(users).length)).toEqual([3, 3, 2]);
  });

  it('keeps organisations that tell nothing of their members', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    server.answerOnce('2012', { users: [{ uid: io.uid, cid: io.cid }] });
    const { user_infos } = await io.user.GoGetUserCorpList({ uids: [io.uid], mask: ['cid'] });
    expect(user_infos).toEqual([{ uid: io.uid, infos: [{ cid: io.cid }] }]);
  });
});

it('gives copies of records the addresses of their pictures', async () => {
  server.answerOnce('file/batch/get_avatar', { err_code: '0', datas: { f1: 'http://f1' } });
  // Three cases: a picture, an empty one, and no group at all. The address is put beside the icon,
  // and a missing group is created to hold it.
  const list = [{ group: { icon: 'f1', id: 1 } }, { group: { icon: '' } }, {}];
  // A deep copy, since a shallow one would share the `group` objects and hide a change to them.
  const before = structuredClone(list);
  expect(await io.user._getUserAvatarUrls(list, ['group', 'icon'])).toEqual([
    { group: { icon: 'f1', id: 1, avatar_url: 'http://f1' } },
    { group: { icon: '', avatar_url: '' } },
    { group: { avatar_url: '' } },
  ]);
  expect(list).toEqual(before);
});

it('asks once for all that one operation knows, and tells each its part', async () => {
  const asked: [string, Rec][] = [];
  const answerWith = (name: string, answer: Rec) => async (data: Rec) => {
    asked.push([name, data]);
    return { ...answer, res: { err_code: String(answer.code), err_msg: '' } };
  };
  const users = ['a', 'b', 'c'].map((uid) => ({ uid, is_external_user: '0', is_one_company: '1' }));
  // User b is wanted by two parts, and f1 twice by one. The uids merge to a, b, c, d in a single
  // request and the fids to f1, f2; each part then gets back its own ids only, with the field
  // named after the dot.
  const restData = {
    'user.is_external_user': { data: { uids: ['a', 'b'], if_dept_list: '0' } },
    avatar_url: { data: { fids: ['f1', 'f2', 'f1'] } },
    'user.is_one_company': { data: { uids: ['b', 'c', 'd'], if_dept_list: '0' } },
  };
  const GoGetUserAvatarUrls = answerWith('pictures', { code: 0, datas: { f1: 'u' } });
  // Hides the shared `io` of the same name: these calls end in local functions that note what they
  // were asked.
  const io = {
    user: { GoGetUserInfo: answerWith('users', { code: 0, users }), GoGetUserAvatarUrls },
  };
  expect(await getData({ restData, io })).toEqual({
    'user.is_external_user': { a: '0', b: '0' },
    'user.is_one_company': { b: '1', c: '1', d: undefined },
    avatar_url: { f1: 'u' },
  });
  expect(asked).toEqual([
    ['users', { mask: ['uid'], uids: ['a', 'b', 'c', 'd'], if_dept_list: '0' }],
    ['pictures', { fids: ['f1', 'f2'] }],
  ]);

  // A failed user look-up empties both user parts, while the pictures, asked for separately, still
  // arrive.
  const failing = {
    user: { GoGetUserInfo: answerWith('users', { code: 1 }), GoGetUserAvatarUrls },
  };
  expect(await getData({ restData, io: failing })).toEqual({
    'user.is_external_user': {},
    'user.is_one_company': {},
    avatar_url: { f1: 'u' },
  });
});

it('hears what other devices have changed', async () => {
  // Listens before anything is added; a notice that came while the add was awaited would otherwise
  // be missed.
  const heard = new Promise<Rec>((resolve) => io.user.ToDealLaterNotice.once(resolve));
  const { count } = await io.user.GoGetDealLaterCount();
  const msg = { msg_srv_id: '1', msg_content: '' };
  await io.user.GoAddDealLater({ conv_type: 1, conv_id: '2', msg });
  const undo = String(Number(count) + 1);
  expect(await heard).toMatchObject({ push_msg: { content: { datas: { undo } } } });
  const { datas, next_order_id } = await io.user.GoGetDealLaterList();
  expect([(datas as Rec[])[0], next_order_id]).toMatchObject([{ msg }, '0']);
});
