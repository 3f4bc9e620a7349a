/*
 * Runs the chat application in a browser and checks who gets the keys: a box that has just been
 * opened, or the composer as soon as nothing else claims them. Server and page are shared and the
 * page isn't reloaded, so beforeEach closes what a test left open and writes the same draft again.
 * Most checks compare that draft and the number of messages with what they were, since a stray key
 * shows up in the text and a stray Enter as a message sent. Focus often moves a little after its
 * cause, which is why it is polled.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningServer, SAMPLE } from '../../server/index';
import { withApp } from '../../server/world/messages';
import { APPROVAL } from '../../server/world/sample/apps';
import { closeNewest } from '../tools/layers';
import { openInBrowser, rowOf } from '../tools/opened';
import { type Opening, openingsOf } from '../tools/openings';

const GROUP = '桌面端项目组';
const SAID = '第一条';
const DRAFT = '半句话';

let server: RunningServer;
let page: Page;
let close: () => Promise<void>;

beforeAll(async () => {
  ({ server, page, close } = await openInBrowser());
  await row(GROUP).click();
  // Keys go to whatever has the focus, so typing has to wait until the box can be edited.
  await editor().and(page.locator('[contenteditable]')).waitFor();
  await page.keyboard.type(SAID);
  await page.keyboard.press('Enter');
  // This message stays in the chat and is the one that later tests open a menu on or look for in a
  // selection.
  await message().waitFor();
});
afterAll(() => close());

const row = (name: string) => rowOf(page, name);
const editor = () => page.getByRole('textbox', { name: '消息输入框' });
/**
 * The last match, because the same text may have been sent more than once.
 */
const message = (text = SAID) => page.locator('.im-content-list-item', { hasText: text }).last();
const button = (name: string) => page.getByRole('button', { name, exact: true });

/** Whether the composer has the keys, and has read its draft. */
const isWriting = () =>
  page.evaluate(() => {
    const editor = window._msgInputCom;
    return editor?.hasFocus() === true && !editor.state.draftReading;
  });
/**
 * The composer's text as it would be sent, with an emoji as its name in brackets. It is undefined
 * while there is no composer.
 */
const written = () => page.evaluate(() => window._msgInputCom?.richValue.txt);
/**
 * Counts the messages of the current chat; undefined without a store or a chat. Tests compare it
 * before and after, so messages left by earlier tests don't matter.
 */
const sent = () =>
  page.evaluate(() => {
    const { session, message } = globalThis.__zxImStore__?.state ?? {};
    return message?.messageList.get(session?.current ?? '')?.length;
  });

/**
 * Handed to evaluate and run in the page. It wants the element itself to have the focus, whereas
 * hasKeys also accepts one inside it.
 */
const isFocused = (element: Element): boolean => element === document.activeElement;

const openMenu = () => message().locator('.msg-info').click({ button: 'right' });

beforeEach(async () => {
  // Whatever lies above the chat has to go first, or the click on the composer would land on it.
  await expect.poll(() => closeNewest(page)).toBe(0);
  await editor().click();
  // Selecting everything first makes the typing replace what the last test left, so each test
  // starts from exactly this draft.
  await page.keyboard.press('Control+a');
  await page.keyboard.type(DRAFT);
});

async function openPicture(): Promise<void> {
  const picture = page.locator('.im-content-list .pic-frame').last();
  await picture.scrollIntoViewIfNeeded();
  // Until it is there, a click asks for it once more.
  await expect.poll(() => picture.getAttribute('class')).not.toContain('img-placeholder');
  await picture.click();
}

/**
 * The table is read while the tests are being collected, before beforeAll has set the page. It
 * therefore holds functions that look the page up when they are called.
 */
const openings: Record<string, Opening> = {
  ...openingsOf(() => page, GROUP),
  // The desktop shows it in a window of its own.
  'a picture': [openPicture, () => page.locator('.pic-preview')],
};

/**
 * Returns a function, as expect.poll needs one to call again and again. The limit of a second
 * keeps a box that isn't there yet from holding up one round for the whole default time.
 */
