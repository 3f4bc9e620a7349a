// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { MessageBody } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, piecesOf, startStore } from '../store.fake';
import { showChangeError } from './changes-errors';

// Edits that wait are written to IndexedDB, so one test's leftovers would otherwise turn up as
// waiting edits in the next.
beforeEach(emptyDisk);
// The mock of showChangeError lives as long as the module does. Without clearing its calls,
// refusals() would also list what earlier tests were told. Real timers come back first because one
// test replaces setTimeout.
afterEach(() => {
  vi.useRealTimers();
  clearPage();
  vi.clearAllMocks();
});

// The mock wraps the real function: its calls are recorded, and the text still reaches the page,
// where told() reads it.
vi.mock(import('./changes-errors'), async (load) => ({
  showChangeError: vi.fn((await load()).showChangeError),
}));

const REACTIONS = [{ emoji: '[赞]', num: '1', users: [{ uid: '5' }] }];

/**
 * Merges into the login object that the store already uses, so fields that aren't named keep their
 * value. A whenLoggedOn given in "more" therefore stays until another one is set.
 */
const setLine = (isLoggedOn: boolean, more = {}): void =>
  void Object.assign(globalThis.__mainIo__?.login ?? {}, { isLoggedOn, ...more });

/** A conversation with one message of the user's own, and a server that answers with the code. */
async function start(code = '0', sendFile?: () => Promise<Rec>) {
  // Edits, marks and reactions all go out through GoEmojiReplyMsg, so this one mock counts every
  // change except a recall.
  const modify = vi.fn(async (_request: Rec) => answered({}, code));
  const revoke = vi.fn(async (_request: Rec) =>
    answered({ msg: { r: { type: '11' }, dt: [{ tips: { event: 'recallMsg' } }] } }, code),
  );
  /** What the message says on the server, for whoever looks. */
  const pull = vi.fn(async (_request: Rec) => answered({ msg_list: [] }));
  const io = {
    msg: { GoEmojiReplyMsg: modify, GoRevokeMsg: revoke },
    single: { GoSyncMsg: pull },
    login: { isLoggedOn: true, whenLoggedOn: async () => setLine(true) },
  } as object;
  const action = { file: { sendFile } } as object;
  const page = await startStore({ io, action });
  // pinMessage refuses when this entry is missing, and takes conv_type from its type.
  page.action.session.update({ key: '5', value: { id: '5', type: '1', maxServerId: '70' } });
  const msg = { r: { type: '1', ts: 1 }, u: { uid: '1' }, dt: [{ txt: { v: 'a' } }] };
  const at = [{ uid: '0', n: 'all' }];
  // As the wire has them: numbers may be texts.
  const body = { ...msg, at, reactions: REACTIONS } as unknown as MessageBody;
  page.action.message.messageUpdate('70', { type: '1', msg: body, msgOrder: '7' });
  // Reads the content of the latest request only. After an edit and a mark it shows the mark, and
  // it throws when nothing has gone out yet.
  const sent = () => JSON.parse(String(modify.mock.lastCall?.[0].modify_msg_content));
  return {
    modify,
    revoke,
    /** The line breaks behind the request. */
    breakOff(request: typeof modify | typeof revoke): void {
      // Only the next request is lost; the one after it gets the normal answer again. The line is
      // already down when the answer "-6" arrives, as it would be after a real break.
      request.mockImplementationOnce(async () => {
        setLine(false);
        return answered({}, '-6');
      });
    },
    // The body is worked out anew at each look, so it may depend on what has been sent by then.
    sayThere: (there: () => Rec): void =>
      void pull.mockImplementation(async () =>
        answered({ msg_list: [{ srv_msg_id: '70', from_uid: '1', msg: there() }] }),
      ),
    sent,
    msg,
    ...page.action.message,
    // These are functions because an update puts a new object into the map; a value read once
    // would show the old state.
    message: () => page.state.message.messageInfo.get('70'),
    waiting: () => page.state.message.edits.get('70'),
    last: () => page.state.session.sessionInfo.get('5')?.msg,
    // One entry for each call, holding its arguments, so a single refusal reads [['text']].
    refusals: () => vi.mocked(showChangeError).mock.calls,
    told: () => document.body.textContent,
  };
}

