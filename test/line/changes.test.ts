/*
 * Edits and takes back messages in one browser page and watches in a second page, logged in as the
 * other person, what arrives there. In between, the server loses a request or its answer, refuses
 * it, or gets a correction from the user's phone. A test usually writes a message, changes it
 * through the message's menu, disturbs that one request and then checks both pages, and often the
 * number of requests. Server, pages and conversation are shared by the tests, so each works with
 * words of its own, and the broken line is restored after each test.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { SAMPLE } from '../../server/index';
import { startTestServer, type TestServer } from '../../server/testing';
import { hurry } from '../tools/hurry';
import { rowOf } from '../tools/opened';
import { openWriters } from '../tools/two-people';

/** The request that changes a message. */
const CHANGE = '10017';

let server: TestServer;
let browser: Browser;
let page: Page;
let there: Page;

beforeAll(async () => {
  server = await startTestServer();
  const started = await openWriters(server, [SAMPLE.account, 'lisi']);
  browser = started.browser;
  [page, there] = started.writers.map((writer) => writer.page) as [Page, Page];
  for (const at of [page, there]) await at.evaluate(hurry);
  await rowOf(page, '李四').click();
  await rowOf(there, '张三').click();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

/**
 * The text matches as a part, so "taxi" also finds "taxi at six". Of several matches the one
 * furthest down the list counts.
 */
const message = (at: Page, text: string) =>
  at.locator('.im-content-list-item', { hasText: text }).last();
const editor = () => page.getByRole('textbox', { name: '消息输入框' });
const written = () => editor().textContent();
const errors = () => page.locator('.message-notice-error');

/**
 * Returns once the other person sees the message. A test that breaks the line or edits afterwards
 * can therefore rely on the server having it.
 */
async function write(text: string): Promise<void> {
  await editor().click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
  await message(there, text).waitFor();
}

async function choose(text: string, name: string): Promise<void> {
  await message(page, text).locator('.msg-info').click({ button: 'right' });
  await page.getByRole('menuitem', { name, exact: true }).click();
}

/**
 * Does nothing until a test has broken the line. It is not reset afterwards, so it also runs after
 * tests that have already restored the line themselves, and after later ones that never broke it:
 * calling it repeatedly must do no harm.
 */
let restore = () => {};
afterEach(() => restore());

/**
 * Breaks the line right after the request to change a message. Answers a function that restores it.
 */
async function breakBehind(lost: 'request' | 'answer', run: () => Promise<void>) {
  // The loss and the wait are both set up before the action, which may send its request at once.
  // The line goes down only when the request has come, so that it is this request that suffers and
  // the client can't repeat it before the test allows it.
  server.lose(CHANGE, lost);
  const asked = server.next(CHANGE);
  await run();
  await asked;
  restore = server.goOffline();
  return restore;
}

/** Puts a message into the editor, and some more letters behind it. */
async function edit(text: string, more: string): Promise<void> {
  await choose(text, '编辑');
  // Letters typed before the editor holds the old words would end up in front of them or in
  // another sentence.
  await expect.poll(written).toBe(text);
  await page.keyboard.type(more);
}

/** Writes a message and changes it by some more letters, behind which the line breaks. The composer is free again then. */
async function editInVain(text: string, more: string, lost: 'request' | 'answer' = 'request') {
  await write(text);
  await edit(text, more);
  const comeBack = await breakBehind(lost, () => page.keyboard.press('Enter'));
  await page.locator('.send-box-saving').waitFor({ state: 'detached' });
  // The message already shows the new words here, with a sign of progress, although the server
  // hasn't confirmed them.
  await message(page, text + more)
    .locator('.status-progress')
    .waitFor();
  return comeBack;
}

/** Has the server refuse the edit that this sends. */
async function refuse(run: () => unknown): Promise<void> {
  // A notice left from before would satisfy the wait at the end, and the refusal would seem to
  // have been seen too early.
  await errors().waitFor({ state: 'detached' });
  server.answerOnce(CHANGE, { err_code: '31' });
  await run();
  await errors().waitFor();
}

/** What was refused lies with the message, which says what it said before. */
async function chooseRefused(text: string, name: string): Promise<void> {
  await message(page, text).getByTitle('编辑未保存').click();
  await page.getByRole('menuitem', { name, exact: true }).click();
}

/** What was refused at once comes back by itself. On a slow machine he fetches it at its message. */
async function takeBack(text: string, refused: string): Promise<void> {
  // Looks once and doesn't wait: both outcomes are allowed, and only one of them needs the menu.
  const isLate = await message(page, text).getByTitle('编辑未保存').isVisible();
  if (isLate) await chooseRefused(text, '重新编辑');
  await expect.poll(written).toBe(refused);
}

async function empty(): Promise<void> {
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
}

async function goAwayAndBack(): Promise<void> {
  await rowOf(page, '桌面端项目组').click();
  await rowOf(page, '李四').click();
  // Waits for an editor that can be written in, since keys pressed earlier would be lost.
  await editor().and(page.locator('[contenteditable]')).waitFor();
}

/** A message as the server has it. */
function stored(text: string) {
  // The quotes around the text make it match a whole string in the JSON body: "taxi" doesn't find
  // "taxi at six". Words that JSON escapes, such as a quotation mark, wouldn't be found.
  const messages = [...server.world.conversations.values()].flatMap((one) => one.messages);
  const found = messages.findLast(({ body }) => body.includes(`"${text}"`));
  if (!found) throw new Error(`Nobody has written ${text}`);
  return found;
}

/** What the user's phone makes of a message. */
function withWords(body: string, words: string): string {
  // Keeps the other fields of the body and replaces the content by the one text. The new mts comes
  // after the spread and so wins over an old one; it is in seconds and lies 60 ahead of this
  // machine's clock.
  const { r, ...rest } = JSON.parse(body);
  const mts = Math.floor(Date.now() / 1000) + 60;
  return JSON.stringify({ ...rest, r: { ...r, mts }, dt: [{ txt: { v: words } }] });
}

async function correctThere(text: string, words: string): Promise<void> {
  // Needs the words that the server has now, which after a refused edit are still the old ones.
  const { id, order, body } = stored(text);
  const lisi = [...server.world.users.values()].find(({ account }) => account === 'lisi');
  // The same account on another device, so the page learns of the change from outside, as the
  // final wait shows.
  const phone = await server.login(SAMPLE.account, 'phone', '4');
  await phone.ask(CHANGE, {
    object_id: lisi?.uid,
    conv_type: '1',
    modify_msg_id: id,
    modify_msg_order: String(order),
    modify_status: '2',
    modify_msg_type: '1',
    modify_msg_content: withWords(body, words),
  });
  await message(page, words).waitFor();
}

/** How many requests to change a message have come since, and with how many different ids. */
function asked(before: number): [times: number, ids: number] {
  // A repeated request keeps its id. If 3 had come before and 5 have come now, the last two with
  // the same id, the answer is [2, 1]: sent twice, meant once.
  const ids = server.received(CHANGE).map(({ data }) => data.cli_msg_id);
  return [ids.length - before, new Set(ids.slice(before)).size];
}

test.each([
  ['answer', 1],
  ['request', 2],
] as const)(
  'when the %s of an edit gets lost, the edit arrives, and the next sentence is a message of its own',
  async (lost, times) => {
    const text = `price 10, ${lost}`;
    const before = server.received(CHANGE).length;
    // If the answer is lost, the server already has the edit, and one request must do. If the
    // request is lost, it takes a second one, with the same id.
    const comeBack = await editInVain(text, '!', lost);
    // Typed while the edit still waits for the line. These words must neither join the edit nor
    // vanish when it is settled.
    await page.keyboard.type('see you at five');
    await page.keyboard.press('Enter');
    await expect.poll(written).toBe('');
    comeBack();

    await message(there, 'see you at five').waitFor();
    await message(there, `${text}!`).getByText('已编辑').waitFor();
    await message(page, `${text}!`).locator('.status-progress').waitFor({ state: 'detached' });
    expect(asked(before)).toEqual([times, 1]);
    expect(await there.getByText(`${text}!see you`).count()).toBe(0);
    expect(await errors().count()).toBe(0);
  },
);

test('who corrects a message again before the first edit has arrived goes on from his new words', async () => {
  const comeBack = await editInVain('bread 2', ' euros');
  // Finds the message by words that the server doesn't have yet, because the page shows the
  // waiting edit.
  await edit('bread 2 euros', ' each');
  await page.keyboard.press('Enter');
  await expect.poll(written).toBe('');
  comeBack();
  await message(there, 'bread 2 euros each').getByText('已编辑').waitFor();
  // If the second edit had gone wrong, its added letters could turn up as a message of their own,
  // which the next line rules out.
  await write('and milk');
  expect(await there.getByText(/^ each/).count()).toBe(0);
  expect(await errors().count()).toBe(0);
});

test('who cancels an edit at its message changes nothing', async () => {
  const before = server.received(CHANGE).length;
  const comeBack = await editInVain('coffee', ' at five');
  // The list of conversations must not announce words that aren't saved.
  expect(await rowOf(page, '李四').textContent()).not.toContain('at five');
  await message(page, 'coffee at five').getByTitle('取消').click();
  await page.getByText('coffee at five').waitFor({ state: 'detached' });
  comeBack();
  // Its arrival proves that the line works again. Only then does the count mean something: the one
  // request is the lost one, and the cancelled edit was not repeated.
  await write('milk');
  expect(asked(before)).toEqual([1, 1]);
  expect(await there.getByText('coffee at five').count()).toBe(0);
});

test.each([['answer'], ['request']] as const)(
  'when the %s of a recall gets lost, the message is taken back all the same',
  async (lost) => {
    const text = `password, ${lost}`;
    await write(text);
    const before = server.received(CHANGE).length;
    const comeBack = await breakBehind(lost, () => choose(text, '撤回'));
    comeBack();
    for (const at of [page, there]) await message(at, text).waitFor({ state: 'detached' });
    // Unlike an edit, a recall is asked for twice in both cases, with the same id. The count is
    // polled because the message may have vanished before the second request has come.
    await expect.poll(() => asked(before)).toEqual([2, 1]);
    expect(await errors().count()).toBe(0);
  },
);

test('who takes a message back while its edit waits gets the new words for another one', async () => {
  const before = server.received(CHANGE).length;
  const comeBack = await editInVain('ice cream', ' for all');
  // The edit has not reached the server, so the recall concerns the message with its old words,
  // while the page offers the new ones for writing again.
  await choose('ice cream for all', '撤回');
  comeBack();
  await message(there, 'ice cream').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: '重新编辑' }).last().click();
  await expect.poll(written).toBe('ice cream for all');
  await page.keyboard.press('Enter');
  await message(there, 'ice cream for all').waitFor();
  // The edit went out once, and the recall.
  expect(asked(before)).toEqual([2, 2]);
  expect(await errors().count()).toBe(0);
});

