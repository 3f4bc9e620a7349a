// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import type { Rec } from '../../shared/values/read';
import { answered, emptyDisk, NOW, startStore } from '../store/store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

/**
 * The sender defaults to "5", the other person of the chat. Tests about the user's own message
 * pass "1" instead.
 */
const body = (words: string, uid = '5') => ({
  r: { type: '1' },
  u: { uid },
  dt: [{ txt: { v: words } }],
});

/**
 * It brings no `recallTime`, so `withRecallTime` has to add one before the body is stored.
 */
const RECALL = {
  r: { type: '11' },
  dt: [{ tips: { content: { event: 'recallMsg', sender: { uid: '5' } } } }],
};

/** The user is "1", and has the newest message of "5" here. */
async function start(fromId = '5') {
  const msgTrain = {
    updateEmojiItem: vi.fn(),
    updateMsgTrainReadStatus: vi.fn(),
    updateMsgTrainWords: vi.fn(),
  };
  // Holds the resolvers of requests still waiting, oldest first. While one waits, a test can let a
  // notice overtake it.
  const answers: (() => void)[] = [];
  const sent: Rec[] = [];
  /** Answers once `answer` is called. */
  const modify = (request: Rec) => {
    // The body travels as JSON text and is parsed here so that tests can compare it. It is noted
    // before the answer exists, so a longer `sent` proves that the request is out.
    sent.push(JSON.parse(String(request.modify_msg_content)));
    return new Promise((resolve) => answers.push(() => resolve(answered())));
  };
  const { action, state } = await startStore({
    action: { msgTrain },
    io: {
      msg: { GoEmojiReplyMsg: modify, GoRevokeMsg: async () => answered({ msg: RECALL }) },
    } as object,
  });
  const { changeMessage } = await import('./message-changes');
  const flags = { at: 0, audio: 0, follow: 0, emoji: 0 };
  // `maxServerId` equals the id of the message below, so that message is the newest one and its
  // edits also reach the conversation's entry in the list.
  action.session.update({
    key: '5',
    value: { id: '5', type: '1', title: 'Li', maxServerId: '70', flags },
  });
  // The mention of user "1" together with `isReadByUI: false` makes `wasMention` true in
  // `changeMessage`, which the recall test depends on.
  const msg = { ...body('before'), at: [{ uid: '1' }] };
  action.message.messageUpdate('70', { type: '1', fromId, msg, isReadByUI: false });
  const tell = (content: Rec, from_app_id = '1') => {
    // With `edit_uid` "5", `conversationOf` takes the editor as the conversation. When a test sets
    // it to "1", the user's own id, the reactor "5" or else `conv_id` leads to the same
    // conversation.
    const changed = { srv_msg_id: '70', conv_type: '1', conv_id: '5', edit_uid: '5', ...content };
    changeMessage({ from_app_id, push_msg: { protocol: '1003', content: changed } });
  };
  return {
    ...action.message,
    mergeSesInfo: action.session.mergeSesInfo,
    tell,
    msgTrain,
    sent,
    answer: () => answers.shift()?.(),
    message: () => state.message.messageInfo.get('70'),
    session: () => state.session.sessionInfo.get('5'),
  };
}

test('an edit shows in the message and in the list; an app that says the same changes nothing', async () => {
  const { tell, message, session } = await start();
  tell({ msg_content: body('from an app') }, '2001');
  expect(message()?.msg).toMatchObject(body('before'));
  tell({ msg_content: body('after') });
  // An exact comparison: the edit brings a whole body, so the mention in the stored one is gone as
  // well.
  expect(message()?.msg).toEqual(body('after'));
  expect(session()?.msg).toEqual(body('after'));
});

test('whoever an edit names as its writer, the message stays that of its sender', async () => {
  const { tell, message, session } = await start();
  // The body claims writer "9", but `writerOf` finds "5" in the stored `fromId`, and that id is
  // what must end up in the message and in the list.
  tell({ msg_content: body('Pay at once', '9') });
  for (const msg of [message()?.msg, session()?.msg]) {
    expect(msg).toMatchObject({ u: { uid: '5' }, dt: [{ txt: { v: 'Pay at once' } }] });
  }
});

