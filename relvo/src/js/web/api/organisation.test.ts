/*
 * Calls the `contacts` and `cloudContacts` methods of a started client against its test server,
 * and checks both the answer and the requests it cost. A test queues what a command is to answer,
 * makes the call, then compares the result with the server's record of requests. Client and server
 * are started once and shared, while the record is emptied before each test, so it holds one
 * test's traffic.
 */
import { range } from 'lodash-es';
import type { RunningServer } from 'server';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { startClient, stopClient } from '../../../../test/client';
import type { InitSockets } from '../../entry';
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
const FAILED = { err_code: '31', err_msg: 'refused' };
/**
 * Both ends are included, though `range` leaves out its end: idsOf(41, 44) gives '41', '42', '43'
 * and '44'.
 */
const idsOf = (from: number, to: number) => range(from, to + 1).map(String);
const deptsOf = (ids: string[]) => ({ depts: ids.map((dept_id) => ({ dept_id, datas: [] })) });

describe('departments', () => {
  it('are asked for until the server has told of all', async () => {
    // Queued in the order of the requests: the first asks for 21 to 45 and is told of 21 to 40
    // only, the second gets 1 to 20, and the third asks again for the rest, 41 to 45.
    const answers = [idsOf(21, 40), idsOf(1, 20), idsOf(41, 44)];
    for (const ids of answers) server.answerOnce('2004', deptsOf(ids));
    const answer = await io.contacts.GoGetDeptInfo({ dept_ids: idsOf(1, 45), mask: ['dept_name'] });
    // Matching an array also compares its length, so a fourth request would fail here, although
    // the server has told nothing of 45.
    expect(sentTo('2004')).toMatchObject([
      { dept_ids: idsOf(21, 45), mask: '4' },
      { dept_ids: idsOf(1, 20) },
      { dept_ids: idsOf(41, 45) },
    ]);
    const depts = records(answer.depts);
    expect(depts.map(({ dept_id }) => dept_id)).toEqual(idsOf(1, 44));
    expect(depts[0]).toEqual({ dept_id: '1', datas: { dept_name: '' } });
  });

  it('fail with the first ones only, and tell a callback of each request', async () => {
    const told: unknown[] = [];
    // With 21 ids there are two requests again. The failure goes to the first one sent, whose
    // callback gets no departments; the answer as a whole still succeeds, because the request for
    // the leading ids does.
    server.answerOnce('2004', FAILED);
    server.answerOnce('2004', deptsOf(['1']));
    const query = { dept_ids: idsOf(1, 21) };
    const answer = await io.contacts.GoGetDeptInfo(query, ({ depts }) => told.push(depts));
    expect(answer).toMatchObject({ res: { err_code: '0' }, depts: [{ dept_id: '1' }] });
    expect(told).toEqual([undefined, answer.depts]);
  });

  it.each([
    [{ showDepartmentNumbers: true }, ['2004', '2009', '2013']],
    [{ showDepartmentNumbers: true, sceneName: 'contacts_ferrow' }, ['2004', '2009']],
    [{}, ['2009', '2013']],
  ])('of a user come with what the screen shows (%o)', async (options, expected) => {
    const { dept_list } = await io.contacts.GoGetUserDeptList(options);
    expect(server.requests.map(({ name }) => name).sort()).toEqual(expected);
    const [dept] = records(dept_list);
    const text = '明远科技-产品研发中心-客户端部-桌面端组(高级工程师)';
    expect(dept?.pos_text).toBe(expected.includes('2013') ? text : undefined);
    expect(dept?.dept_mem_num).toBe(expected.includes('2004') ? '4' : undefined);
  });
});