test('a refused edit comes back to who waits for it, with all that he adds', async () => {
  await write('lunch at noon');
  await edit('lunch at noon', '?');
  await refuse(() => page.keyboard.press('Enter'));
  await takeBack('lunch at noon', 'lunch at noon?');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('or at one');
  await page.keyboard.press('Enter');
  // The line break adds no character to the text that is compared, hence "noon?or". That the whole
  // arrives as an edited message shows that the added line belongs to the refused edit.
  await message(there, 'lunch at noon?or at one').getByText('已编辑').waitFor();
  await expect.poll(written).toBe('');
});

test.each([
  ['looks into another conversation', 'plane', goAwayAndBack],
  ['starts the client again', 'ship', async () => void (await page.reload())],
])(
  'who %s without having touched a refused edit writes the next message, and what he has corrected on his phone stays',
  async (_what, text, run) => {
    await write(text);
    await edit(text, ' at one');
    await refuse(() => page.keyboard.press('Enter'));
    await takeBack(text, `${text} at one`);
    // Changes the message on the server while the refused words still lie in the editor.
    await correctThere(text, `${text} at two`);
    await run();
    // The message shows the phone's words, and the refused ones are kept beside it instead of in
    // the editor. So the next sentence can't become an edit by accident.
    await message(page, `${text} at two`).getByTitle('编辑未保存').waitFor();
    await editor().click();
    await page.keyboard.type(`see you at the ${text}`);
    await page.keyboard.press('Enter');
    await message(there, `see you at the ${text}`).waitFor();
    await message(there, `${text} at two`).waitFor();

    // The row in the list keeps its mark for as long as the refused edit is neither sent nor
    // dropped; sending it below takes the mark away.
    await rowOf(page, '李四').locator('.is-unsent').waitFor();
    await chooseRefused(`${text} at two`, '重新编辑');
    await expect.poll(written).toBe(`${text} at one`);
    await page.keyboard.type('!');
    await page.keyboard.press('Enter');
    await message(there, `${text} at one!`).waitFor();
    await rowOf(page, '李四').locator('.is-unsent').waitFor({ state: 'detached' });
  },
);