const hasKeys = (box: () => Locator) => () =>
  box().evaluate((element) => element.contains(document.activeElement), undefined, {
    timeout: 1000,
  });

test.for(Object.entries(openings))('%s', async ([, [open, box, from]]) => {
  const before = await sent();
  await open();
  await expect.poll(hasKeys(box)).toBe(true);
  // Goes to the box if that has the keys. If it went to the composer, the draft would end in x.
  await page.keyboard.type('x');
  expect(await written()).toBe(DRAFT);
  await page.keyboard.press('Escape');
  await box().waitFor({ state: 'hidden' });
  // Some boxes are reached through another one. That one has to get the keys back first and takes
  // an Escape of its own.
  if (from) {
    await expect.poll(hasKeys(from)).toBe(true);
    await page.keyboard.press('Escape');
    await from().waitFor({ state: 'hidden' });
  }
  await expect.poll(isWriting).toBe(true);
  // Shows that the caret is back at the end of the draft, without a click: 半句话 becomes 半句话了.
  await page.keyboard.type('了');
  await expect.poll(written).toBe(`${DRAFT}了`);

  await open();
  await expect.poll(hasKeys(box)).toBe(true);
  // An Enter that slipped through to the composer would send the draft, which would raise the
  // count and empty the text.
  await page.keyboard.press('Enter');
  expect([await sent(), await written()]).toEqual([before, `${DRAFT}了`]);
});

test('a question isn’t answered by the Enter that has opened it, and Enter leaves alone what it would destroy', async () => {
  await openMenu();
  // Jumps to the last entry, the one that deletes the message.
  await page.keyboard.press('End');
  expect(await page.locator('.right-menus-item.active').textContent()).toBe('删除');
  await page.keyboard.down('Enter');
  const question = page.getByRole('alertdialog').or(page.getByRole('dialog', { name: '请确认' }));
  await question.waitFor();
  // Pressing a key that is already down sends repeats, as a held key does. They must not press a
  // button of the question that has just appeared.
  for (let repeats = 0; repeats < 5; repeats += 1) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  expect(await question.getByRole('button', { name: '取消' }).evaluate(isFocused)).toBe(true);
  // A new press, after the key was let go, does count, and it meets the focused button, which
  // cancels.
  await page.keyboard.down('Enter');
  await question.waitFor({ state: 'hidden' });
  // Enter is still held down when the composer gets the focus back.
  for (let repeats = 0; repeats < 5; repeats += 1) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  // Had the repeats reached the composer, the draft would have been sent.
  expect(await written()).toBe(DRAFT);
  expect(await message().isVisible()).toBe(true);
});

test('who has clicked among the messages writes on at once, and turns pages and selects there until then', async () => {
  const list = page.locator('.im-content-list');
  const selected = () => page.evaluate(() => getSelection()?.toString() ?? '');
  await list.click({ position: { x: 5, y: 120 } });
  await expect.poll(() => editor().evaluate(isFocused)).toBe(true);
  // The composer has the focus, yet the last click was among the messages, so Ctrl+A selects
  // those, and nothing of the page around them.
  await page.keyboard.press('Control+a');
  expect(await selected()).toContain(SAID);
  expect(await selected()).not.toContain(GROUP);
  // Typing ends that state. The letter is added to the draft instead of replacing it, and the next
  // Ctrl+A means the composer's text again.
  await page.keyboard.type('b');
  await expect.poll(written).toBe(`${DRAFT}b`);
  await page.keyboard.press('Control+a');
  expect(await selected()).toBe(`${DRAFT}b`);
});

test('what goes later than the click that ends it takes no keys along', async () => {
  await page.evaluate(() => {
    const { ShowDom } = Reflect.get(window, 'KVcomponent');
    const layer = new ShowDom();
    // The button takes the focus by the click and vanishes 100 ms later. The focus mustn't be lost
    // with it but has to end up in the composer.
    const onClick = () => setTimeout(() => layer.remove(), 100);
    const style = { position: 'fixed', zIndex: 9999, top: 0, left: '50%' };
    layer.init(Reflect.get(window, 'React').createElement('button', { onClick, style }, 'Late'));
  });
  await button('Late').click();
  await button('Late').waitFor({ state: 'detached' });
  await expect.poll(() => editor().evaluate(isFocused)).toBe(true);
});

