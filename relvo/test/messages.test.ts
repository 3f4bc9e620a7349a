/*
 * Lets two users talk through a running server and checks what each of them gets: the result of a
 * call, the push on the other side, and what a later sync returns. Both peers and the server are
 * shared by all tests, which run in order, so conversations left by one are still there for the
 * next. The last test relies on that.
 */
import { get, mapValues } from 'lodash-es';
import { type RunningServer, SAMPLE, startServer } from 'server';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import type { Rec } from '../src/js/types';
import { Peer } from './peer';

let server: RunningServer;
const zhang = new Peer();
const li = new Peer();
let zhangId = '';
let liId = '';

beforeAll(async () => {
  server = await startServer();
  // `Promise.all` keeps the order of its input, so the first login is Zhang's whichever finishes
  // first.
  const logins = await Promise.all([zhang.logIn(server, SAMPLE.account), li.logIn(server, 'lisi')]);
  [zhangId = '', liId = ''] = logins.map((login) => String(login.uid));
});

afterAll(async () => {
  // The peers stop before the server closes, while their connections still have another end.
  zhang.stop();
  li.stop();
  await server.close();
});

/**
 * Asks for one message, counted back from the end of the conversation with that user.
 */
const newest = (uid: string) => ({ from_uid: uid, sync_type: 2, srv_msg_id_end: '-1', limit: 1 });

it('carries a message to the other side, and its receipt back', async () => {
  // The body comes back in the compact form `dt`, with the text under `txt.v`; what is pulled has
  // it as `client_dt` with `key` and `val`.
  const sent = await zhang.call('single.GoMsg', { to_uid: liId, msg: 'hi', cli_msg_id: '1' });
  expect(sent).toMatchObject({
    res: { err_code: '0' },
    msg: { dt: [{ txt: { v: 'hi' } }], u: { uid: zhangId } },
  });

  const push = await li.next('single.ToMsgNotice');
  expect(push).toMatchObject({ from_uid: zhangId, to_uid: liId, srv_msg_id: sent.srv_msg_id });
  // Pulled before the receipt is sent, hence a read status of '0'.
  const pull = await li.call('single.GoSyncMsg', newest(zhangId));
  expect(pull.msg_list).toMatchObject([
    {
      srv_msg_id: sent.srv_msg_id,
      msg: { client_dt: [{ key: 'txt', val: 'hi' }], user: { uid: zhangId } },
      msg_read_status: '0',
    },
  ]);

  // The receipt names the author of the message, not its reader; the reader is whoever makes the
  // call.
  const read = { uid: zhangId, srv_msg_id: sent.srv_msg_id, msg_order: sent.msg_order };
  await li.call('msg.GoSetMsgReadStatus', { from_id: zhangId, msg_read_list: [read] });
  expect(await zhang.next('single.ToMsgReadStatusNotice')).toMatchObject({
    srv_msg_id: sent.srv_msg_id,
  });
  const readers = await zhang.call('single.GoGetMsgReadStatus', {
    to_id: liId,
    get_type: '2',
    msg_ids: [{ srv_msg_id: sent.srv_msg_id }],
  });
  // With a single receiver who has read, the total and the readers are the same list and nobody is
  // left unread.
  expect(readers.read_status_list).toMatchObject([
    { total_uids: [{ uid: liId }], uids: [{ uid: liId }], unread_uids: [] },
  ]);
});

/** How the server tells that a message was changed. */
const changeOf = (who: Peer, id: unknown) =>
  who
    .next('application.ToMsgNotice', ({ push_msg }) => get(push_msg, 'content.srv_msg_id') === id)
    .then(({ push_msg }) => get(push_msg, 'content'));

