// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import { list, type Rec, record } from '../../shared/values/read';
import { answered, emptyDisk, startStore } from '../store/store.fake';

beforeEach(emptyDisk);
afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

type Answer = ReturnType<typeof answered>;

/** An upload that ends as the test wants it. */
class Upload {
  /**
   * A placeholder until the promise below hands over its resolver. The methods look the field up
   * when called, so they reach the real one.
   */
  #end = (_answer: Answer) => {};
  /**
   * The code under test both awaits an upload and calls `abort` on it, so the promise itself
   * carries the controls. An abort resolves with -9, the one failure for which no toast is shown.
   */
  readonly answer = Object.assign(
    new Promise<Answer>((resolve) => {
      this.#end = resolve;
    }),
    { abort: () => this.#end(answered({}, '-9')), stop: () => {}, start: () => {} },
  );
  succeed = (fid: string) => this.#end(answered({ fid, md5: 'm' }));
  /**
   * What counts as failure is the missing `fid`; the code only decides about the toast.
   */
  fail = () => this.#end(answered({}, '500'));
}

const LI = { id: 'li', type: '1', fromId: 'li', toUid: '1', isOneCompany: '1', maxServerId: '0' };
/**
 * Width and height aren't zero, since a picture without a size would be sent as a file.
 */
const picture = (name: string) => ({
  key: 'img',
  file: new File(['x'], name),
  width: 2,
  height: 1,
});

/**
 * `inTime` stands for the wait for the organisation's newest rules. By default it's over at once;
 * a test can pass a promise that it settles itself.
 */
async function startPage(inTime = async () => {}) {
  const uploads = new Map<string, Upload>();
  const sendFile = vi.fn(({ file }: { file: File }) => {
    const upload = new Upload();
    // Kept by file name, so a second try with the same file replaces the first upload, and `get`
    // then answers the newer one.
    uploads.set(file.name, upload);
    return upload.answer;
  });
  const taken = { srv_msg_id: '70', msg_order: '7', msg_time: '9', msg: {} };
  const GoMsg = vi.fn(async (_message: Rec) => answered(taken));
  const { state, action } = await startStore({
    company: { err_code: '0' },
    action: { file: { sendFile }, renewals: { inTime } },
    io: { single: { GoMsg } },
  });
  action.session.update({ key: 'li', value: LI });
  const sending = await import('.');
  const { runAbortHandlers } = await import('./abort-handlers');
  const { messageInfo, messageList } = state.message;
  // The first message of the conversation, looked up anew at each call because its id changes once
  // the server has taken it. Undefined when the conversation is empty.
  const message = () => messageInfo.get(messageList.get('li')?.[0]?.id ?? '');
  const items = () => GoMsg.mock.lastCall?.[0].msg;
  return { ...sending, runAbortHandlers, action, uploads, sendFile, GoMsg, message, items };
}

test('a text with pictures goes when all are there; the next try uploads only what lacks', async () => {
  const page = await startPage();
  const value = [{ key: 'txt', val: 'a' }, picture('1.png'), picture('2.png'), picture('3.png')];
  const first = page.sendMessages({ sessionId: 'li', messageType: '19', value });
  const id = page.message()?.serverId ?? '';
  page.uploads.get('1.png')?.succeed('f1');
  // Handlers are numbered by picture, not by item, so 0 is `1.png` although a text stands before
  // it. Once its handler is gone, that upload has ended and the failure of `2.png` can't abort it.
  // `3.png` is still open and is aborted.
  await vi.waitFor(() => expect(globalThis._reqAbortHandlers?.[id]).not.toHaveProperty('0'));
  page.uploads.get('2.png')?.fail();
  expect(await first).toBeUndefined();
  expect(page.message()).toMatchObject({ uploadError: true, uploadLoading: false });
  expect(page.GoMsg).not.toHaveBeenCalled();

  // Cleared so that the two calls expected below are those of the second try: `2.png`, which
  // failed, and `3.png`, which was aborted.
  page.sendFile.mockClear();
  const again = { sessionId: 'li', serverId: id, clientId: id, isMixed: true };
  const second = page.sendMsg(again);
  await vi.waitFor(() => expect(page.sendFile).toHaveBeenCalledTimes(2));
  for (const name of ['2', '3']) page.uploads.get(`${name}.png`)?.succeed(`f${name}`);
  await second;
  // The text has no `mid`. The pictures keep their written order, with `f1` left over from the
  // first try.
  expect(list(page.items()).map((item) => record(item).mid)).toEqual([undefined, 'f1', 'f2', 'f3']);
});

test('a message that was taken back during its upload neither comes back nor goes out', async () => {
  const { message, ...page } = await startPage();
  const sending = page.sendFileMessages(new File(['x'], 'a.txt'), { sessionId: 'li' });
  const id = message()?.serverId ?? '';
  // The abort settles the upload, but the code waiting for it continues only after the deletion in
  // the next line. It then finds no message to write its result into.
  page.runAbortHandlers(id);
  page.action.message.deleteMessage('li', id);
  expect(await sending).toBeUndefined();
  expect(message()).toBeUndefined();
  expect(page.GoMsg).not.toHaveBeenCalled();
});

type Page = Awaited<ReturnType<typeof startPage>>;

/**
 * Both requests upload a file called `a`, one as a file and one as a picture within a text, so the
 * same steps and the same expected `a` fit either way of uploading.
 */
const FILE = { messageType: '13', value: { name: 'a' }, file: new File(['x'], 'a') };
const TEXT = { messageType: '19', value: [{ key: 'txt', val: 'a' }, picture('a')] };

// The last column is what must reach the server although the upload ends after the user's act:
// removing the conversation doesn't hold the message back, logging out does.
test.each<[string, (page: Page) => void, string[]]>([
  ['removes its conversation', ({ action }) => action.session.removeSesInfo('li'), ['a']],
  [
    'logs out',
    ({ action }) => {
      globalThis.__zxMainStore__?.state.loginInfo.loginInfo.clear();
      action.session.destroy();
      action.message.destroy();
    },
    [],
  ],
])('what is being uploaded when the user %s', async (_what, act, expected) => {
  for (const request of [FILE, TEXT]) {
    const page = await startPage();
    const sending = page.sendMessages({ sessionId: 'li', ...request });
    // Has to come before the upload succeeds, so that the message is already gone from the store
    // when the result arrives.
    act(page);
    page.uploads.get('a')?.succeed('f');
    await sending;
    expect(arrived(page)).toEqual(expected);
    expect(page.message()).toBeUndefined();
  }
});

test('a picture of no size goes as a file; one that this client has lost doesn’t go at all', async () => {
  const page = await startPage();
  const [file, value] = [new File(['x'], 'a.png'), { name: 'a.png', width: 0, height: 0 }];
  const sending = page.sendMessages({ sessionId: 'li', messageType: '4', value, file });
  const id = page.message()?.serverId ?? '';
  expect(page.message()).toMatchObject({ type: '13', isImg: false });
  page.uploads.get('a.png')?.fail();
  await sending;
  // Plays a page that no longer has the file. The item has no `mid` either, so there is nothing to
  // upload and nothing to refer to, and the message is marked as failed again.
  page.action.message.mergeMsgInfo(id, { file: null });
  const again = { sessionId: 'li', serverId: id, clientId: id };
  expect(await page.sendMsg(again)).toBeUndefined();
  expect(page.message()).toMatchObject({ uploadError: true, sendLoading: false });
  expect(page.GoMsg).not.toHaveBeenCalled();
});

test('to a stranger nothing is sent: the message has failed, and a tip says why', async () => {
  const page = await startPage();
  // Both flags at 0 make the other person a stranger.
  page.action.session.mergeSesInfo('li', { isOneCompany: '0', isExternalUser: '0' });
  await page.sendMessages({ sessionId: 'li', messageType: '1', value: { val: 'a' } });
  expect(page.GoMsg).not.toHaveBeenCalled();
  expect(page.message()).toMatchObject({ sendError: true, sendLoading: false });
  const shown = globalThis.__zxImStore__?.state.message.messageList.get('li') ?? [];
  // The failed message comes first in the list, the tip right after it.
  const tip = globalThis.__zxImStore__?.state.message.messageInfo.get(shown[1]?.id ?? '');
  expect(tip?.msg.client_dt).toMatchObject([{ key: 'tips', event: 'notFriend' }]);
});

/**
 * What reached the server, in order: a file shows by its name, a text by its words. Only the first
 * item of each message counts, so a text with pictures is known by its text.
 */
const arrived = ({ GoMsg }: Awaited<ReturnType<typeof startPage>>) =>
  GoMsg.mock.calls.map(([{ msg }]) => record(list(msg)[0]).name ?? record(list(msg)[0]).val);

test('texts with pictures arrive as they were written; one without pictures waits for none', async () => {
  const page = await startPage();
  const write = (messageType: string, value: unknown) =>
    page.sendMessages({ sessionId: 'li', messageType, value });
  void write('19', [{ key: 'txt', val: 'first' }, picture('1.png')]);
  void write('19', [{ key: 'txt', val: 'second' }, picture('2.png')]);
  // The second message is ready first but stays behind the first one. The plain text has no upload
  // and passes both.
  page.uploads.get('2.png')?.succeed('f2');
  await write('1', { val: 'hello' });
  page.uploads.get('1.png')?.succeed('f1');
  await vi.waitFor(() => expect(arrived(page)).toEqual(['hello', 'first', 'second']));
});

test('a text with a picture waits for no film', async () => {
  const page = await startPage();
  vi.useFakeTimers();
  void page.sendFileMessages(new File(['x'], 'film'), { sessionId: 'li' });
  const value = [{ key: 'txt', val: 'look' }, picture('1.png')];
  void page.sendMessages({ sessionId: 'li', messageType: '19', value });
  page.uploads.get('1.png')?.succeed('f1');
  // One second is well below the ten for which a finished upload waits for earlier ones, so the
  // text can't have gone out merely because its patience ended.
  await vi.advanceTimersByTimeAsync(1000);
  expect(arrived(page)).toEqual(['look']);
});

test('files arrive as they were chosen; neither a failed one nor a text has to wait', async () => {
  const page = await startPage();
  for (const name of ['1', '2', 'lost', '3']) {
    void page.sendFileMessages(new File(['x'], name), { sessionId: 'li' });
  }
  page.uploads.get('3')?.succeed('f3');
  // The failed file gives up its place. `3` and `2` are ready by then, but `1` still holds the
  // head of the line; when it ends, all three leave in the order chosen.
  page.uploads.get('lost')?.fail();
  page.uploads.get('2')?.succeed('f2');
  await page.sendMessages({ sessionId: 'li', messageType: '1', value: { val: 'hello' } });
  expect(arrived(page)).toEqual(['hello']);
  page.uploads.get('1')?.succeed('f1');
  await vi.waitFor(() => expect(arrived(page)).toEqual(['hello', '1', '2', '3']));
});

// Only a file waits for the rules; `b.png` is a picture and doesn't, yet stays behind `a`, whose
// place in the line isn't free until the rules are there.
test('a file waits for the newest rules in its place; texts wait neither for them nor for it', async () => {
  let tell = () => {};
  const told = new Promise<void>((resolve) => {
    tell = resolve;
  });
  const page = await startPage(() => told);
  for (const [messageType, name] of [['13', 'a'] as const, ['4', 'b.png'] as const]) {
    const value = { name, width: 2, height: 1 };
    const file = new File(['x'], name);
    void page.sendMessages({ sessionId: 'li', messageType, value, file });
    page.uploads.get(name)?.succeed(name);
  }
  await page.sendMessages({ sessionId: 'li', messageType: '1', value: { val: 'hello' } });
  expect(arrived(page)).toEqual(['hello']);
  // It is on the server already.
  const value = { name: 'forwarded', mid: 'f' };
  void page.sendMessages({ sessionId: 'li', messageType: '13', value });
  // A turn of the event loop lets pending promises run, so a message that didn't wait would have
  // shown up by now.
  await new Promise((resolve) => setTimeout(resolve));
  expect(arrived(page)).toEqual(['hello']);
  tell();
  await vi.waitFor(() => expect(arrived(page)).toEqual(['hello', 'forwarded', 'a', 'b.png']));
});

test('photos wait for a film only for a moment, and keep their order', async () => {
  const page = await startPage();
  vi.useFakeTimers();
  for (const name of ['film', 'a', 'b']) {
    void page.sendFileMessages(new File(['x'], name), { sessionId: 'li' });
  }
  // `b` is ready at 0 s and may wait until 10 s, `a` is ready at 1 s. At 9 s nothing has left. At
  // 10 s `b` drops the film, which isn't ready, from the line but keeps `a`, so `a` goes first and
  // `b` follows.
  page.uploads.get('b')?.succeed('fb');
  await vi.advanceTimersByTimeAsync(1000);
  page.uploads.get('a')?.succeed('fa');
  await vi.advanceTimersByTimeAsync(8000);
  expect(arrived(page)).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(arrived(page)).toEqual(['a', 'b']);
  page.uploads.get('film')?.succeed('ff');
  // No time has to pass: the film has lost its place, so it goes out as soon as the pending
  // promises have run.
  await vi.advanceTimersByTimeAsync(0);
  expect(arrived(page)).toEqual(['a', 'b', 'film']);
});
