// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { MessageBody } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, startStore } from '../store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

const REACTIONS = [{ emoji: '[赞]', num: '1', users: [{ uid: '5' }] }];

/** A conversation with one message of the user's own, and a server that answers with the code. */
async function start(code = '0', sendFile?: () => Promise<Rec>) {
  const modify = vi.fn(async (_request: Rec) => answered({}, code));
  const revoke = vi.fn(async (_request: Rec) =>
    answered({ msg: { r: { type: '11' }, dt: [{ tips: { event: 'recallMsg' } }] } }, code),
  );
  const io = { msg: { GoEmojiReplyMsg: modify, GoRevokeMsg: revoke } } as object;
  const action = { file: { sendFile } } as object;
  const page = await startStore({ io, action });
  page.action.session.update({ key: '5', value: { id: '5', type: '1', maxServerId: '70' } });
  const msg = { r: { type: '1', ts: 1 }, u: { uid: '1' }, dt: [{ txt: { v: 'a' } }] };
  const at = [{ uid: '0', n: 'all' }];
  // As the wire has them: numbers may be texts.
  const body = { ...msg, at, reactions: REACTIONS } as unknown as MessageBody;
  page.action.message.messageUpdate('70', { type: '1', msg: body, msgOrder: '7' });
  const sent = () => JSON.parse(String(modify.mock.lastCall?.[0].modify_msg_content));
  return {
    modify,
    sent,
    msg,
    ...page.action.message,
    message: () => page.state.message.messageInfo.get('70'),
    last: () => page.state.session.sessionInfo.get('5')?.msg,
    told: () => document.body.textContent,
  };
}

const edit = (msg: { r: Rec; u: Rec }, value: unknown, messageType = '1') => ({
  sessionId: '5',
  modifyInfo: { id: '70', order: '7', r: msg.r, u: msg.u },
  messageType,
  value,
  at: [{ uid: '5', name: 'Li' }],
});

test('an edit keeps what others added, and is there once the server has it', async () => {
  const { sendModifyMessage, modify, sent, msg, message, last } = await start();
  expect(await sendModifyMessage(edit(msg, { val: 'b' }))).toBe(true);
  expect(modify.mock.lastCall?.[0]).toMatchObject({
    conv_type: '1',
    object_id: '5',
    modify_msg_id: '70',
    modify_msg_order: '7',
  });
  expect(sent()).toMatchObject({
    dt: [{ txt: { v: 'b' } }],
    r: { type: '1', ts: 1 },
    at: [{ uid: '5', n: 'Li' }],
    reactions: [{ emoji: '[赞]', num: 1, users: [{ uid: '5' }] }],
  });
  expect(message()).toMatchObject({ isReadByUI: false, msg: { dt: [{ txt: { v: 'b' } }] } });
  expect(last()).toBe(message()?.msg);
});

test.each([
  ['31', '消息编辑失败，可能缺少必要的权限等。'],
  ['500', '消息编辑失败！'],
])('an edit that the server answers with %s changes nothing', async (code, text) => {
  const { sendModifyMessage, msg, message, told } = await start(code);
  const before = message();
  expect(await sendModifyMessage(edit(msg, { val: 'b' }))).toBe(false);
  expect(message()).toBe(before);
  await vi.waitFor(() => expect(told()).toContain(text));
});

test('an edit whose picture can’t be sent isn’t sent either', async () => {
  const { sendModifyMessage, modify, msg } = await start('0', async () => answered({}, '500'));
  const value = [{ key: 'img', file: new File(['x'], 'a.png') }];
  expect(await sendModifyMessage(edit(msg, value, '19'))).toBe(false);
  expect(modify).not.toHaveBeenCalled();
});

test('a mark goes with the whole message, also when only its body is known', async () => {
  const { pinMessage, sent, message, msg } = await start();
  expect(await pinMessage({ sesId: '5', msgId: '70', action: '1' })).toBe(true);
  const pin = { action: '1', op_uid: '1' };
  expect(sent()).toMatchObject({ dt: msg.dt, r: { ...msg.r, pin }, at: [{ uid: '0' }] });
  expect(message()?.msg.r).toMatchObject({ pin });
  expect(await pinMessage({ sesId: '5', msgId: '9', msgData: msg, action: '0' })).toBe(true);
  expect(await pinMessage({ sesId: '5', msgId: '9', action: '0' })).toBe(false);
});

test('a recalled message becomes a line that says so, in the list of conversations too', async () => {
  const { recallMessage, msg, message, last } = await start();
  await recallMessage({ object_id: '5', conv_type: '1', modify_msg_id: '70', msg });
  expect(message()).toMatchObject({ type: '11', msg: { dt: [{ tips: { event: 'recallMsg' } }] } });
  expect(last()).toBe(message()?.msg);
});