/**
 * The default value fits a text message, type "1"; a message of type "19" takes a list of pieces
 * instead. The mention differs from the one in the message, which shows whose mentions win.
 */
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
  // The mentions come from the edit, with "name" turned into "n", and replace the earlier "all".
  // The reactions come from the message, with the text "1" turned into the number 1.
  expect(sent()).toMatchObject({
    dt: [{ txt: { v: 'b' } }],
    r: { type: '1', ts: 1 },
    at: [{ uid: '5', n: 'Li' }],
    reactions: [{ emoji: '[赞]', num: 1, users: [{ uid: '5' }] }],
  });
  expect(message()).toMatchObject({ isReadByUI: false, msg: { dt: [{ txt: { v: 'b' } }] } });
  // The list of conversations must hold the very same body, not an equal copy.
  expect(last()).toBe(message()?.msg);
});

test.each([
  ['31', '消息编辑失败，可能缺少必要的权限等。'],
  ['500', '消息编辑失败！'],
])('an edit that the server answers with %s changes nothing', async (code, text) => {
  const { sendModifyMessage, msg, message, told } = await start(code);
  const before = message();
  expect(await sendModifyMessage(edit(msg, { val: 'b' }))).toBe(false);
  // Compared by identity: the entry may not even be replaced by an equal one.
  expect(message()).toBe(before);
  await vi.waitFor(() => expect(told()).toContain(text));
});

test('an edit whose picture can’t be sent isn’t sent either', async () => {
  // Sending the file fails with 500, although the server would accept the edit itself with "0".
  const { sendModifyMessage, modify, msg } = await start('0', async () => answered({}, '500'));
  const value = [{ key: 'img', file: new File(['x'], 'a.png') }];
  expect(await sendModifyMessage(edit(msg, value, '19'))).toBe(false);
  expect(modify).not.toHaveBeenCalled();
});

test('a mark goes with the whole message, also when only its body is known', async () => {
  const { pinMessage, sent, message, msg } = await start();
  expect(await pinMessage({ sesId: '5', msgId: '70', action: '1' })).toBe(true);
  const pin = { action: '1', op_uid: '1' };
  // A mark writes the whole body, so the words and the mention have to be in the request or they
  // would be lost for everybody.
  expect(sent()).toMatchObject({ dt: msg.dt, r: { ...msg.r, pin }, at: [{ uid: '0' }] });
  expect(message()?.msg.r).toMatchObject({ pin });
  // Message 9 isn't in the store, so msgData is used. It has no mark, so taking one off counts as
  // done without a request.
  expect(await pinMessage({ sesId: '5', msgId: '9', msgData: msg, action: '0' })).toBe(true);
  // Without msgData there is no body to write, and the mark is refused before anything goes out.
  expect(await pinMessage({ sesId: '5', msgId: '9', action: '0' })).toBe(false);
});

test('a recalled message becomes a line that says so, in the list of conversations too', async () => {
  const { recallMessage, msg, message, last } = await start();
  await recallMessage({ object_id: '5', conv_type: '1', modify_msg_id: '70', msg });
  expect(message()).toMatchObject({ type: '11', msg: { dt: [{ tips: { event: 'recallMsg' } }] } });
  expect(last()).toBe(message()?.msg);
});

/**
 * The form on the wire, with the event below "content". The answer to a recall has it directly
 * below "tips", since the client library has decoded that one.
 */
const RECALLED = { r: { type: '11' }, dt: [{ tips: { content: { event: 'recallMsg' } } }] };
/**
 * Set by user 9, so that it can't be taken for a mark of the user's own, who is 1.
 */
const PIN = { action: '1', op_uid: '9' };
const MARK = { sesId: '5', msgId: '70', action: '1' };

