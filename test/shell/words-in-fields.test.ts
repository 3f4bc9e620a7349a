/*
 * Checks where typed words go after the user has pressed, selected, copied or dragged something
 * beside a field. compose gets the page and not a field, so its word lands wherever the focus is;
 * a click on the field is often left out on purpose, because it would hide a lost focus. One page
 * with one group chat serves all tests, and open layers are closed before each. openings holds the
 * steps that open a place, by its name, and box is the layer opened last.
 */
import type { Locator, Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { compose } from '../tools/input-method';
import { closeNewest } from '../tools/layers';
import { openInBrowser, rowOf } from '../tools/opened';
import { openingsOf } from '../tools/openings';

const GROUP = '桌面端项目组';

let page: Page;

beforeAll(async () => {
  const opened = await openInBrowser();
  page = opened.page;
  await rowOf(page, GROUP).click();
  // The text box also has to be editable, or the first keys could be lost.
  await editor().and(page.locator('[contenteditable]')).waitFor();
  await page.keyboard.type('第一条');
  await page.keyboard.press('Enter');
  await page.locator('.im-content-list-item', { hasText: '第一条' }).last().waitFor();
  return opened.close;
});
// Repeats closeNewest until it gives 0, so a test doesn't begin among the layers of the one
// before.
beforeEach(() => expect.poll(() => closeNewest(page)).toBe(0));

/**
 * These are functions because page is set only in beforeAll, after they are defined.
 */
const editor = () => page.getByRole('textbox', { name: '消息输入框' });
const written = () => page.evaluate(() => window._msgInputCom?.richValue.txt);
const sent = () => page.locator('.im-content-list-item').count();
const message = () => page.locator('.im-content-list .msg-copy-el').last();
const openings = openingsOf(() => page, GROUP);
/** The dialog or panel that was opened last. */
const box = () => page.locator('[role=dialog], .chat-drawer').last();
const clearIn = (field: Locator) => field.locator('xpath=..').getByRole('button', { name: '清空' });

const searchIn = async (place: string): Promise<Locator> => {
  await openings[place]?.[0]();
  // Looks for an input without a type, directly in a label that has an icon; this leaves out tick
  // boxes.
  return box().locator('label:has(svg, i) > input:not([type])').first();
};

/** What is pressed after the first name, and whether the next one takes its place. */
type Press = [place: string, pressed: (box: Locator) => Locator, isChoice: boolean];

// Where the press is a choice, the next name replaces the old one: 吴婷, then 李四 gives 李四. Elsewhere
// the text is kept and gives 吴婷李四.
test.for<Press>([
  [
    'the settings of the chat',
    (box) => box.getByRole('listitem').filter({ hasText: '吴婷' }),
    false,
  ],
  ['the records of the chat', (box) => box.getByRole('tab', { name: '文件' }), false],
  ['a strong notice', (box) => box.getByText('吴婷', { exact: true }), true],
  ['a new group', (box) => box.getByRole('option', { name: '吴婷' }), true],
  ['a new contact', (box) => box.locator('.addcontact-hint'), false],
  ['favourites', (box) => box.getByRole('button', { name: '图片' }), false],
])(
  '%s: the next name goes into the search, whatever was pressed',
  async ([place, pressed, isChoice]) => {
    const field = await searchIn(place);
    await field.click();
    await compose(page, 'wuting', '吴婷');
    await pressed(box()).first().click();
    await compose(page, 'lisi', '李四');
    expect(await field.inputValue()).toBe(isChoice ? '李四' : '吴婷李四');
    // The clear button must leave the focus in the field too, as the next name is written without
    // a click.
    await clearIn(field).click();
    await compose(page, 'wangwu', '王五');
    expect(await field.inputValue()).toBe('王五');
  },
);

test('a name that is looked for anew isn’t sent to the open chat', async () => {
  const before = [await sent(), await written()];
  const field = page.getByRole('combobox', { name: '搜索' });
  await field.click();
  await compose(page, 'lisi', '李四');
  await clearIn(field).click();
  await compose(page, 'zhaomin', '赵敏');
  expect(await field.inputValue()).toBe('赵敏');
  // Had the focus slipped to the editor, this would send 赵敏 to the group.
  await page.keyboard.press('Enter');
  expect([await sent(), await written()]).toEqual(before);
  await page.keyboard.press('Escape');
});

test('beside a search, text can still be selected, and keys stay where they lead', async () => {
  await openings['a strong notice']?.[0]();
  const field = box().locator('.search-field input');
  await field.click();
  const name = box().getByText('吴婷', { exact: true });
  const { x, y, width, height } = (await name.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  // Goes from just inside the left edge to the right edge at half height, in steps, so that the
  // browser sees a drag across the whole name.
  await page.mouse.move(x + 1, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width, y + height / 2, { steps: 4 });
  await page.mouse.up();
  expect(await page.evaluate(() => getSelection()?.toString())).toBe('吴婷');
  await field.click();
  // Tab leads out of the search to a tick box and Space ticks it. The focus must stay there and
  // not be drawn back to the search.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  expect(
    await box()
      .locator('.call-users :checked')
      .evaluateAll((all) => all.length),
  ).toBe(1);
  expect(await page.evaluate(() => document.activeElement?.matches(':checked'))).toBe(true);
});

test('who has clicked among the records turns their pages, and the next word is looked for', async () => {
  await openings['the records of the chat']?.[0]();
  const results = box().locator('.record-results');
  await results
    .locator('.record-entry')
    .first()
    .click({ position: { x: 5, y: 5 } });
  // PageDown must scroll the results, while the word that follows goes into the search without a
  // click.
  await page.keyboard.press('PageDown');
  await expect.poll(() => results.evaluate((one) => one.scrollTop)).toBeGreaterThan(0);
  await compose(page, 'shengji', '升级');
  expect(await box().locator('.search-field input').inputValue()).toBe('升级');
});

test('several senders are chosen one after the other, and their list closes at a press outside', async () => {
  await openings['the records of the chat']?.[0]();
  const field = box().locator('.sender-field input');
  const listed = box().locator('.at-menu-item');
  await field.click();
  await compose(page, 'lisi', '李四');
  await listed.and(page.locator('.active')).filter({ hasText: '李四' }).click();
  await compose(page, 'wuting', '吴婷');
  // Enter takes the highlighted entry, so that has to be 吴婷 before the key is pressed.
  await listed.and(page.locator('.active')).filter({ hasText: '吴婷' }).waitFor();
  await page.keyboard.press('Enter');
  await expect
    .poll(() => box().locator('.from-users li').allInnerTexts())
    .toEqual(['李四', '吴婷']);
  await field.click();
  await listed.first().waitFor();
  await box().getByRole('heading', { name: '添加筛选条件' }).click();
  await listed.first().waitFor({ state: 'detached' });
  // Longer than it takes to open.
  await page.waitForTimeout(300);
  expect(await listed.count()).toBe(0);
});

test.each([
  ['by keys', () => page.keyboard.press('Control+c')],
  [
    'by the menu',
    async () => {
      await message().click({ button: 'right' });
      await page.getByRole('menuitem', { name: '复制', exact: true }).click();
    },
  ],
])('who has copied a word of a message %s writes on', async (_way, copy) => {
  await editor().click();
  // Empties the editor, since the run before leaves 吴婷 there and the last check expects it once.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await message().dblclick();
  // Makes sure that the double click has selected something, or the copy would prove nothing.
  expect(await page.evaluate(() => getSelection()?.isCollapsed)).toBe(false);
  await copy();
  await expect.poll(() => editor().evaluate((one) => one === document.activeElement)).toBe(true);
  await compose(page, 'wuting', '吴婷');
  expect(await written()).toBe('吴婷');
});

const editNotice = async (): Promise<Locator> => {
  await openings['the notice of a group']?.[0]();
  const field = box().getByRole('textbox');
  const edit = box().getByRole('button', { name: '编辑' });
  // The notice opens either as a field or with a button for editing; whichever appears ends the
  // wait.
  await field.or(edit).waitFor();
  if (await edit.isVisible()) await edit.click();
  // A locator is resolved anew at each use, so the caller can keep it while the notice is closed
  // and opened again.
  return field;
};

test('what a group has written is gone on with at its end', async () => {
  const notice = await editNotice();
  await notice.fill('公告');
  await box().getByRole('button', { name: '发布' }).click();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await expect.poll(() => closeNewest(page)).toBe(0);
  await editNotice();
  // No click comes first: with the caret at the start this would give 吴婷公告.
  await compose(page, 'wuting', '吴婷');
  expect(await notice.inputValue()).toBe('公告吴婷');
  await expect.poll(() => closeNewest(page)).toBe(0);

  await openings['the settings of the chat']?.[0]();
  await box().getByRole('button', { name: '编辑群名称' }).click();
  await compose(page, 'wuting', '吴婷');
  expect(await box().getByLabel('编辑群名称').inputValue()).toBe(`${GROUP}吴婷`);
  // Left by Escape and not by Enter, because openings was given the group's name as it stands in
  // GROUP.
  await page.keyboard.press('Escape');
});

test.each([
  ['a notice', 1000, editNotice],
  [
    'a quick reply',
    5000,
    async () => {
      await openings['quick replies']?.[0]();
      await box().getByRole('button', { name: '添加快捷回复' }).click();
      return box().getByRole('textbox');
    },
  ],
])('the last word that %s has room for is a word', async (_text, longest, open) => {
  const field = await open();
  // Leaves room for two characters: of 1000, 998 are letters and the first 我们 fills the rest, so
  // the second finds no room.
  await field.fill('a'.repeat(longest - 2));
  await compose(page, 'women', '我们');
  await compose(page, 'women', '我们');
  // With each a taken out, any letter of 'women' that stayed behind would show, as would half a
  // word.
  expect((await field.inputValue()).replaceAll('a', '')).toBe('我们');
});

/** Presses the left button there and moves on, step by step. */
const dragFrom = async (what: Locator): Promise<void> => {
  await what.scrollIntoViewIfNeeded();
  await what.hover();
  await page.mouse.down();
  const { x = 0, y = 0 } = (await what.boundingBox()) ?? {};
  // The browser starts a drag only after the pointer has moved with the button down. The button is
  // not released here; the caller does that.
  await page.mouse.move(x + 90, y + 90, { steps: 8 });
};

test.each(['favourites', 'the records of the chat'])(
  'a picture can be dragged out of %s, and the next word is looked for',
  async (place) => {
    const field = await searchIn(place);
    await field.click();
    const picture = box().locator('img.item-pic').first();
    // Marks the picture when the browser really starts to drag it; without that mark the test
    // could pass on a mere press.
    await picture.evaluate((one) => {
      one.addEventListener('dragstart', () => one.classList.add('is-dragged'));
    });
    await dragFrom(picture);
    await box().locator('img.is-dragged').waitFor();
    await page.mouse.up();
    await expect.poll(() => field.evaluate((one) => one === document.activeElement)).toBe(true);
    await compose(page, 'wuting', '吴婷');
    expect(await field.inputValue()).toBe('吴婷');
  },
);

test('a text is selected by a click at its start and another one with Shift at its end', async () => {
  await openings['the records of the chat']?.[0]();
  const field = box().locator('.search-field input');
  await field.click();
  const text = box().getByText('第一条').last();
  const { width = 0, height = 0 } = (await text.boundingBox()) ?? {};
  await text.click({ position: { x: 1, y: height / 2 } });
  // The click sets the start of the selection but must not take the focus from the search.
  expect(await field.evaluate((one) => one === document.activeElement)).toBe(true);
  await text.click({ position: { x: width - 1, y: height / 2 }, modifiers: ['Shift'] });
  expect(await page.evaluate(() => getSelection()?.toString())).toBe('第一条');
});

test.each<[what: string, open: () => Promise<Locator>, pressed: string]>([
  ['a person', () => searchIn('a new group'), '王小明'],
  ['the label of a tick box', editNotice, '置顶群公告'],
])('who clicks twice on %s writes on', async (_what, open, pressed) => {
  const field = await open();
  await field.fill('');
  await box().getByText(pressed).first().dblclick();
  await compose(page, 'wuting', '吴婷');
  expect(await field.inputValue()).toBe('吴婷');
  // Inside the field itself a double click must still select text.
  await field.dblclick({ position: { x: 40, y: 12 } });
  expect(await page.evaluate(() => getSelection()?.toString())).toBeTruthy();
});

test('who walks on from an app by the arrow keys writes to the next colleague', async () => {
  const current = () => page.locator('.im-session-list .active').getAttribute('data-sid');
  await rowOf(page, '待办中心').click();
  await expect.poll(() => page.locator('.im-session-list:focus').count()).toBe(1);
  const app = await current();
  await page.keyboard.press('ArrowDown');
  await expect.poll(current).not.toBe(app);
  // Waits until the editor has the focus after the move, or the word could still go to the list.
  await editor().and(page.locator(':focus')).waitFor();
  await compose(page, 'nihao', '你好');
  expect(await written()).toBe('你好');
});