test('who leaves the search writes on', async () => {
  await page.getByRole('combobox', { name: '搜索' }).click();
  await page.keyboard.type('x');
  await page.keyboard.press('Escape');
  await expect.poll(() => editor().evaluate(isFocused)).toBe(true);
  expect(await written()).toBe(DRAFT);
});

test('Tab leads to the messages, and a click away from them', async () => {
  const list = page.locator('.im-content-list');
  // Moves the focus by a real Tab first, so that the list gets it while the keyboard is in use.
  await button('表情').press('Tab');
  await list.focus();
  // In the messages a letter neither moves the focus nor reaches the draft; the last check shows
  // that no x was added.
  await page.keyboard.type('x');
  expect(await list.evaluate(isFocused)).toBe(true);
  await list.click({ position: { x: 5, y: 120 } });
  await expect.poll(() => editor().evaluate(isFocused)).toBe(true);
  expect(await written()).toBe(DRAFT);
});

test('emoji leave the caret in the text, and are chosen by the keys alone', async () => {
  const panel = page.locator('.panel-emo-box');
  // Opened by the mouse, the panel leaves the keys with the composer, even after a click on one of
  // its tabs.
  await button('表情').click();
  await panel.getByRole('tab').last().click();
  await page.keyboard.type('a');
  await expect.poll(written).toBe(`${DRAFT}a`);
  await panel.getByRole('tab').first().click();
  await page.keyboard.press('Escape');

  // Opened by a key, the panel takes the focus itself.
  await button('表情').press('Enter');
  await expect.poll(hasKeys(() => panel)).toBe(true);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowDown');
  const reached = panel.locator(':focus');
  const name = await reached.getAttribute('title');
  // Compares the emoji reached with the first one among its siblings. Lying to the right of it and
  // below it proves that the arrows move in two directions and not along one line.
  const places = await reached.evaluate((one) => {
    const [first] = one.parentElement?.children ?? [];
    const [a, b] = [one.getBoundingClientRect(), first?.getBoundingClientRect()];
    return { right: a.left > (b?.left ?? 0), below: a.top > (b?.top ?? 0) };
  });
  expect(places).toEqual({ right: true, below: true });
  // Tab skips the other emoji.
  await page.keyboard.press('Tab');
  expect(await panel.getByRole('tab', { selected: true }).evaluate(isFocused)).toBe(true);
  // Has to come back to the emoji that Tab left, since the name read above is the one expected in
  // the text.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await page.keyboard.type('b');
  await expect.poll(written).toBe(`${DRAFT}a[${name}]b`);
});

test('who writes a message anew means his text by Ctrl+A', async () => {
  // Sends the draft that beforeEach has typed, to have a message of one's own to take back.
  await page.keyboard.press('Enter');
  await message(DRAFT).locator('.msg-info').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '撤回', exact: true }).click();
  await page.getByText('重新编辑').last().click();
  await expect.poll(written).toBe(DRAFT);
  // The last click was among the messages, which elsewhere makes Ctrl+A select those. Here the
  // text has just been put back for editing, so it has to be selected: b replaces it, where
  // otherwise 半句话b would result.
  await page.keyboard.press('Control+a');
  await page.keyboard.type('b');
  await expect.poll(written).toBe('b');
});