test('a recalled message is a line with its time, and mentions nobody any more', async () => {
  const { tell, message, msgTrain } = await start();
  const tips = { content: { event: 'recallMsg', sender: { uid: '5' } } };
  tell({ msg_content: { r: { type: '11' }, u: { uid: '5' }, dt: [{ tips }] } });
  expect(message()).toMatchObject({
    type: '11',
    msg: { dt: [{ tips: { content: { event: 'recallMsg', recallTime: String(NOW) } } }] },
  });
  expect(msgTrain.updateMsgTrainReadStatus).toHaveBeenCalledWith({ msgId: '70' });
  // The second argument is the stored body, recall time included, because `readChange` adds the
  // time before the change is handed to anybody.
  expect(msgTrain.updateMsgTrainWords).toHaveBeenCalledWith('70', message()?.msg);
});

test.each<[string, (page: Awaited<ReturnType<typeof start>>) => unknown, string]>([
  ['somebody edits', ({ tell }) => tell({ msg_content: body('after') }), 'after'],
  ['somebody recalls', ({ tell }) => tell({ msg_content: RECALL }), '撤回'],
  [
    'the user edits',
    async ({ answer, sendModifyMessage, sent }) => {
      const modifyInfo = { id: '70', ...body('before', '1') };
      const value = { val: 'after' };
      const edited = sendModifyMessage({ sessionId: '5', modifyInfo, messageType: '1', value });
      // The request doesn't go out at once. Answering earlier would find an empty queue and do
      // nothing, and `edited` would then wait for ever.
      await expect.poll(() => sent.length).toBe(1);
      answer();
      await edited;
    },
    'after',
  ],
  [
    'the user recalls',
    ({ recallMessage }) =>
      recallMessage({ object_id: '5', conv_type: '1', modify_msg_id: '70', msg: body('before') }),
    '撤回',
  ],
])('what %s says the same on top of its group', async (_what, change, words) => {
  const page = await start();
  const [pinned, other] = ['70', '60'].map((msgId) => ({ msgId, uid: '5', txt: 'before' }));
  // With "80" as the newest id, message "70" is no longer the one shown in the list, so the pinned
  // entry has to be found by its own `msgId`. The entry for "60" must keep its text and its place.
  page.mergeSesInfo('5', { maxServerId: '80', stickMsgs: [other, pinned] });
  await change(page);
  const now = { ...pinned, txt: expect.stringContaining(words) };
  expect(page.session()?.stickMsgs).toEqual([other, now]);
});

test('a message can be recalled whatever its body holds', async () => {
  const { tell, message } = await start();
  // If the 7 were stored as `at`, the next change would throw at `before?.msg.at?.some(...)`,
  // since optional chaining guards against null and undefined but not against a number.
  tell({ msg_content: { ...body('stays'), at: 7, reactions: 7 } });
  tell({ msg_content: body('goes') });
  expect(message()?.msg).toEqual(body('goes'));
});

// Columns are the author, the reactor, `reactions_action` and the expected calls of
// `updateEmojiItem`. Withdrawn reactions and the user's own are still passed on; a reaction to a
// message of "5" is not.
test.each([
  ['1', '5', '1', 1],
  ['1', '5', '0', 1],
  ['1', '1', '1', 1],
  ['5', '5', '1', 0],
])('a message of %s that %s reacts to (%s)', async (author, reactor, added, told) => {
  const { tell, session, message, msgTrain } = await start(author);
  const reactions = [{ emoji: '[强]', users: [{ uid: reactor }] }];
  tell({
    msg_content: { ...body('x', author), reactions },
    reactions_from_uid: reactor,
    reactions_action: added,
    edit_uid: reactor,
  });
  expect(message()?.msg.reactions).toEqual(reactions);
  expect(msgTrain.updateEmojiItem).toHaveBeenCalledTimes(told);
  const isNews = author === '1' && reactor === '5' && added === '1';
  // The flag starts as the number 0 and is set as the text "1", so a plain 0 shows that nothing
  // has written it. That takes another person's new reaction to the user's message.
  expect(session()?.flags.emoji).toBe(isNews ? '1' : 0);
  // A reaction skips `tellEdit`, so the body it carries doesn't become the text in the list.
  expect(session()?.msg).not.toMatchObject({ dt: [{ txt: { v: 'x' } }] });
});

