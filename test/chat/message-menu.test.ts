/*
 * Two people write to each other in one browser: `page` acts, and `there` mostly serves to check
 * what reached the other side. `write` sends a message and waits for its arrival, and `choose`
 * picks an entry from a message's menu. All tests go on in the same conversation, so they use
 * different texts and must leave no draft behind for the next. Several of them follow one draft,
 * which gives way to an edit and returns when the edit ends.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { rowOf } from '../tools/opened';
import { openWriters } from '../tools/two-people';

let server: RunningServer;
let browser: Browser;
let page: Page;
let there: Page;

beforeAll(async () => {
  server = await startServer();
  const started = await openWriters(server, [SAMPLE.account, 'lisi']);
  browser = started.browser;
  // The writers come in the order of the accounts above. The cast is needed because `map` yields
  // an array of unknown length.
  [page, there] = started.writers.map((writer) => writer.page) as [Page, Page];
  await rowOf(page, '李四').click();
  await rowOf(there, '张三').click();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

/**
 * The text of a quote counts too: once an answer quotes 周五发版, that text finds the answer, being
 * the later of the two. Messages with quotes are therefore looked up by words of their own.
 */
const message = (at: Page, text: string) =>
  at.locator('.im-content-list-item', { hasText: text }).last();
const editor = (at: Page) => at.getByRole('textbox', { name: '消息输入框' });
/**
 * Exact, because 标记 is also a part of 取消标记.
 */
const entry = (at: Page, name: string) => at.getByRole('menuitem', { name, exact: true });

async function write(text: string): Promise<void> {
  await editor(page).click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
  // Seeing the message on the other side proves that it was sent, not only drawn here.
  await message(there, text).waitFor();
}

async function choose(text: string, name: string): Promise<void> {
  await message(page, text).locator('.msg-info').click({ button: 'right' });
  await entry(page, name).click();
}

test('somebody quotes a message, corrects his answer, marks it and takes it back', async () => {
  // The angle brackets show whether the text is kept as text or taken for markup.
  await write('周五发版 <v2>');
  await choose('周五发版', '引用');
  await page.getByText('@张三：周五发版 <v2>', { exact: true }).waitFor();
  await write('收到，周六');
  await message(there, '收到').locator('.quote-box', { hasText: '周五发版' }).waitFor();

  await choose('收到', '编辑');
  // The old text must be in the editor before the keys are pressed. Backspace then takes away 六,
  // and 五 makes it 收到，周五.
  await expect.poll(() => editor(page).textContent()).toBe('收到，周六');
  await editor(page).press('Backspace');
  await page.keyboard.type('五');
  await page.keyboard.press('Enter');
  await message(there, '收到，周五').getByText('已编辑').waitFor();
  // Editing the answer must not cost it its quote.
  await message(there, '收到，周五').locator('.quote-box', { hasText: '周五发版' }).waitFor();

  await choose('收到', '标记');
  await message(there, '收到').getByText('已标记').waitFor();
  await message(there, '收到').locator('.msg-info').click({ button: 'right' });
  // Waits until the menu is open, since counting in a menu that is not there yet would give 0 as
  // well.
  await entry(there, '引用').waitFor();
  expect(await entry(there, '取消标记').count()).toBe(0);
  await there.keyboard.press('Escape');

  await choose('收到', '撤回');
  await message(there, '撤回了一条消息').waitFor();
  expect(await there.getByText('收到，周五').count()).toBe(0);
});

test('Esc ends an answer or an edit that was just begun, and none that was changed since', async () => {
  const text = () => editor(page).textContent();
  const quote = page.locator('.quote-draft');
  await write('谁来记录？');
  // This draft is there before the quote and the edits, and shows what Esc leaves alone or brings
  // back.
  await page.keyboard.type('我');
  await choose('谁来记录', '引用');
  await quote.waitFor();
  await page.keyboard.press('Escape');
  await quote.waitFor({ state: 'detached' });
  expect(await text()).toBe('我');

  await choose('谁来记录', '编辑');
  await expect.poll(text).toBe('谁来记录？');
  await page.keyboard.press('Escape');
  // The edit was not changed, so Esc ends it and the draft from before returns.
  await expect.poll(text).toBe('我');

  await choose('谁来记录', '编辑');
  await expect.poll(text).toBe('谁来记录？');
  await page.keyboard.type('急');
  await page.keyboard.press('Escape');
  // One more letter is enough for Esc to keep the edit, so that no work is lost.
  expect(await text()).toBe('谁来记录？急');
  // Emptied twice, because the draft 我 is still waiting behind the edit.
  await page.evaluate(() => window._msgInputCom?.empty());
  await page.evaluate(() => window._msgInputCom?.empty());
});