test('a window beside the chat keeps the keys once it is clicked, until it is put aside', async () => {
  await page.evaluate(() => {
    const box = document.createElement('section');
    // Lets a click or a script focus the box without making it a stop for Tab.
    box.tabIndex = -1;
    box.className = 'beside';
    box.style.cssText = 'position: fixed; z-index: 9999; top: 0; left: 50%';
    const gone = document.createElement('button');
    gone.textContent = 'Less';
    // The button that was clicked removes itself, so the focus has to be kept by the box and not
    // fall to the composer.
    gone.onclick = () => gone.remove();
    const aside = document.createElement('button');
    aside.textContent = 'Aside';
    aside.onclick = () => {
      box.style.visibility = 'hidden';
    };
    box.append(gone, aside);
    document.body.append(box);
  });
  await button('Less').click();
  await expect.poll(hasKeys(() => page.locator('.beside'))).toBe(true);
  await page.keyboard.type('x');
  // A dialog above it takes the keys for a while and has to hand them back to the box, not to the
  // composer.
  await page.evaluate(() => Reflect.get(window, 'KVcomponent').Modal.warning({ title: '通知' }));
  await page.getByRole('alertdialog', { name: '通知' }).waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(hasKeys(() => page.locator('.beside'))).toBe(true);
  expect(await written()).toBe(DRAFT);
  // The box is hidden but stays in the document, so being attached isn't enough to keep the keys.
  await button('Aside').click();
  await expect.poll(() => editor().evaluate(isFocused)).toBe(true);
});

// The rows run in this order on one page: the title 收起主导航区 is looked for after 展开主导航区 was clicked,
// and the right-click on it comes before the left one.
test.each([
  ['展开主导航区', 'left'],
  ['收起主导航区', 'right'],
  ['收起主导航区', 'left'],
  ['聊天', 'left'],
] as const)('who has clicked “%s” with the %s button writes on at once', async (name, button) => {
  await page.getByTitle(name, { exact: true }).first().click({ button });
  await expect.poll(() => editor().evaluate(isFocused)).toBe(true);
});

test.each(['创建群聊、添加联系人', '设置'])(
  'Up and Down go through the menu of “%s”',
  async (name) => {
    await button(name).click();
    const entries = page.getByRole('menu').getByRole('menuitem');
    // Up from a menu just opened leads to the last entry, and Down from there wraps around to the
    // first.
    await page.keyboard.press('ArrowUp');
    expect(await entries.last().evaluate(isFocused)).toBe(true);
    await page.keyboard.press('ArrowDown');
    expect(await entries.first().evaluate(isFocused)).toBe(true);
  },
);

test('what is opened from a quoted form lies above it, closes alone, and leaves what was typed', async () => {
  const { messages } = withApp(server.world, APPROVAL, SAMPLE.uid);
  const { id, body } = messages.find((one) => one.body.includes('travel-form')) ?? {};
  // Sends a message that quotes the form, straight through the page's own sending object. Its
  // result isn't awaited; the click on the quote below waits for the message to appear.
  await page.evaluate(
    ([serverId, originJson]) => {
      const sessionId = globalThis.__zxImStore__?.state.session.current ?? '';
      const quote = { serverId, originJson, origtxt: '差旅申请' };
      void window.sending.sendMessages({
        sessionId,
        messageType: '14',
        value: { val: '看看', quote },
      });
    },
    [id, body],
  );
  await page.locator('.quote-box', { hasText: '差旅申请' }).last().click();
  const form = page.locator('.quote-popup');
  const field = form.getByLabel('目的地');
  await field.fill('深圳');
  const menus = page.getByRole('menu');
  // Pairs of a control in the form and the box that it opens. Each box has to be gone again before
  // the next control is clicked.
  const openings: [open: Locator, box: Locator][] = [
    [form.getByRole('combobox'), page.locator('.panel-datepicker-box:visible')],
    [form.getByRole('button', { name: '选择' }).first(), page.locator('.tree-main')],
    [form.getByRole('button', { name: '选择' }).nth(1), page.locator('.kv-modal')],
    [form.getByLabel('交通方式'), menus],
  ];
  for (const [open, box] of openings) {
    await open.click();
    await expect.poll(() => box.evaluate((one) => one.contains(document.activeElement))).toBe(true);
    // The wheel acts on what is under the pointer. Neither scrolling nor clicking within the box
    // may close the form beneath it.
    await box.hover();
    await page.mouse.wheel(0, 50);
    // A click in a menu closes it, so this is only for other boxes.
    if (!(await menus.isVisible())) await box.click({ position: { x: 2, y: 2 } });
    await page.keyboard.press('Escape');
    await box.waitFor({ state: 'hidden' });
    // The Escape was meant for the box alone: the form is still there with the destination typed
    // before the loop.
    expect(await field.inputValue()).toBe('深圳');
  }
  await page.keyboard.press('Escape');
  await form.waitFor({ state: 'hidden' });
});

