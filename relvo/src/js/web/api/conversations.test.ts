import type { RunningServer } from 'server';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { startClient, stopClient } from '../../../../test/client';
import type { InitSockets } from '../../entry';
import type { Rec } from '../../types';
import { records } from '../../util/records';
import type { NoticeOn } from '../data-handle/notice';

let server: RunningServer;
let io: InitSockets;

beforeAll(async () => {
  ({ server, io } = await startClient());
});
afterAll(() => stopClient({ server, io }));

const next = (event: NoticeOn) => new Promise<Rec>((resolve) => event.once(resolve));
const sentTo = (command: string) => server.received(command).map(({ data }) => data);
const forget = () => server.requests.splice(0);
const FAILED = { err_code: '31', err_msg: 'refused' };

describe('a pull of messages', () => {
  const bodyText = '{"dt":[{"txt":{"v":"same"}}],"r":{"type":1}}';
  const message = (srv_msg_id: string, total?: string, read?: string) => ({
    srv_msg_id,
    msg: bodyText,
    msg_total_user_num: total,
    msg_read_user_num: read,
  });

  it.each([
    ['10002', () => io.single.GoSyncMsg({ from_uid: '1' })],
    ['10010', () => io.group.GoSyncMsg({ group_id: '1' })],
    ['10013', () => io.application.GoSyncMsg({ from_app_id: '1' })],
  ])('is read, put in order, and may be empty (%s)', async (command, pull) => {
    const msg_list = [message('1000', '3', '2'), message('999', '3', '3'), message('998')];
    server.answerOnce(command, { msg_list });
    const { msg_list: list } = await pull();
    expect(list).toMatchObject([
      { srv_msg_id: '998', msg_read_status: '1' },
      { srv_msg_id: '999', msg_read_status: '1' },
      { srv_msg_id: '1000', msg_read_status: '0', msg: { client_dt: [{ val: 'same' }] } },
    ]);
    // Equal texts must not make one body of two: a change of one would show on the other.
    const [first, second] = list as Rec[];
    expect(first?.msg).not.toBe(second?.msg);

    server.answerOnce(command, { err_code: '99' });
    expect(await pull()).toMatchObject({
      res: { err_code: '0' },
      msg_list: [],
      unread_msg_num: '0',
      srv_max_msg_id: '',
    });
  });
});

describe('what an application tells', () => {
  it('comes over HTTP for channels', async () => {
    const msg_content = Buffer.from('{"dt":[{"txt":{"v":"你好"}}]}').toString('base64');
    const datas = [{ srv_msg_id: '2', update_time: '20', msg_content }, { srv_msg_id: '1' }];
    server.answerOnce('im/worktable/getAppMsg', { err_code: '0', datas, timestamp: '5' });
    const answer = await io.application.GoSyncMsgWeb({ from_app_id: '7', srv_msg_id_end: '9' });
    expect(answer).toMatchObject({
      time: '5',
      msg_list: [
        { srv_msg_id: '1', msg: '' },
        { srv_msg_id: '2', msg_time: '20', msg: { client_dt: [{ val: '你好' }] } },
      ],
    });
    expect(sentTo('im/worktable/getAppMsg')).toMatchObject([
      { from_app_id: '7', app_id: '7', srv_msg_id_end: '9', end_msg_id: '9', start_msg_id: '' },
    ]);
    server.answerOnce('im/worktable/getAppMsg', FAILED);
    expect(await io.application.GoSyncMsgWeb({})).toMatchObject({
      ...FAILED,
      res: { err_msg: '' },
      msg_list: [],
    });
  });

  it('keeps its type of conversation in read states', async () => {
    forget();
    await io.application.GoSetMsgReadStatus({ from_id: '1', conversation_type: '1' });
    expect(sentTo('10003')).toMatchObject([{ conversation_type: '3', from_id: '1' }]);
  });
});