test('an edit that is on its way writes over nothing that was corrected on the phone meanwhile', async () => {
  const comeBack = await editInVain('taxi', ' at six');
  const taxi = stored('taxi');
  // Written straight into the server's data while the page is offline. The waiting edit is thus
  // based on words that are no longer there when it arrives.
  taxi.body = withWords(taxi.body, 'taxi at seven');
  comeBack();
  await errors().waitFor();
  await message(page, 'taxi at seven').waitFor();
  // Trying again by hand is a decision made in view of the phone's words, so this time the edit
  // does replace them.
  await chooseRefused('taxi at seven', '重试');
  await message(there, 'taxi at six').waitFor();
  await errors().waitFor({ state: 'detached' });
});

test('an edit writes over nothing that was corrected on the phone since it was begun, however often he tries', async () => {
  await write('cab');
  await edit('cab', ' at six');
  // The phone's correction comes while the editor is open, before the edit is sent. The edit must
  // be judged by the words it was begun from, not by those at the moment of sending.
  await correctThere('cab', 'cab at seven');
  await page.keyboard.press('Enter');
  await message(page, 'cab at seven').getByTitle('编辑未保存').waitFor();
  // The editor is empty by now, and another Enter must not send the refused edit after all.
  await page.keyboard.press('Enter');
  expect(await written()).toBe('');
  await chooseRefused('cab at seven', '丢弃');
  await write('thanks');
  expect(await there.getByText('cab at six').count()).toBe(0);
  await errors().waitFor({ state: 'detached' });
});