// The ways are functions because the page doesn't exist yet when this table is built.
test.each<[way: string, go: () => Promise<void>]>([
  ['Tab', () => page.keyboard.press('Tab')],
  ['a click on what it covers', () => page.mouse.click(5, 5)],
])('what opens by itself takes neither caret nor Enter, and %s leads there', async (_way, go) => {
  const before = (await sent()) ?? 0;
  await page.evaluate(() => {
    const { Modal } = Reflect.get(window, 'KVcomponent');
    Modal.warning({ title: '通知', isUncalled: true });
  });
  const notice = page.getByRole('alertdialog', { name: '通知' });
  await notice.waitFor();
  // The notice is open, but the letter and the Enter still belong to the composer, which sends
  // 半句话b: one message more.
  await page.keyboard.type('b');
  await page.keyboard.press('Enter');
  await expect.poll(sent).toBe(before + 1);
  expect(await notice.isVisible()).toBe(true);
  await go();
  await page.keyboard.press('Enter');
  await notice.waitFor({ state: 'hidden' });
  // Sending emptied the composer, so c stands there alone once the notice has given the keys back.
  await page.keyboard.type('c');
  await expect.poll(written).toBe('c');
});

/** Selects from the middle of one message to the middle of another. */
const selectBetween = (from: string, to: string) =>
  page.evaluate(
    ([from, to]) => {
      const range = document.createRange();
      for (const element of document.querySelectorAll('.im-content-list .msg-copy-el')) {
        const text = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode();
        if (text && element.textContent === from) range.setStart(text, from.length / 2);
        if (text && element.textContent === to) range.setEnd(text, to.length / 2);
      }
      getSelection()?.removeAllRanges();
      getSelection()?.addRange(range);
    },
    [from, to] as const,
  );

test('messages are copied with their authors and times, also between two', async () => {
  await row('李四').click();
  const list = page.locator('.im-content-list');
  await list.getByText('评审改到 302 会议室').waitFor();
  await expect.poll(isWriting).toBe(true);
  // Reads what the page has put on the clipboard from the event itself, after listeners further
  // down have had their turn.
  await page.evaluate(() =>
    document.addEventListener('copy', ({ clipboardData }) => {
      Object.assign(window, { copied: clipboardData?.getData('text/plain') });
    }),
  );
  const copy = async (): Promise<string> => {
    // Emptied first, because the wait below ends at any text that isn't empty and would otherwise
    // return the previous copy.
    await page.evaluate(() => Object.assign(window, { copied: '' }));
    await page.keyboard.press('Control+c');
    return (await page.waitForFunction(() => Reflect.get(window, 'copied'))).jsonValue();
  };
  await list.click({ position: { x: 5, y: 120 } });
  await page.keyboard.press('Control+a');
  const copied = await copy();
  expect(copied).toMatch(/(^|\n)李四 \d\d-\d\d \d\d:\d\d:\d\d\n评审改到 302 会议室/);
  expect(copied).toMatch(/\n\n张三 [\d: -]+\n/);
  // No line consists of a time only: it always follows a name.
  expect(copied).not.toMatch(/^[\d: -]+$/m);

  await selectBetween('加上了，谢谢。', '收到，我晚上看。');
  // A blank line parts the messages, and the first line of each holds author and time, so the
  // second is the text. The message between the two ends is copied whole.
  const texts = (await copy()).split('\n\n').map((one) => one.split('\n')[1]);
  expect(texts).toEqual(['，谢谢。', '[文件] 测试用例与排期.csv', '收到，我']);
});
