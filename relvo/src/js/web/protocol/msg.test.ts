/*
 * Checks the records that message commands send, the notices that their conditions accept, and the
 * decoding of flag numbers. Requests are tested through `interface` alone, so no connection is
 * needed; user, company and device come from `geData`, which is set again before every test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { geData } from '../data-handle/main/ge-data';
import { explicitFlag, setting } from '../mask/msg';
import * as change from './msg';
import * as single from './single';

beforeEach(() => {
  Object.assign(geData, { uid: '11', cid: '22', dev_type: '2' });
});

/**
 * `trans_id` is matched by its form, 32 upper-case hexadecimal digits, because its value cannot be
 * known beforehand.
 */
const req = { cid: '22', uid: '11', trans_id: expect.stringMatching(/^[0-9A-F]{32}$/) };
const bodyOf = (text: unknown) => JSON.parse(String(text));

describe('a message that is sent', () => {
  const at = [{ uid: '12', name: 'Li' }];
  const rf = { srvMsgId: '5' };

  // The flag adds 1 for mentions and 2 for audio, so audio with a mention gives '3'. An empty `at`
  // list counts as no mention. The type follows the content unless the caller names one.
  it.each([
    [{ msg: 'hi' }, { msg_type: '1', explicit_flag: '0' }],
    [{ msg: 'hi', msg_type: '19' }, { msg_type: '19' }],
    [
      { msg: 'hi', at },
      { explicit_flag: '1', at },
    ],
    [{ msg: 'hi', at: [] }, { explicit_flag: '0' }],
    [{ msg: { key: 'audio' } }, { msg_type: '5', explicit_flag: '2' }],
    [{ msg: { key: 'audio' }, msg_type: 5, at }, { explicit_flag: '3' }],
    [{ msg: 'hi', rf, cli_msg_id: undefined }, { rf }],
    [{ msg: 'hi', sync_type: 3 }, { srv_msg_id_end: '-1' }],
  ])('is told by %j', (data, fields) => {
    const record = single.msg.interface({ to_uid: '12', ...data });
    const common = { to_uid: '12', send_dev_type: '2', modify_msg_id: '', modify_status: '1', req };
    expect(record).toMatchObject({ ...common, ...fields });
    // An id passed as undefined must leave no key behind, not even an empty one.
    expect(record).not.toHaveProperty('cli_msg_id');
    // The type stands both in the record and inside the message text, and the two have to agree.
    expect(bodyOf(record.msg).r.type).toBe(record.msg_type);
    expect(bodyOf(record.msg).rf).toEqual('rf' in data ? rf : undefined);
  });
});

// Covers the defaults as well: a read entry takes its uid from the outer `uid`, or '' if there is
// none, and a call without data gives an empty list. Numbers such as `msg_order` 2 come out as
// text.
it('builds the other records of one-to-one messages', () => {
  const { singleSyncMsg, setMsgReadStatus, getMsgReadStatus } = single;
  const read = { srv_msg_id: '1', msg_order: 2 };
  expect([
    singleSyncMsg.interface({ from_uid: '12' }),
    setMsgReadStatus.interface({ from_id: '12', uid: '12', msg_read_list: [read] }),
    setMsgReadStatus.interface({ msg_read_list: [read] }).msg_read_list,
    setMsgReadStatus.interface().msg_read_list,
    getMsgReadStatus.interface({ to_id: '12' }),
  ]).toEqual([
    { sync_type: '1', srv_msg_id_start: '', limit: '20', from_uid: '12', req },
    {
      conversation_type: '1',
      from_id: '12',
      uid: '12',
      msg_read_list: [{ uid: '12', srv_msg_id: '1', msg_order: '2' }],
      req,
    },
    [{ uid: '', srv_msg_id: '1', msg_order: '2' }],
    [],
    {
      conversation_type: '1',
      get_type: '0',
      data_limit: '1000',
      msg_ids: [{ srv_msg_id: '', read_user_num: '' }],
      to_id: '12',
      req,
    },
  ]);
});

it('changes a message under its old root, sender and mentions', () => {
  const old_msg = {
    r: { g: 'G', ts: 5, type: '1' },
    u: { uid: '11', n: 'Wang' },
    at: [{ uid: '12', n: 'Li' }],
  };
  const new_msg = { key: 'tips', event: 'recallMsg' };
  // The new type 11 goes into `r.type` of the content, while the record itself says '1'. Group,
  // time, sender and mentions are carried over from `old_msg`, so the changed message keeps its
  // identity.
  const { modify_msg_content, ...record } = change.setMsg.interface({
    modify_msg_id: '9',
    modify_msg_type: '11',
    new_msg,
    old_msg,
  });
  expect(record).toEqual({ modify_msg_id: '9', modify_msg_type: '1', send_dev_type: '2', req });
  expect(bodyOf(modify_msg_content)).toMatchObject({
    ...old_msg,
    r: { g: 'G', ts: 5, type: '11' },
  });
});

it('asks who of the mentioned has read', () => {
  expect(change.getAtMsgReadStatus.interface({ group_id: '7' })).toEqual({
    group_id: '7',
    msgs: [{ srv_msg_id: '', uids: '' }],
    req,
  });
});

it('tells notices apart and hands them on parsed', () => {
  const pin = { push_msg: '{"protocol":13001}' };
  expect(change.msgStickNotice.condition?.(pin)).toBe(true);
  // The condition has a side effect: it replaces the text by the parsed object, with the number
  // 13001 turned into '13001'. The strict comparison with a text constant depends on that.
  expect(pin).toEqual({ push_msg: { protocol: '13001' } });
  expect(change.msgStickNotice.condition?.({ push_msg: '{"protocol":11001}' })).toBe(false);
  expect(change.transferNoticeArrivingKicked.condition?.({ notice: '{"protocol":"1100"}' })).toBe(
    false,
  );
  expect(single.msgReadStatusNotice.condition?.({ conversation_type: '2' })).toBe(false);
});

it('reads the flags of messages and conversations', () => {
  // 17 is 16 + 1, which sets the emoji and mention bits and leaves the three between them at '0'.
  expect(explicitFlag.GetState('17')).toEqual({
    at_msg: '1',
    audio_msg: '0',
    follow_msg: '0',
    keyword_msg: '0',
    emoji_msg: '1',
  });
  // 2 sets only the second bit, so the conversation is muted but not at the top.
  expect(setting.GetState('2')).toEqual({ top: '0', do_not_disturb: '1' });
});