test('a late answer leaves the caret and the keys where the user is', async () => {
  await write('train');
  // An unfinished sentence of two lines, which has to make way for the edit and come back once
  // that is sent.
  await page.keyboard.type('one');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('two');
  await edit('train', '?');
  const comeBack = await breakBehind('request', () => page.keyboard.press('Enter'));
  // The two lines read as one word because the break between them has no character in the text.
  await expect.poll(written).toBe('onetwo');
  await page.keyboard.type(' and four');
  // Five steps, one for each character of " four", put the caret behind "and". With " thr" the
  // text is "onetwo and thr four", and "ee or" completes it after the late answer. Had the answer
  // moved the caret or taken the focus, these letters would land elsewhere.
  for (const _letter of ' four') await page.keyboard.press('ArrowLeft');
  await page.keyboard.type(' thr');
  comeBack();
  await message(there, 'train?').getByText('已编辑').waitFor();
  await message(page, 'train?').locator('.status-progress').waitFor({ state: 'detached' });
  await page.keyboard.type('ee or');
  expect(await written()).toBe('onetwo and three or four');
  await page.keyboard.press('Enter');
  await message(there, 'two and three or four').waitFor();
});

test('an edit that is refused while another is written stays with its message until the user drops it', async () => {
  await write('dinner');
  const comeBack = await editInVain('supper', ' at six');
  await edit('dinner', ' at');
  // The refusal is arranged before the line comes back, so it meets the waiting edit of "supper"
  // and not that of "dinner", which is still being written.
  await refuse(comeBack);
  // Still goes into the edit of "dinner": the refused words must not take over an editor that is
  // in use.
  await page.keyboard.type(' seven');
  await page.keyboard.press('Enter');
  await message(there, 'dinner at seven').getByText('已编辑').waitFor();
  await expect.poll(written).toBe('');
  await chooseRefused('supper', '丢弃');
  await message(page, 'supper').getByTitle('编辑未保存').waitFor({ state: 'detached' });
  await message(page, 'supper').waitFor();
});