/** Adds letters to a message, but holds the edit back until the page's event "save". */
async function editSlowly(text: string, more: string): Promise<void> {
  // The text has to be the whole message, not a part of it, as the editor is compared with text
  // and addition together.
  await choose(text, '编辑');
  await page.keyboard.type(more);
  await expect.poll(() => editor(page).textContent()).toBe(`${text}${more}`);
  await page.evaluate(() => {
    const msg = globalThis.__mainIo__?.msg;
    const save = msg?.GoEmojiReplyMsg;
    // If the page lacks either of them, nothing is replaced and the edit is saved without delay.
    if (!msg || !save) return;
    const GoEmojiReplyMsg: typeof save = async (edit) => {
      // The real function is put back before the waiting starts, so only this one edit is held and
      // the next is saved directly.
      Object.assign(msg, { GoEmojiReplyMsg: save });
      await new Promise((done) => addEventListener('save', done, { once: true }));
      return save(edit);
    };
    Object.assign(msg, { GoEmojiReplyMsg });
  });
  // Returns while the save is still pending. The caller has to send the event "save", or the edit
  // never ends.
  await page.keyboard.press('Enter');
}

test('what somebody writes and quotes while an edit is saved becomes the next message', async () => {
  await write('几点开会？');
  await write('三点');
  await editSlowly('三点', '30');
  // Typed while the edit is held back. Quoting in between must neither lose these words nor attach
  // them to the edit: they join with what follows into 带上电脑.
  await page.keyboard.type('带上');
  await choose('几点开会', '引用');
  await page.keyboard.type('电脑');
  await page.evaluate(() => dispatchEvent(new Event('save')));
  await message(there, '三点30').getByText('已编辑').waitFor();
  await expect.poll(() => editor(page).textContent()).toBe('带上电脑');
  await page.keyboard.press('Enter');
  await message(there, '带上电脑').locator('.quote-box', { hasText: '几点开会' }).waitFor();
});

test('what somebody writes while an edit is saved waits for the end of the next edit', async () => {
  const text = () => editor(page).textContent();
  await write('订会议室');
  await write('订午饭');
  await editSlowly('订午饭', ' x2');
  // Written during the first save, then pushed aside by a second edit. It may come back only when
  // that one ends too.
  await page.keyboard.type('谢谢');
  await choose('订会议室', '编辑');
  await expect.poll(text).toBe('订会议室');
  await page.evaluate(() => dispatchEvent(new Event('save')));
  await message(there, '订午饭 x2').getByText('已编辑').waitFor();
  // Only when the first save is completely over can the next lines show that it left the open edit
  // alone.
  await page.locator('.send-box-saving').waitFor({ state: 'detached' });
  await page.keyboard.type('了');
  expect(await text()).toBe('订会议室了');
  await page.keyboard.press('Enter');
  await message(there, '订会议室了').getByText('已编辑').waitFor();
  await expect.poll(text).toBe('谢谢');
  await page.evaluate(() => window._msgInputCom?.empty());
});