describe('a notice of the server', () => {
  const push = (push_msg: string, srv_msg_id = '77', from_app_id = '1') =>
    server.push(io.uid, '10012', { from_app_id, srv_msg_id, push_msg });

  it('is pulled once for all events when it comes empty', async () => {
    forget();
    const datas = { group_id: '5', type: '105' };
    const body = { protocol: '1001', content: { event: '10011', datas } };
    server.answerOnce('10013', { msg_list: [{ srv_msg_id: '77', msg: JSON.stringify(body) }] });
    const heard = next(io.group.ToOtherNotice);
    push('');
    expect(await heard).toMatchObject({
      push_msg: { protocol: '1001', content: { datas: { type: '101', avatar_url: '' } } },
    });
    expect(sentTo('10013')).toMatchObject([
      {
        from_app_id: '1',
        srv_msg_id_start: '77',
        srv_msg_id_end: '77',
        limit: '1',
        sync_type: '1',
      },
    ]);
  });

  it('reaches the events of its protocol', async () => {
    const events = {
      message: io.application.ToMsgNotice,
      vantry: io.application.ToVantryNotice,
      alias: io.application.ToAliasChangeNotice,
      group: io.group.ToOtherNotice,
      pin: io.msg.ToMsgStickNotice,
    };
    const heard: string[] = [];
    for (const [name, event] of Object.entries(events)) event.on(() => heard.push(name));
    const heardOf = async (...args: Parameters<typeof push>) => {
      heard.length = 0;
      push(...args);
      // The next push says that this one has arrived; events may wait for a moment more.
      const last = next(io.sessionList.ToUpdateSessionRead);
      server.push(io.uid, '10019', {});
      await last;
      await new Promise(setImmediate);
      return heard.sort().join();
    };
    expect(await heardOf('{"protocol":6060}')).toBe('message,vantry');
    expect(await heardOf('{"protocol":"6060"}', '1', '5')).toBe('message');
    expect(await heardOf('{"protocol":"15001"}')).toBe('alias,message');
    expect(await heardOf('{"protocol":"13001"}')).toBe('message,pin');
    expect(await heardOf('{"protocol":"1001"}')).toBe('group');
    expect(await heardOf('', '1', '5')).toBe('message');
  });

  it('hands on changed messages decoded, and to-dos parsed', async () => {
    const changed = next(io.application.ToMsgNotice);
    const msg_content = '{"dt":[{"txt":{"v":"new"}}]}';
    push(JSON.stringify({ protocol: '1003', content: { msg_content } }));
    expect(await changed).toMatchObject({
      push_msg: { content: { msg_content: { client_dt: [{ val: 'new' }] } } },
    });

    const todo = next(io.application.ToTodoNotice);
    const content = { event: '140011', datas: '[{"app_id":9}]' };
    server.push(io.uid, '10024', { notice: JSON.stringify({ protocol: '14001', content }) });
    expect(await todo).toMatchObject({ notice: { content: { datas: [{ app_id: '9' }] } } });
  });
});