// Each row gives what the server shows when it is asked after the loss, how many requests go out
// in all, and whether the edit succeeds. Only an untouched or merely marked message gets a second
// request. In the row "within its second" the change times are equal, so the differing words "c"
// have to decide.
test.each<[string, (msg: Rec, edit: Rec) => Rec, sent: number, isDone: boolean]>([
  ['is there', (_msg, edit) => edit, 1, true],
  ['isn’t there', (msg) => ({ ...msg, r: { type: '1', ts: 1, pin: PIN } }), 2, true],
  ['was overtaken by another', (msg) => ({ ...msg, r: { type: '1', mts: 5 } }), 1, false],
  [
    'was overtaken within its second',
    (msg, edit) => ({ ...msg, dt: [{ txt: { v: 'c' } }], r: edit.r }),
    1,
    false,
  ],
  ['was overtaken by a recall', () => RECALLED, 1, false],
])('an edit whose answer got lost and that %s', async (_what, there, count, isDone) => {
  const page = await start();
  const { modify, sent, msg, message } = page;
  page.breakOff(modify);
  page.sayThere(() => there(msg, sent()));
  expect(await page.sendModifyMessage(edit(msg, { val: 'b' }))).toBe(isDone);
  // A repeat must carry the cli_msg_id of the first request: two requests, but one distinct id.
  const requests = modify.mock.calls.map(([request]) => request.cli_msg_id);
  expect([requests.length, new Set(requests).size]).toEqual([count, 1]);
  // After a failure the message shows what the server has, such as "c", and not the words of the
  // edit.
  const said = isDone ? { dt: [{ txt: { v: 'b' } }] } : { dt: there(msg, {}).dt };
  expect(message()?.msg).toMatchObject(said);
  // Marks that others have set meanwhile stay.
  if (count === 2) expect([sent().r.pin, message()?.msg.r?.pin]).toEqual([PIN, PIN]);
  expect(page.refusals()).toEqual(isDone ? [] : [['消息编辑失败！']]);
});

// The functions in a row are the changes that arrive, in order, while the edit waits for its
// answer. The times 5 and 9e9 lie before and after the edit's own. In the last row the edit had
// already been seen, so it counts as done although a later correction replaced it.
test.each<[string, ((msg: Rec, edit: Rec) => Rec)[], sent: number, isDone: boolean]>([
  ['nothing else has happened', [], 2, true],
  ['somebody has marked it', [(msg) => ({ ...msg, r: { type: '1', ts: 1, pin: PIN } })], 2, true],
  ['it was corrected elsewhere', [(msg) => ({ ...msg, r: { type: '1', mts: 5 } })], 1, false],
  [
    'it was corrected elsewhere once the edit was there',
    [(_msg, edit) => edit, (msg) => ({ ...msg, r: { type: '1', mts: 9e9 } })],
    1,
    true,
  ],
])('an edit that nobody answers, while %s', async (_what, told, count, isDone) => {
  const page = await start();
  const { modify, sent, msg, message } = page;
  // The server knows exactly what this client has been told, so a look brings nothing new.
  page.sayThere(() => message()?.msg ?? {});
  // Only these two are replaced. The clock and the other ways of scheduling stay real, so that the
  // fake database keeps working.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The first request never gets an answer; a second one would get the normal answer at once.
  modify.mockReturnValueOnce(new Promise(() => {}));
  const isEdited = page.sendModifyMessage(edit(msg, { val: 'b' }));
  // The loop below calls sent(), which needs a request to read.
  await vi.waitFor(() => expect(modify).toHaveBeenCalled());
  for (const change of told) {
    const now: MessageBody = change(msg, sent());
    page.noteChange('70', now);
    page.mergeMsgInfo('70', { msg: now });
  }
  const last = message()?.msg;
  // Enough time for the edit to give up waiting for its answer.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await isEdited).toBe(isDone);
  expect(modify).toHaveBeenCalledTimes(count);
  // With one request the words stay as the last change left them, even where the edit counts as
  // done.
  expect(message()?.msg.dt).toMatchObject(count === 2 ? [{ txt: { v: 'b' } }] : (last?.dt ?? []));
  expect(page.waiting()?.stage).toBe(isDone ? undefined : 'refused');
  expect(page.refusals()).toEqual(isDone ? [] : [['消息编辑失败！']]);
});

test('a recall goes out again, before an edit of the message, which ends', async () => {
  const page = await start();
  const { modify, revoke, msg } = page;
  page.breakOff(modify);
  page.breakOff(revoke);
  page.sayThere(() => msg);
  let comeBack = () => {};
  const back = new Promise<void>((resolve) => {
    comeBack = resolve;
  });
  // Holds the line back until comeBack is called, so that both requests are lost before either can
  // be repeated.
  setLine(true, { whenLoggedOn: () => back });
  const isEdited = page.sendModifyMessage(edit(msg, { val: 'b' }));
  await vi.waitFor(() => expect(modify).toHaveBeenCalled());
  const request = { object_id: '5', conv_type: '1', modify_msg_id: '70', cli_msg_id: '3', msg };
  // Marks the waiting edit as refused at once, before the recall itself has an answer.
  const recalled = page.recallMessage(request);
  await vi.waitFor(() => expect(revoke).toHaveBeenCalled());
  comeBack();
  await recalled;
  // The recall is repeated with the same request, and so with the same cli_msg_id.
  expect(revoke.mock.calls).toEqual([[request], [request]]);
  // Neither true nor false: the edit was dropped in favour of the recall, which is no failure to
  // tell of.
  expect(await isEdited).toBeUndefined();
  expect(modify).toHaveBeenCalledOnce();
  expect(page.message()?.type).toBe('11');
  expect(page.refusals()).toEqual([]);
});