// Each test starts a change, lets a notice arrive while the request hangs, and then answers it.
// What is stored in the end must contain the notice's news.
describe('what the user changes on a slow line changes nothing else', () => {
  const mark = { sesId: '5', msgId: '70' };
  const edit = {
    sessionId: '5',
    modifyInfo: { id: '70', ...body('before', '1') },
    messageType: '1',
    value: { val: 'edited' },
  };
  const reactions = [{ emoji: '[强]', num: 1, users: [{ uid: '5' }] }];

  test('a mark leaves what was corrected elsewhere meanwhile', async () => {
    const { tell, pinMessage, answer, message, sent } = await start('1');
    const marked = pinMessage({ ...mark, action: '1' });
    tell({ msg_content: body('corrected', '1'), edit_uid: '1' });
    answer();
    await marked;
    expect(message()?.msg).toMatchObject(body('corrected', '1'));
    // `msgData` is deliberately stale, yet the request must carry the corrected body from the
    // store. Nobody answers this request, so it isn't awaited. `sent` can be read at once because
    // `pinMessage` sends without a pause, unlike `sendModifyMessage`.
    void pinMessage({ ...mark, action: '1', msgData: body('before', '1') });
    expect(sent.at(-1)).toMatchObject(body('corrected', '1'));
  });

  test('a mark stands with what others have answered meanwhile', async () => {
    const { tell, pinMessage, answer, message } = await start('1');
    const marked = pinMessage({ ...mark, action: '1' });
    const msg_content = { ...body('before', '1'), reactions };
    tell({ msg_content, reactions_from_uid: '5', reactions_action: '1' });
    answer();
    await marked;
    // The mark comes from the user's request and the emoji from the notice. Storing the body as it
    // was when the request left would lose the emoji.
    expect(message()?.msg).toMatchObject({ r: { pin: { action: '1' } }, reactions });
  });

  test('an edit keeps the emoji and the mark that came while it was written and sent', async () => {
    const { tell, sendModifyMessage, answer, message, session, sent } = await start('1');
    const pin = { action: '1', op_uid: '5' };
    const pinned = { ...body('before', '1'), r: { type: '1', pin } };
    tell({ msg_content: pinned });
    const edited = sendModifyMessage(edit);
    // `edit.modifyInfo` knows of no mark, so the `pin` in the request can only come from the
    // stored message.
    await expect.poll(() => sent).toMatchObject([{ r: { pin } }]);
    const msg_content = { ...pinned, reactions };
    tell({ msg_content, reactions_from_uid: '5', reactions_action: '1' });
    answer();
    await edited;
    const now = { dt: [{ txt: { v: 'edited' } }], r: { pin }, reactions };
    expect([message()?.msg, session()?.msg]).toMatchObject([now, now]);
  });

  test('an edit doesn’t undo a later one', async () => {
    const { tell, sendModifyMessage, answer, message, sent } = await start('1');
    const edited = sendModifyMessage(edit);
    await expect.poll(() => sent.length).toBe(1);
    tell({ msg_content: body('edited again', '1'), edit_uid: '1' });
    answer();
    await edited;
    // The answer to the first edit arrives last, but writing its text "edited" now would cover the
    // newer words.
    expect(message()?.msg).toMatchObject(body('edited again', '1'));
  });
});
