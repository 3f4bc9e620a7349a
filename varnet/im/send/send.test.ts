// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import { type Rec, record } from '../../shared/values/read';
import { messagesOf } from '../store/messages/received';
import { answered, emptyDisk, startStore } from '../store/store.fake';

type Answer = ReturnType<typeof answered>;

const LI = { id: 'li', type: '1', fromId: 'li', toUid: '1', isOneCompany: '1', maxServerId: '0' };

// Done once per test and not in `startPage`, so a test that starts several pages in a row, as the
// last one does, finds on the disk what the earlier page left.
beforeEach(emptyDisk);
afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

/** Requests as they come to the server, each with the way to answer it. */
class Wire {
  /**
   * Text and client id of each request in order of arrival, such as `a 123`. A repeated request
   * adds a second entry, so the length counts the tries.
   */
  readonly sent: string[] = [];
  readonly #open: ((answer: Answer) => void)[] = [];
  #waiting: (() => void)[] = [];

  readonly io = {
    single: {
      GoMsg: ({ msg, cli_msg_id }: Rec) => {
        this.sent.push(`${String(record(Object(msg)[0]).val)} ${String(cli_msg_id)}`);
        // The request stays open until `answer` takes its resolver, so a test that never calls
        // that plays a silent server.
        return new Promise<Answer>((resolve) => this.#open.push(resolve));
      },
    },
    login: {
      isLoggedOn: false,
      whenLoggedOn: () => new Promise<void>((resolve) => this.#waiting.push(resolve)),
    },
  };

  /** Answers the oldest open request. */
  async answer(code: string, id = '70'): Promise<void> {
    // A test may call this before the request has been made, so it polls until one is open.
    // Otherwise `shift` would find nothing and the answer would be lost.
    await vi.waitFor(() => expect(this.#open).not.toHaveLength(0));
    const taken = { srv_msg_id: id, msg_order: id, msg_time: '9', msg: { r: { type: '1' } } };
    // Only code 0 carries an id, an order and a time. With other codes the client gets the code
    // alone.
    this.#open.shift()?.(answered(code === '0' ? taken : {}, code));
  }

  async logOn(): Promise<void> {
    await vi.waitFor(() => expect(this.#waiting).not.toHaveLength(0));
    // `splice(0)` empties the list while releasing it, so whoever starts waiting afterwards needs
    // a log-on of its own.
    for (const go of this.#waiting.splice(0)) go();
  }
}

async function startPage(wire = new Wire()) {
  const page = await startStore({ io: wire.io });
  page.action.session.update({ key: 'li', value: LI });
  const { sendMessages, sendMsg } = await import('.');
  const { messageInfo, messageList } = page.state.message;
  return {
    ...page,
    wire,
    sendMsg,
    send: (val: string) => sendMessages({ sessionId: 'li', messageType: '1', value: { val } }),
    /** What stands in the conversation. */
    shown: () => messageList.get('li')?.map(({ id }) => ({ id, ...messageInfo.get(id) })) ?? [],
  };
}

test('a message stands in its conversation at once, and gets the server’s id and order', async () => {
  const { send, shown, state, wire } = await startPage();
  // Not awaited: the next line reads the conversation synchronously, so the message has to stand
  // there before `send` first yields.
  const sending = send('Hello');
  const [written] = shown();
  expect(written).toMatchObject({ sendLoading: true, msg: { client_dt: [{ val: 'Hello' }] } });
  expect(state.session.sessionInfo.get('li')?.msg).toBe(written?.msg);

  await wire.answer('0');
  await sending;
  expect(shown()).toMatchObject([{ id: '70', sendLoading: false, msgOrder: '70', time: 9 }]);
  // One entry means that the server's id 70 took the place of the client's id, and no second copy
  // was left beside it.
  expect(state.message.messageInfo.size).toBe(1);
});

test('messages go out one after the other, each under its own id until the server has said yes', async () => {
  const { send, shown, wire } = await startPage();
  void send('a');
  const last = send('b');
  const [a, b] = shown().map(({ id }) => id);
  expect(a).not.toBe(b);
  // After -6 and after -3 the message waits for the log-on and then goes out again by itself. So
  // `a` is on the wire three times, and `b` follows only when `a` has been taken.
  await wire.answer('-6');
  await wire.logOn();
  await wire.answer('-3');
  await wire.logOn();
  await wire.answer('0', '70');
  await wire.answer('0', '71');
  await last;
  expect(wire.sent).toEqual([`a ${a}`, `a ${a}`, `a ${a}`, `b ${b}`]);
  expect(shown().map(({ id }) => id)).toEqual(['70', '71']);
});

// The number says how many silent answers (-5) come before the final code. A refusal fails at the
// first request; silence fails only at the second, since the first one is followed by a repeat.
test.each([
  ['refused', 0, '31'],
  ['met by silence twice', 1, '-5'],
])(
  'a message that is %s has failed, and goes out again under the same id',
  async (_how, silences, code) => {
    const { send, sendMsg, shown, wire } = await startPage();
    const sending = send('a');
    const id = shown()[0]?.id ?? '';
    for (let at = 0; at < silences; at += 1) await wire.answer('-5');
    await wire.answer(code);
    await sending;
    expect(shown()).toMatchObject([{ id, sendError: true, sendLoading: false }]);

    // The message has no id from the server yet, so the client's id serves as both.
    const again = sendMsg({ sessionId: 'li', serverId: id, clientId: id });
    await wire.answer('0');
    await again;
    // The set folds the repeats together: one entry is left only if every try used the same id.
    expect(new Set(wire.sent)).toEqual(new Set([`a ${id}`]));
    expect(shown()).toMatchObject([{ id: '70', sendError: false }]);
  },
);

// The last column is how many requests have gone out after 15 seconds of silence: 2 means that the
// message was repeated, 1 that the user's act stopped the repeat.
test.each<[string, (page: Awaited<ReturnType<typeof startPage>>, id: string) => void, number]>([
  ['takes it back', ({ action }, id) => action.message.deleteMessage('li', id), 1],
  ['removes its conversation', ({ action }) => action.session.removeSesInfo('li'), 2],
  [
    'removes its conversation, and a colleague’s message brings that back',
    ({ action }) => {
      action.session.removeSesInfo('li');
      action.session.update({ key: 'li', value: LI });
    },
    2,
  ],
  [
    'logs out',
    ({ action }) => {
      action.session.destroy();
      action.message.destroy();
    },
    1,
  ],
])('a message that nobody answers, when the user %s', async (_what, act, times) => {
  const page = await startPage();
  const { send, shown, wire } = page;
  // Faked before sending, so that the timer for a missing answer is a fake one too. Only these two
  // functions are replaced; other ways of scheduling keep running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  void send('a');
  await vi.waitFor(() => expect(wire.sent).toHaveLength(1));
  act(page, shown()[0]?.id ?? '');
  await vi.advanceTimersByTimeAsync(15_000);
  expect(wire.sent).toHaveLength(times);
});

test('what waits for its turn or for the line goes out also when its conversation is removed', async () => {
  const { send, wire, action } = await startPage();
  void send('a');
  const last = send('b');
  await vi.waitFor(() => expect(wire.sent).toHaveLength(1));
  // At this moment `a` is open and `b` waits behind it. The expected `aab` is `a`, then `a` again
  // after the log-on, then `b`.
  action.session.removeSesInfo('li');
  await wire.answer('-6');
  await wire.logOn();
  await wire.answer('0', '70');
  await wire.answer('0', '71');
  await last;
  expect(wire.sent.map((one) => one[0]).join('')).toBe('aab');
});

test('what a pull brings has arrived, whatever the answer says', async () => {
  const { send, shown, wire, action } = await startPage();
  const sending = send('a');
  const id = shown()[0]?.id;
  await vi.waitFor(() => expect(wire.sent).toHaveLength(1));
  // `cli_msg_id` ties the pulled message to the one already shown, which therefore gets id 70
  // before its own request is answered. The refusal that follows must not undo that.
  const pulled = { srv_msg_id: '70', cli_msg_id: id, msg_order: '7', from_uid: '1', msg: {} };
  action.message.receive({ sessionId: 'li', messages: messagesOf({ msg_list: [pulled] }) });
  expect(shown()).toMatchObject([{ id: '70' }]);
  await wire.answer('31');
  expect(await sending).toMatchObject({ srv_msg_id: '70', res: { err_code: '0' } });
  expect(shown()).toMatchObject([{ id: '70' }]);
  expect(shown()[0]?.sendError).toBeUndefined();
});

test('a page that ends leaves what was not taken, ready for the next try', async () => {
  const first = await startPage();
  const done = first.send('a');
  await first.wire.answer('0');
  await done;
  void first.send('b');
  const id = first.shown()[1]?.id ?? '';
  // Real time for the unsent message to reach the disk, from which the next page has to read it.
  await new Promise((resolve) => setTimeout(resolve, 50));

  const { shown, sendMsg, wire } = await startPage();
  await vi.waitFor(() => expect(shown()).toMatchObject([{ id, sendError: true }]));
  const again = sendMsg({ sessionId: 'li', serverId: id, clientId: id });
  await wire.answer('0');
  await again;
  // Each page has its own `Wire`, so this lists the second page's requests only: `a`, which the
  // server took, isn't sent again.
  expect(wire.sent).toEqual([`b ${id}`]);

  const third = await startPage();
  // Without this wait the list could be empty merely because the disk hadn't been read yet.
  await third.action.message.idxDbReady();
  expect(third.shown()).toEqual([]);
});