describe('groups', () => {
  it('are asked for 20 at a time, by one record', async () => {
    forget();
    const ids = Array.from({ length: 45 }, (_, at) => String(at + 1));
    const mask = ['id', 'icon', 'name', 'type', 'host_cid', 'is_public'];
    server.answerOnce('2021', FAILED);
    server.answerOnce('2021', { groups: [{ group_id: '21', datas: [] }] });
    const answer = await io.group.GoGetInfos({ group_ids: ids, mask, sceneName: 'x' });
    expect(answer).toMatchObject({
      res: { err_code: '0' },
      groups: [{ id: '21', name: '', type: '101', avatar_url: '' }],
    });
    const sent = sentTo('2021') as { group_ids: string[]; req: Rec }[];
    expect(sent.map(({ group_ids }) => group_ids.length)).toEqual([20, 20, 5]);
    expect(new Set(sent.map(({ req }) => req.trans_id)).size).toBe(1);
    expect(sent[0]).toMatchObject({ mask: '8388781', _size: '20' });
    expect(sent[0]).not.toHaveProperty('sceneName');
  });

  it('keep a plain notice as text', async () => {
    const datas = [{ mask: '16', mask_value: { value: '[1] plain' } }];
    server.answerOnce('2021', { groups: [{ group_id: '1', datas }] });
    const query = { group_ids: ['1'], sceneName: 'sessionList_ferrow' };
    expect((await io.group.GoGetInfos(query)).groups).toEqual([
      { announce: '[1] plain', type: '101' },
    ]);
    expect(await io.group.GoGetInfos({})).toMatchObject({ groups: [], res: { err_code: '' } });
  });

  it('of the own cloud keep their type, also when nothing else is asked for', async () => {
    const datas = [{ mask: '4', mask_value: { value: '105' } }];
    server.answerOnce('2021', { groups: [{ group_id: io.cid, datas }] });
    const { groups } = await io.group.GoGetInfos({ group_ids: [io.cid], mask: ['type'] });
    expect(groups).toMatchObject([{ type: '105' }]);
  });

  it('are listed over all pages, the last first', async () => {
    forget();
    const page = (ids: string[], begin_id: string, continue_type: string) =>
      server.answerOnce('2025', {
        groups: ids.map((group_id) => ({ group_id, group_type: group_id === '2' ? '101' : '105' })),
        server_uc: '4',
        begin_id,
        continue_type,
      });
    page(['1', '2'], '50', '1');
    page(['3'], '60', '1');
    // A server that goes round in circles is not followed.
    page(['4'], '50', '1');
    server.answerOnce('2030', { groups: [{ group_id: '2', group_name: 'far' }] });
    const { groups } = await io.group.GoGetList();
    expect(groups).toMatchObject([
      { group_id: '4' },
      { group_id: '3' },
      { group_id: '2', group_name: 'far', group_type: '101', avatar_url: '' },
      { group_id: '1' },
    ]);
    expect(sentTo('2025')).toMatchObject([
      { client_uc: '', begin_id: '0', data_limit: '50' },
      { client_uc: '4', begin_id: '50' },
      { client_uc: '4', begin_id: '60' },
    ]);
  });

  it('start again when the members change between two pages', async () => {
    const page = (uid: string, server_uc: string, continue_type: string) =>
      server.answerOnce('2023', {
        members: [{ uid, operator_type: '1', datas: [{ mask: '32', mask_value: { v: '110' } }] }],
        server_uc,
        continue_type,
        begin_id: uid,
        update_all: '1',
      });
    const query = { group_id: '1', client_uc: '0', sceneName: 'groupMembers_ferrow' };
    page('1', '7', '1');
    page('2', '8', '1');
    page('3', '8', '0');
    expect(await io.group.GoSyncGroupMemberList(query)).toMatchObject({
      server_uc: '8',
      update_all: '1',
      members: [{ uid: '2', memtype: '110' }, { uid: '3' }],
    });
    page('1', '7', '1');
    server.answerOnce('2023', FAILED);
    expect(await io.group.GoSyncGroupMemberList(query)).not.toHaveProperty('members');
  });

  it('write who changed the notice, and when', async () => {
    forget();
    await io.group.GoUpGroupInfo({ group_id: '1', announce: '' });
    await io.group.GoUpGroupInfo({ group_id: '1', name: 'n' });
    await io.group.GoCreateGroup({ members: ['1', '2'] });
    const [notice, name] = sentTo('im/group/updateMemberGroupInfo');
    expect(JSON.parse(String(notice?.announce))).toEqual({
      editTime: expect.any(Number),
      groupNotice: '',
      editName: expect.any(String),
      editUid: io.uid,
    });
    expect(name).not.toHaveProperty('announce');
    const [made] = sentTo('im/group/createGroup');
    expect(made).toMatchObject({ members: ['1', '2'], mem_num_limit: '', validate_setting: '' });
    expect(Object.keys(made ?? {})).not.toContain('announce');
  });
});