describe('pictures and files', () => {
  const picture = {
    key: 'img',
    mid: 'f1',
    name: 'a.gif',
    size: 9,
    width: 3,
    height: 2,
    ext: 'gif',
  };
  // The size lies above 4,294,967,295, so it would not survive being cut to 32 bits.
  const file = { key: 'file', mid: 'f2', name: 'a.pdf', size: 5_000_000_000, ext: 'pdf' };

  it.each(['single', 'group'])('arrive as they were described (%s)', async (facade) => {
    const { datas } = await zhang.call('group.GoCreateGroup', { members: [liId] });
    await li.next('group.ToOtherNotice');
    const group_id = get(datas, 'group_id');
    // In a group both sides name the same `group_id`. Between two people the sender names the
    // receiver and the receiver names the sender.
    const [to, from] =
      facade === 'group' ? [{ group_id }, { group_id }] : [{ to_uid: liId }, { from_uid: zhangId }];
    for (const item of [picture, file]) {
      const message = { ...to, msg: item, cli_msg_id: `${facade} ${item.mid}` };
      const { srv_msg_id } = await zhang.call(`${facade}.GoMsg`, message);
      // Waits for the push of this very message, so that the sync below cannot run ahead of its
      // delivery.
      await li.next(`${facade}.ToMsgNotice`, (push) => push.srv_msg_id === srv_msg_id);
      // Start and end are the same id, which narrows the range to the one message.
      const range = { srv_msg_id_start: srv_msg_id, srv_msg_id_end: srv_msg_id };
      const { msg_list } = await li.call(`${facade}.GoSyncMsg`, { ...from, ...range });
      // Numbers come back as texts, so 9 is expected as '9'. Only the picture has a width, and
      // only there is `dynamic` expected; its extension is gif.
      expect(get(msg_list, '[0].msg.client_dt[0]')).toMatchObject({
        ...mapValues(item, String),
        ...('width' in item && { dynamic: true }),
      });
    }
  });
});

it('shows an edit, a reaction and a recall to the other side', async () => {
  const sent = await zhang.call('single.GoMsg', { to_uid: liId, msg: 'draft', cli_msg_id: '2' });
  const { srv_msg_id, msg_order } = sent;
  // The sent body is the base of the edit: spreading it keeps root and sender, while `dt` and the
  // time `mts` are replaced.
  const body = sent.msg as { r: Rec; u: Rec; dt: Rec[] };
  const target = { conv_type: '1', modify_msg_id: srv_msg_id, modify_msg_order: msg_order };

  const edited = { ...body, dt: [{ txt: { v: 'final' } }], r: { ...body.r, mts: 5 } };
  const modify_msg_content = JSON.stringify(edited);
  const edit = { ...target, object_id: liId, cli_msg_id: '3', modify_msg_type: '1' };
  await zhang.call('msg.GoEmojiReplyMsg', { ...edit, modify_msg_content });
  // For Li the conversation is named after Zhang, although Zhang addressed the edit to Li's id.
  expect(await changeOf(li, srv_msg_id)).toMatchObject({
    conv_id: zhangId,
    msg_content: { client_dt: [{ val: 'final' }], r: { mts: '5' } },
  });

  const emojiAction = { action: '1', emoji: '[赞]', uid: liId, cid: '1', name: 'Li' };
  // Now Li acts, so `object_id` is Zhang: it names the other side as seen by the caller.
  const reply = { ...target, object_id: zhangId, cli_msg_id: '4', modify_msg_type: '1' };
  await li.call('msg.GoEmojiReplyMsg', {
    ...reply,
    modify_msg_content: JSON.stringify({ emojiAction }),
  });
  // The filter looks for the reaction, since edits and recalls arrive as the same kind of notice.
  const seen = await zhang.next(
    'application.ToMsgNotice',
    ({ push_msg }) => get(push_msg, 'content.reactions_action') === '1',
  );
  expect(seen).toMatchObject({
    push_msg: { content: { msg_content: { reactions: [{ emoji: '[赞]', num: '1' }] } } },
  });

  // Hands over the edited body, because the recall keeps the old message inside the tip that
  // replaces it.
  const recall = { ...target, object_id: liId, cli_msg_id: '5', msg: edited };
  const recalled = {
    client_dt: [{ key: 'tips', event: 'recallMsg', receiver: [{ uid: zhangId }] }],
  };
  expect((await zhang.call('msg.GoRevokeMsg', recall)).msg).toMatchObject(recalled);
  await li.next(
    'application.ToMsgNotice',
    ({ push_msg }) => get(push_msg, 'content.msg_content.client_dt[0].event') === 'recallMsg',
  );
  // After a recall the message is still listed under its id, with status '3' and the tip as its
  // content.
  const pull = await li.call('single.GoSyncMsg', newest(zhangId));
  expect(pull.msg_list).toMatchObject([{ srv_msg_id, modify_status: '3', msg: recalled }]);
  const draft = get(pull, 'msg_list[0].msg.client_dt[0].notify');
  // `notify` holds the former body as JSON text. It must show 'final' and not 'draft', as the edit
  // came before the recall.
  expect(JSON.parse(String(draft)).dt).toEqual([{ txt: { v: 'final' } }]);
});