test.each<[string, Rec, boolean]>([
  [
    'is there',
    { r: { type: '1', pin: PIN }, reactions: [{ emoji: '[OK]', users: [{ uid: '1' }] }] },
    true,
  ],
  ['isn’t there', { r: { type: '1' } }, false],
])(
  'a mark and an emoji whose answer got lost go out once, and fail if nothing %s',
  async (_what, there, isDone) => {
    const page = await start();
    const { modify } = page;
    // The mark found there is from user 9. That suffices, since only the mark's action is
    // compared, while a reaction must be the user's own.
    page.sayThere(() => ({ ...page.msg, ...there }));
    page.breakOff(modify);
    expect(await page.pinMessage({ sesId: '5', msgId: '70', action: '1' })).toBe(isDone);
    // Each call breaks off one request only, so the reaction needs its own.
    page.breakOff(modify);
    const emojiAction = { action: '1', emoji: '[OK]', uid: '1' };
    const content = { modify_msg_content: JSON.stringify({ emojiAction }) };
    await page.emojiReply({ object_id: '5', conv_type: '1', modify_msg_id: '70', ...content });
    // One for the mark and one for the reaction: neither is repeated, whatever the look finds.
    expect(modify).toHaveBeenCalledTimes(2);
    expect(page.refusals()).toEqual(isDone ? [] : [['消息标记失败！'], ['表情回复操作失败！']]);
  },
);

test('an edit waits on the disk for its user alone, and goes out again when he wants it', async () => {
  const page = await start();
  const { modify, waiting, sent } = page;
  page.sayThere(() => page.msg);
  modify.mockReturnValueOnce(new Promise(() => {}));
  void page.sendModifyMessage(edit(page.msg, { val: 'b' }));
  // The edit has to be on the disk of user 1 before the user changes, or there would be nothing to
  // find again.
  await vi.waitFor(async () => expect(await piecesOf('unsaved_data_1')).toEqual(['70']));
  // The new uid is set before the store is emptied and opened again, so that it reads the disk of
  // the new user.
  const logIn = (uid: string) => {
    globalThis.__zxMainStore__?.state.loginInfo.loginInfo.set('uid', uid);
    page.destroy();
    return page.idxDbReady();
  };
  await logIn('2');
  expect(waiting()).toBeUndefined();
  await logIn('1');
  // An edit read back from the disk isn't sent by itself. It waits as refused until the user asks
  // for it, which is why there is still one request below.
  await vi.waitFor(() => expect(waiting()?.stage).toBe('refused'));
  expect(modify).toHaveBeenCalledOnce();
  await page.retryEdit('70');
  expect(sent().dt).toMatchObject([{ txt: { v: 'b' } }]);
  expect(waiting()).toBeUndefined();
});

test('an edit that was begun with the words of a refused one goes out, unless others have come meanwhile', async () => {
  const page = await start();
  const { modify, msg, waiting, refusals } = page;
  modify.mockResolvedValueOnce(answered({}, '500'));
  // Not awaited yet: the next line reads the change time of the edit while it is still waiting.
  const first = page.sendModifyMessage(edit(msg, { val: 'b' }));
  // The times of all refused edits whose words the new one builds on: the last one's own, and
  // those it had replaced itself.
  const replaces = [Number(waiting()?.msg.r?.mts), ...(waiting()?.replaces ?? [])];
  await first;
  const next = edit(msg, { val: 'c' });
  const again = () =>
    page.sendModifyMessage({ ...next, modifyInfo: { ...next.modifyInfo, replaces } });
  expect(await again()).toBe(true);
  // A correction with the time 5, which isn't among the replaced ones, so it must come from
  // somebody else.
  page.messageUpdate('70', { msg: { ...msg, r: { type: '1', mts: 5 } } });
  expect(await again()).toBe(false);
  // The refused first edit and the accepted second one. The third was turned down before it went
  // out.
  expect(modify).toHaveBeenCalledTimes(2);
  expect(refusals()).toHaveLength(2);
});