test('a refused edit that newer messages have pushed far up is a click away', async () => {
  await write('ferry');
  await edit('ferry', '!');
  await refuse(() => page.keyboard.press('Enter'));
  await takeBack('ferry', 'ferry!');
  await goAwayAndBack();
  await message(page, 'ferry').getByTitle('编辑未保存').waitFor();
  const toEdit = page.getByRole('button', { name: '编辑未保存' });
  expect(await toEdit.count()).toBe(1);
  await there.evaluate(async () => {
    const sessionId = globalThis.__zxImStore__?.state.session.current ?? '';
    // Each message is awaited before the next, which keeps the waves in order.
    const say = (val: string) =>
      window.sending.sendMessages({ sessionId, messageType: '1', value: { val } });
    for (let wave = 1; wave <= 50; wave += 1) await say(`wave ${wave}`);
  });
  await message(page, 'wave 50').waitFor();
  // The list has let go of the old message, so it can't be reached by its element. The button has
  // to bring it back.
  await message(page, 'ferry').waitFor({ state: 'detached' });
  await toEdit.click();
  await chooseRefused('ferry', '重试');
  await message(page, 'ferry!').waitFor();
  await toEdit.waitFor({ state: 'detached' });
});

test('who empties a refused edit and writes it anew still changes the message', async () => {
  await write('tram');
  await page.keyboard.type('half a sen');
  // Sends the words unchanged; the refusal is what matters here, not the difference.
  await edit('tram', '');
  await refuse(() => page.keyboard.press('Enter'));
  await takeBack('tram', 'tram');
  // An empty editor doesn't end the edit: what is typed next still replaces "tram" instead of
  // becoming a new message.
  await empty();
  await page.keyboard.type('bus');
  await page.keyboard.press('Enter');
  await message(there, 'bus').getByText('已编辑').waitFor();
  // The sentence begun before the edit returns only after the edit has been accepted, and can then
  // be finished.
  await expect.poll(written).toBe('half a sen');
  await page.keyboard.type('tence');
  await page.keyboard.press('Enter');
  await message(there, 'half a sentence').waitFor();
});

/** A picture from the clipboard. */
const insertPicture = () =>
  page.evaluate(async () => {
    const canvas = new OffscreenCanvas(90, 60);
    canvas.getContext('2d')?.fillRect(0, 0, 90, 60);
    const file = new File([await canvas.convertToBlob()], 'map.png', { type: 'image/png' });
    // The width given here is what the test later looks for in the other person's page.
    window._msgInputCom?.insertImgs([{ file, width: 90, height: 60 }]);
  });

test('a refused edit keeps its picture and its quote over a restart, until it is sent', async () => {
  await write('where is it?');
  await choose('where is it?', '引用');
  await page.keyboard.type('here');
  await page.keyboard.press('Enter');
  await message(there, 'here').waitFor();
  await edit('here', ': ');
  await insertPicture();
  await refuse(() => page.keyboard.press('Enter'));
  // Whatever survives must come from storage, since the reload discards the page's memory.
  await page.reload();
  await rowOf(page, '李四').click();
  await chooseRefused('here', '重试');
  const changed = message(there, 'here: ');
  await changed.locator('img[data-width="90"]').waitFor();
  await changed.getByText('where is it?').waitFor();
  // It is the picture, and no empty frame.
  await changed.locator('img[data-width="90"]').evaluate((picture) => {
    // Decoding rejects if the picture can't be loaded, and that fails the test.
    if (picture instanceof HTMLImageElement) return picture.decode();
  });
});

test('a recall that the end of the program has overtaken is told of at the next start', async () => {
  await write('salary list');
  // Only the request gets lost here and the line stays up, so the recall is still open when the
  // page is reloaded.
  server.lose(CHANGE, 'request');
  await choose('salary list', '撤回');
  await message(page, 'salary list').locator('.status-progress').waitFor();
  await page.reload();
  await page.getByText('消息撤回失败').waitFor();
  await rowOf(page, '李四').click();
  // The message is still there: the new start reports the failure and leaves the recall undone.
  await message(page, 'salary list').waitFor();
});

test('a sentence that was refused is told of in the list, also after a restart, until it is sent', async () => {
  const told = rowOf(page, '李四').locator('.is-unsent');
  await editor().click();
  await page.keyboard.type('see you');
  // Refuses the next message that is sent, as opposed to a change of one.
  server.answerOnce('10000', { err_code: '31' });
  await page.keyboard.press('Enter');
  await rowOf(page, '桌面端项目组').click();
  await told.waitFor();
  await page.reload();
  await told.waitFor();
  await rowOf(page, '李四').click();
  await message(page, 'see you').getByTitle('重试').click();
  await told.waitFor({ state: 'detached' });
  await message(there, 'see you').waitFor();
});