it('keeps a group together: made, renamed, written to, joined and left', async () => {
  // Group events share one push, so the event number inside tells them apart: below, 10011 follows
  // creation, 10013 renaming, 10015 leaving and 10016 joining.
  const noticeOf = (who: Peer, event: string) =>
    who.next('group.ToOtherNotice', ({ push_msg }) => get(push_msg, 'content.event') === event);

  const made = await zhang.call('group.GoCreateGroup', { members: [liId] });
  const { group_id } = made.datas as Rec;
  expect(await noticeOf(li, '10011')).toMatchObject({
    push_msg: { content: { datas: { group_id, avatar_url: '' } } },
  });

  await zhang.call('group.GoUpGroupInfo', { group_id, name: 'Release' });
  expect(await noticeOf(li, '10013')).toMatchObject({
    push_msg: { content: { datas: { name: 'Release' } } },
  });

  const at = [{ uid: liId, name: 'Li' }];
  const sent = await zhang.call('group.GoMsg', { group_id, msg: '@Li hi', at, cli_msg_id: '6' });
  const { srv_msg_id } = sent;
  expect(
    await li.next('group.ToMsgNotice', (push) => push.srv_msg_id === srv_msg_id),
  ).toMatchObject({ from_group_id: group_id, push_msg: { at: [{ uid: liId }] } });
  const readBy = { from_id: group_id, conversation_type: '2' };
  // A receipt for a group goes through the same call as one between two people;
  // `conversation_type` '2' and the group as `from_id` make the difference.
  await li.call('single.GoSetMsgReadStatus', {
    ...readBy,
    msg_read_list: [{ uid: zhangId, srv_msg_id }],
  });
  expect(await zhang.next('group.ToMsgReadStatusNotice')).toMatchObject({ read_id: group_id });
  const mentioned = { group_id, msgs: [{ srv_msg_id, uids: [liId] }] };
  // Of the mentioned users asked about, those who have read are listed, here Li after the receipt
  // above.
  expect((await zhang.call('msg.GoGetAtMsgReadStatus', mentioned)).msgs).toEqual([
    { srv_msg_id, read_uids: [liId] },
  ]);

  // A `client_uc` of '0' says that the caller holds nothing yet, so the full list comes back with
  // `update_all` '1'.
  const members = await li.call('group.GoSyncGroupMemberList', { group_id, client_uc: '0' });
  expect(members).toMatchObject({
    update_all: '1',
    members: [
      { uid: zhangId, memtype: '104', name: expect.any(String) },
      { uid: liId, memtype: '110' },
    ],
  });
  await li.call('group.GoQuitGroup', { group_id });
  expect(await noticeOf(zhang, '10015')).toMatchObject({
    push_msg: { content: { datas: { uids: [liId] } } },
  });
  // Describes the list as it was before Li left: its version and the sum of its member ids, so ids
  // 3 and 5 would give '8'. BigInt keeps the sum exact for ids beyond the safe range of a number.
  const held = {
    group_id,
    client_uc: members.server_uc,
    uc_verify: String(BigInt(zhangId) + BigInt(liId)),
  };
  // With a known version only the difference comes back: Li alone, with `operator_type` '2' for
  // having left.
  expect(await zhang.call('group.GoSyncGroupMemberList', held)).toMatchObject({
    update_all: '0',
    members: [{ uid: liId, operator_type: '2' }],
  });

  await zhang.call('group.GoAddGroupMember', { group_id, members: [liId] });
  expect(await noticeOf(li, '10016')).toMatchObject({
    push_msg: { content: { datas: { group_id } } },
  });
});

it('lists conversations with what is shown of them', async () => {
  const { msg_conversation_info } = await li.call('sessionList.GoSyncSessionList');
  const entries = msg_conversation_info as Rec[];
  // Finds the conversation with Zhang from the earlier tests; its last message is the recalled
  // one, hence the tip.
  expect(entries.find(({ conversation_id }) => conversation_id === zhangId)).toMatchObject({
    msg: [{ msg: { client_dt: [{ key: 'tips' }] } }],
    info: { name: expect.any(String) },
  });
  // Of a group that somebody has left, nothing more is told.
  expect(entries.filter(({ info, active_flag }) => !info && active_flag === '1')).toEqual([]);
});