test('what somebody was writing waits until an edit has ended, and goes to nobody', async () => {
  const text = () => editor(page).textContent();
  const startEdit = async (sent: string) => {
    await choose(sent, '编辑');
    await expect.poll(text).toBe(sent);
  };
  // Ends an edit through the menu of the input box, by the entry with the given text.
  const end = async (way: string) => {
    await page.locator('.im-send-box').getByRole('button', { name: '更多' }).click();
    await page.getByText(way).click();
  };
  await write('中午吃饭？');
  await page.keyboard.type('还没想好');
  await startEdit('中午吃饭？');
  // Undo must not reach back beyond the start of the edit and fetch the draft into it.
  await page.keyboard.press('Control+z');
  expect(await text()).toBe('中午吃饭？');
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  // The edit is left empty and the conversation is changed and opened again. What is typed
  // afterwards must still replace the old message, and not go out as a new one.
  await rowOf(page, '桌面端项目组').click();
  await rowOf(page, '李四').click();
  // Both conditions have to hold for the same element: it is the input box, and it can be written
  // in.
  await editor(page).and(page.locator('[contenteditable]')).waitFor();
  await page.keyboard.type('晚上吃饭？');
  await page.keyboard.press('Enter');
  await message(there, '晚上吃饭？').getByText('已编辑').waitFor();
  await expect.poll(text).toBe('还没想好');

  await startEdit('晚上吃饭？');
  await end('取消编辑并清空');
  await expect.poll(text).toBe('还没想好');

  await startEdit('晚上吃饭？');
  await end('转为新消息发送');
  // The text of the edit stays and is continued, so 晚上吃饭？好吗 arrives as a message of its own while
  // the draft goes on waiting.
  await page.keyboard.type('好吗');
  await page.keyboard.press('Enter');
  await message(there, '晚上吃饭？好吗').waitFor();
  await expect.poll(text).toBe('还没想好');
  await page.evaluate(() => window._msgInputCom?.empty());
});

test('the menu opens and works by the keys alone', async () => {
  await write('第一条');
  await write('第二条');
  await page.locator('.im-content-list').focus();
  await page.keyboard.press('Shift+F10');
  // No message was pointed at, so the menu is expected to belong to the last one.
  const marked = page.locator('.on-context-menu', { hasText: '第二条' });
  await marked.waitFor();
  // Near the lower edge it opens upwards, and leaves the message in sight.
  const [said, menu] = await Promise.all(
    [marked.locator('.msg-info'), page.getByRole('menu')].map((one) => one.boundingBox()),
  );
  // The lower edge of the menu may pass the top of the message by one pixel at most: a menu at 300
  // with a height of 200 ends at 500, so the message has to start at 499 or lower.
  expect((menu?.y ?? 0) + (menu?.height ?? 0)).toBeLessThanOrEqual((said?.y ?? 0) + 1);
  // Goes to the last entry, whose dialog is then confirmed by key as well.
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page
    .getByRole('dialog', { name: '请确认' })
    .getByRole('button', { name: '确定' })
    .press('Enter');
  await message(page, '第二条').waitFor({ state: 'hidden' });
  // The message disappears only for the person who removed it, and the other still has it.
  await message(there, '第二条').waitFor();
});

test('several messages go on as one, and a picture that is shown elsewhere goes to others too', async () => {
  await write('甲');
  await write('乙');
  await choose('甲', '多选');
  await message(page, '乙').getByTitle('点击选择本条消息').click();
  await page.getByText('已选中 2 条消息').waitFor();
  await page.getByRole('button', { name: '合并转发' }).click();
  const dialog = (name: string) => page.getByRole('dialog', { name });
  const sendToColleague = async (name: string) => {
    await dialog(name).getByText('李四', { exact: true }).first().click();
    await dialog(name).getByRole('button', { name: '确定' }).click();
    // A dialog that is still closing could get in the way of the next step.
    await dialog(name).waitFor({ state: 'detached' });
  };
  await sendToColleague('合并转发');
  await editor(page).waitFor();
  await message(there, '张三：甲').getByText('张三：乙').waitFor();

  // Raises the event inside the page. The address is passed as an argument, because a function run
  // there cannot see the variables of the test.
  const forward = (imgUrl: string) =>
    page.evaluate(
      (address) => globalThis.__mainEvent__?.emit('sendImgFileToConv', { imgUrl: address }),
      imgUrl,
    );
  // This picture is contained in its address, so no server has to deliver it.
  const dot = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  await forward(dot);
  await sendToColleague('转发图片');
  await there.locator('.im-content-list-item:last-child img.item-pic').waitFor();
  // An address that yields no picture must lead to a message in the dialog.
  await forward(`${server.address}/nowhere.png`);
  await dialog('转发图片').getByText('图片资源加载失败').waitFor();
  await page.keyboard.press('Escape');
});
