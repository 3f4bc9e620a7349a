// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import type { Rec } from '../../shared/read';
import { answered, startStore } from '../store/store.fake';

type Answer = ReturnType<typeof answered>;

const LI = { id: 'li', type: '1', fromId: 'li', toUid: '1', isOneCompany: '1', maxServerId: '0' };

afterEach(() => vi.useRealTimers());

/** A page with a conversation, whose server answers as told. */
async function startSending(GoMsg: (message: Rec) => Promise<Answer>) {
  const page = await startStore({ io: { single: { GoMsg } } });
  page.action.session.update({ key: 'li', value: LI });
  const { sendMessages } = await import('.');
  const { messageInfo, messageList } = page.state.message;
  return {
    ...page,
    send: (val: string) => sendMessages({ sessionId: 'li', messageType: '1', value: { val } }),
    /** What stands in the conversation. */
    shown: () => messageList.get('li')?.map(({ id }) => ({ id, ...messageInfo.get(id) })) ?? [],
  };
}

test('a message stands in its conversation at once, and gets the server’s id and order', async () => {
  let answer = (_answer: Answer) => {};
  const GoMsg = vi.fn(() => new Promise<Answer>((resolve) => (answer = resolve)));
  const { send, shown, state } = await startSending(GoMsg);
  const sending = send('Hello');
  const [written] = shown();
  expect(written).toMatchObject({ sendLoading: true, msg: { client_dt: [{ val: 'Hello' }] } });
  expect(state.session.sessionInfo.get('li')?.msg).toBe(written?.msg);

  await vi.waitFor(() => expect(GoMsg).toHaveBeenCalled());
  answer(answered({ srv_msg_id: '70', msg_order: '8', msg_time: '9', msg: { r: { type: '1' } } }));
  await sending;
  expect(shown()).toMatchObject([{ id: '70', sendLoading: false, msgOrder: '8', time: 9 }]);
  expect(state.message.messageInfo.size).toBe(1);
});