describe('the conversation list', () => {
  const entry = (conversation_id: string, conversation_type: string, unread = '0') => ({
    conversation_id,
    conversation_type,
    unread_msg_num: unread,
    explicit_flag: '17',
    setting: '2',
  });
  const page = (entries: Rec[], srv_sesion_uc?: string) =>
    server.answerOnce('10006', {
      msg_conversation_info: entries,
      ...(srv_sesion_uc !== undefined && { srv_sesion_uc, srv_max_msg_id: '9' }),
    });

  it('is pulled page by page, and looked up at once', async () => {
    forget();
    page([entry(io.uid, '1', '5'), entry('12', '1'), entry('20', '2')], '7');
    page([entry(io.uid, '1', '6'), entry('30', '3'), entry('31', '3')], '8');
    page([], '9');
    server.answerOnce('im/worktable/getAppInfo', { err_code: '0', datas: { name: 'A' } });
    const fn = vi.fn();
    const answer = await io.sessionList.GoSyncSessionList({ limit: 2000 }, fn);
    expect(answer).toMatchObject({
      srv_sesion_uc: '7',
      msg_conversation_info: [
        // Of two pages that tell of it, the later one is newer.
        { conversation_id: io.uid, unread_msg_num: '6', info: { name: expect.any(String) } },
        { conversation_id: '12', msg: [], setting: { top: '0', do_not_disturb: '1' } },
        { conversation_id: '20', explicit_flag: { at_msg: '1', emoji_msg: '1' } },
        { conversation_id: '30', info: {} },
        { conversation_id: '31', info: {} },
      ],
    });
    expect(fn).toHaveBeenCalledOnce();
    expect(sentTo('10006')).toMatchObject([
      { limit: '2000', cli_conversation_uc: '' },
      { limit: '500', cli_conversation_uc: '7', cli_max_msg_id: '9' },
      { limit: '500', cli_conversation_uc: '8' },
    ]);
    expect([sentTo('2008'), sentTo('2021'), sentTo('im/worktable/getAppInfo')]).toMatchObject([
      [{ uids: [io.uid, '12'] }],
      [{ group_ids: ['20'] }],
      [{ app_id: '30' }, { app_id: '31' }],
    ]);
  });

  it('is there while an app isn’t told, or a group has failed, and says whom to ask for again', async () => {
    const [app = ''] = server.world.apps.keys();
    page([entry('12', '1'), entry('20', '2'), entry(app, '3')], '7');
    page([], '8');
    server.answerOnce('2021', { err_code: '500' });
    const release = server.hold('im/worktable/getAppInfo');
    const { msg_conversation_info: entries } = await io.sessionList.GoSyncSessionList();
    const open = { '12': false, '20': true, [app]: true };
    const opened = records(entries).map((one) => [one.conversation_id, one.isPeerUnknown]);
    expect(Object.fromEntries(opened)).toEqual(open);
    release();
    const again = await io.sessionList.GoGetPeers({ entries: records(entries) });
    expect(records(again.entries).map(({ isPeerUnknown }) => isPeerUnknown)).toEqual([
      false,
      false,
      false,
    ]);
  });

  it('looks nothing up when the filter leaves nothing', async () => {
    forget();
    page([entry('12', '1')]);
    const filterFun = (entries: Rec[]) => void entries.splice(0);
    const answer = await io.sessionList.GoSyncSessionList({ filterFun });
    expect(answer.msg_conversation_info).toEqual([]);
    expect(server.requests.map(({ name }) => name)).toEqual(['10006']);
  });

  it('ends when the version stays empty, and reports failures', async () => {
    forget();
    page([entry('12', '1')], '');
    page([entry('13', '1')], '');
    const filterFun = (entries: Rec[]) => void entries.splice(0);
    await io.sessionList.GoSyncSessionList({ filterFun });
    expect(sentTo('10006')).toHaveLength(2);
    server.answerOnce('10006', FAILED);
    expect(await io.sessionList.GoSyncSessionList()).toMatchObject({
      res: { err_code: '31', err_msg: '数据获取失败' },
      msg_conversation_info: [],
    });
  });

  it('gives one conversation with its newest message', async () => {
    const info = { ...entry('12', '1'), sticky_tm: '8', top_time: '3', msg: [{ srv_msg_id: '1' }] };
    server.answerOnce('10016', { info });
    server.answerOnce('10002', FAILED);
    expect((await io.sessionList.GoSyncSession({ chat_id: '12' })).datas).toMatchObject({
      top_time: '8',
      msg: [{ srv_msg_id: '1' }],
    });
    server.answerOnce('10016', { info });
    server.answerOnce('10002', { err_code: '99' });
    expect((await io.sessionList.GoSyncSession({ chat_id: '12' })).datas).toMatchObject({
      msg: [],
    });
    expect(await io.sessionList.GoSyncSession({ chat_id: '404' })).toMatchObject({
      err_code: '10000027',
      err_msg: '会话不存在',
      res: { err_msg: '数据获取失败' },
    });
  });

  it('writes the fields that are given', async () => {
    forget();
    server.answerOnce('10018', { update_mask: '3' });
    const { GoUpdateSession } = io.sessionList;
    const answer = await GoUpdateSession({ unread_msg_num: 5, explicit_flag: 0 });
    expect(answer.update).toMatchObject({ explicit_flag: '1', unread_msg_num: '1', last_msg: '0' });
    await GoUpdateSession({ conversation_type: '1', unread_msg_num: 5 });
    expect(sentTo('10018')).toMatchObject([
      { conversation_type: '3', update_mask: '3', explicit_flag: '0', send_dev_type: '5' },
      { conversation_type: '1', update_mask: '2' },
    ]);
  });
});