describe('the organisation tree', () => {
  const dept = (dept_id: string, order: string) => ({
    type: '1',
    order,
    hide_flag: '0',
    sync_data: { dept_data: { dept_id } },
  });
  const user = (uid: string, order: string, more = {}) => ({
    type: '2',
    order,
    hide_flag: '0',
    sync_data: { user_data: { uid } },
    ...more,
  });
  // Only the first four entries may appear: the three for user 6 are hidden, lack a hide_flag or
  // name no user. The orders '9' and '10' tell sorting by number from sorting by text, which would
  // put '10' first.
  const datas = [
    dept('71', '10'),
    dept('72', '9'),
    user('7', 'last'),
    user('5', '2'),
    user('6', '1', { hide_flag: '1' }),
    user('6', '1', { hide_flag: undefined }),
    user('6', '1', { sync_data: {} }),
  ];
  // Reads the id of a user or a department alike, as the first value of the first object in
  // sync_data; the id must therefore stay the first property there.
  const idOf = ({ sync_data }: Rec) => Object.values(Object.values(Object(sync_data))[0] ?? {})[0];

  it('shows users before departments, in their order and with their details', async () => {
    server.answerOnce('2006', { datas, other_cid: '', res: { cid: '22' } });
    server.answerOnce('2004', { depts: [{ dept_id: '72', datas: [] }, { dept_id: '99' }] });
    server.answerOnce('2008', { users: [{ uid: '5', datas: [] }] });
    const query = { ids: '0', sceneName: 'contacts_ferrow' };
    const rows = records((await io.contacts.GoGetCorpData(query)).datas);
    expect(rows.map(idOf)).toEqual(['5', '7', '72', '71']);
    // Orders come back as numbers. 'last' gives NaN, and user 7 still stands behind user 5 and
    // before the departments.
    expect(rows.map(({ order }) => order)).toEqual([2, Number.NaN, 9, 10]);
    expect(rows).toMatchObject([
      { other_cid: '22', user_datas: { uid: '5' } },
      {},
      { dept_datas: { dept_name: '' } },
      {},
    ]);
    expect(sentTo('2006')).toMatchObject([{ ids: ['0'], type: '0', info: '0' }]);
    expect(sentTo('2008')).toMatchObject([{ uids: ['7', '5'], if_dept_list: '1' }]);
  });

  // `info` chooses the look-ups that follow the tree itself: '1' departments, '2' users, '3'
  // neither.
  it.each([
    ['1', ['2004', '2006']],
    ['2', ['2006', '2008']],
    ['3', ['2006']],
  ])('looks up only what is wanted (%s)', async (info, expected) => {
    server.answerOnce('2006', { datas });
    await io.contacts.GoGetCorpData({ info, sceneName: 'contacts_ferrow' });
    expect(server.requests.map(({ name }) => name).sort()).toEqual(expected);
  });

  it('fails with its look-ups, so that half of it never passes for the whole', async () => {
    server.answerOnce('2006', { datas });
    server.answerOnce('2004', FAILED);
    const answer = await io.contacts.GoGetCorpData({ ids: ['0'] });
    // The code is that of the failed look-up, 31, but the message is another than the 'refused'
    // that the server sent.
    expect(answer.res).toMatchObject({ err_code: '31', err_msg: '数据获取失败' });
  });
});

it.each([
  [{ sceneName: 'contacts_ferrow' }, ['2001']],
  [{ showCompanyNumbers: true }, ['2001', '2004', 'file/get']],
])('completes organisations as far as the screen shows them (%o)', async (options, expected) => {
  const logo = { mask: '16', mask_value: { value_64: 'f1' } };
  server.answerOnce('2001', { corps: [{ cid: '22', datas: [logo] }] });
  server.answerOnce('2004', { depts: [{ datas: [{ mask: '128', mask_value: { v: '7' } }] }] });
  const query = { cids: ['22'], mask: ['cn_name', 'logo'], ...options };
  const [corp] = records((await io.contacts.GoGetCorpInfo(query)).corps);
  // The logo has bit 16, as in the queued record, which leaves 4 for cn_name: 16 + 4 = 20.
  expect(sentTo('2001')).toMatchObject([{ mask: '20' }]);
  expect(server.requests.map(({ name }) => name).sort()).toEqual(expected);
  const counts = { dept_mem_num: '7', fdept_disabled_num: '' };
  expect(corp).toMatchObject({
    data: { logo: 'f1' },
    ...('showCompanyNumbers' in options && counts),
  });
});

describe('external contacts', () => {
  it('are listed as users, or as little as is known of them', async () => {
    const entry = (exuid: string) => ({ datas: [{ mask: '2', mask_value: { value_64: exuid } }] });
    // The queued '2008' answer tells of user 6 alone. Entry 5 therefore keeps just its exuid, the
    // one without an exuid gets an empty one, and 6 becomes a user record.
    server.answerOnce('2015', { users: [entry('5'), { uid: '9', datas: [] }, entry('6')] });
    server.answerOnce('2008', { users: [{ uid: '6', datas: [] }] });
    const query = { mask: ['exuid', 'verify_status'], sceneName: 'contacts_ferrow' };
    const { datas } = await io.cloudContacts.GoGetUserList(query);
    expect(sentTo('2015')).toMatchObject([{ mask: '18', client_uc: '0', verify_status: '0' }]);
    expect(datas).toMatchObject([{ exuid: '5' }, { exuid: '' }, { uid: '6', account: '' }]);
  });

  it('are told from colleagues and strangers among those who are found', async () => {
    const answer = await io.cloudContacts.GoSearchCorpsUser({ keyword: 'emma' });
    expect(answer.datas).toMatchObject([
      { total: '1', hits: [{ is_external_user: '1', is_one_company: '0' }] },
    ]);
    expect(sentTo('2008')).toMatchObject([{ mask: '1', if_dept_list: '0' }]);

    server.requests.splice(0);
    const nobody = { target_cid: io.cid, keyword: 'nobody at all', size: 0 };
    expect(await io.cloudContacts.GoSearchCorpUser(nobody)).toMatchObject({ datas: { hits: [] } });
    // A size of 0 is sent as '0' and not taken for a missing one. Without hits no user is looked
    // up, so there is a single request.
    expect(server.requests).toMatchObject([{ data: { size: '0', from: '0' } }]);
  });
});