test('whoever recalls a message, its refused words are left, and no failure is told of any more', async () => {
  const page = await start('31');
  await page.sendModifyMessage(edit(page.msg, { val: 'b' }));
  expect(page.hasUnsent('5')).toBe(true);
  // Nobody called recallMessage here; the recall arrives as an ordinary update.
  page.messageUpdate('70', { type: '11', msg: RECALLED });
  expect(page.hasUnsent('5')).toBe(false);
  // The words stay readable, although they no longer count as unsent.
  expect(page.waiting()?.msg.dt).toMatchObject([{ txt: { v: 'b' } }]);
});

test('a mark that is chosen twice on a slow line goes out once', async () => {
  const { pinMessage, modify, refusals } = await start();
  // Both are begun before either has an answer. The second succeeds without a request of its own.
  const marks = [pinMessage(MARK), pinMessage(MARK)];
  expect(await Promise.all(marks)).toEqual([true, true]);
  expect(modify).toHaveBeenCalledOnce();
  expect(refusals()).toEqual([]);
});

test('a recall that the user has made elsewhere is no failure', async () => {
  const page = await start('31');
  page.sayThere(() => RECALLED);
  const { msg } = page;
  await page.recallMessage({ object_id: '5', conv_type: '1', modify_msg_id: '70', msg });
  // After a refused recall, recallMessage looks the message up but merges nothing itself, so the
  // new type comes from that look.
  expect(page.message()?.type).toBe('11');
  expect(page.refusals()).toEqual([]);
});

test('a mark that is set while an edit is on its way takes the new words along', async () => {
  const { sendModifyMessage, pinMessage, modify, sent, msg } = await start();
  const edited = sendModifyMessage(edit(msg, { val: 'b' }));
  // The mark is chosen only once the edit has gone out, so it has to wait for its turn. It reads
  // the body when that turn comes, and finds "b" instead of "a".
  await vi.waitFor(() => expect(modify).toHaveBeenCalledOnce());
  await Promise.all([edited, pinMessage({ sesId: '5', msgId: '70', action: '1' })]);
  expect(sent()).toMatchObject({ dt: [{ txt: { v: 'b' } }], r: { pin: { action: '1' } } });
});

/** The line breaks behind a change, and is back when another user has logged in. */
async function changeUsers(
  page: Awaited<ReturnType<typeof start>>,
  change: () => void,
  meanwhile = () => {},
) {
  page.breakOff(page.modify);
  let comeBack = () => {};
  const back = new Promise<void>((resolve) => {
    comeBack = resolve;
  });
  // The line counts as on, but whoever waits for it is held until comeBack.
  setLine(true, { whenLoggedOn: () => back });
  change();
  await vi.waitFor(() => expect(page.modify).toHaveBeenCalledOnce());
  // Runs while the first change is still unanswered, so whatever it begins queues behind that
  // change.
  meanwhile();
  page.destroy();
  globalThis.__zxMainStore__?.state.loginInfo.loginInfo.set('uid', '2');
  setLine(true);
  // Must come last: the old change may go on only when the other user is in place.
  comeBack();
}

test('whoever logs in next can mark what the last user couldn’t', async () => {
  const page = await start();
  await changeUsers(page, () => void page.pinMessage(MARK));
  // The lost mark of user 1 must not block this one. The body is passed along because the store
  // was emptied in between.
  expect(await page.pinMessage({ ...MARK, msgData: page.msg })).toBe(true);
});

test('a mark that waits for an edit isn’t set in the name of whoever logs in next', async () => {
  const page = await start();
  let isMarked: Promise<boolean> | undefined;
  const change = () => void page.sendModifyMessage(edit(page.msg, { val: 'b' }));
  await changeUsers(page, change, () => {
    // Begun by user 1, but its turn comes when user 2 is logged in. It then ends without a request
    // and without a message.
    isMarked = page.pinMessage(MARK);
  });
  expect(await isMarked).toBe(false);
  // The one request is the edit; neither its repeat nor the mark has gone out.
  expect(page.modify).toHaveBeenCalledOnce();
  expect(page.refusals()).toEqual([]);
});
