/*
 * Works the dialogs in which people, groups or conversations are ticked, mostly by keyboard. A
 * test opens a dialog, ticks entries with `find` or the arrow keys, and compares the names shown
 * as chosen with the ids in the request that confirming sends. The server is in the same process,
 * so new groups and messages are read from its world. The first test builds one group and carries
 * it through adding, managers and transfer, so its steps depend on their order.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE } from '../../server/index';
import { openInBrowser } from '../tools/opened';

let server: RunningServer;
let page: Page;

beforeAll(async () => {
  const opened = await openInBrowser();
  ({ server, page } = opened);
  return opened.close;
});

const picker = (title: string) => page.getByRole('dialog', { name: title, exact: true });
/**
 * The names come in the order in which they stand in the dialog, and the tests compare that order
 * too.
 */
const chosen = () => page.locator('.tree-selected-name').allInnerTexts();
/**
 * An unknown account gives an empty string, not an error.
 */
const uidOf = (account: string): string =>
  [...server.world.users.values()].find((user) => user.account === account)?.uid ?? '';

/** Opens a dialog as its button does, which other tests press. */
const open = (event: string, request: unknown) =>
  page.evaluate(`__mainEvent__.emit(${JSON.stringify(event)}, ${JSON.stringify(request)})`);

async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

/** Looks for somebody and ticks whoever is found first. */
async function find(words: string, name: string): Promise<void> {
  // Selects the words of the previous search so that typing replaces them. The focus must already
  // be in the search field.
  await press('Control+a');
  await page.keyboard.type(words);
  // Enter acts on the marked row, so it has to wait until that row is the person looked for.
  // Pressed earlier, it could tick somebody from the previous result.
  await page.locator('.type-large.seled-js', { hasText: name }).waitFor();
  await press('Enter');
}

/** Walks to the button that confirms. */
async function agree(): Promise<void> {
  const label = () => page.evaluate(() => document.activeElement?.textContent);
  // Goes backwards until the focused element reads 确定. The limit of 20 steps ends the walk in a
  // dialog where the button can't be reached.
  for (let step = 0; step < 20 && (await label()) !== '确定'; step += 1) await press('Shift+Tab');
  await press('Enter');
}

/** Answers what the server is then asked. */
async function confirm(request: string) {
  // The wait begins before the button is pressed, otherwise the request could pass before anything
  // listens for it.
  const asked = server.next(request);
  await agree();
  return (await asked).data;
}

test('a group is made and run from the keyboard alone, with those who are ticked', async () => {
  // The button bears one of two names, and either will do.
  await page
    .getByRole('button', { name: '创建群聊、添加联系人' })
    .or(page.getByRole('button', { name: '创建群聊' }))
    .click();
  await press('ArrowDown', 'Enter');
  await picker('创建群聊').waitFor();
  for (const [words, name] of [
    ['李四', '李四'],
    ['huangzhiyuan', '黄志远'],
    ['lzh', '林子涵'],
    ['wuting', '吴婷'],
  ] as const) {
    // The words differ on purpose: a name, an account, and initials, where `lzh` must find 林子涵,
    // whose account is linzihan.
    await find(words, name);
  }
  // A second Enter on the last person removes her again.
  await press('Enter');
  // 张三 is the user himself. He stands first without having been ticked, and the request lists him
  // too, which makes the 4 in the heading below.
  expect(await chosen()).toEqual(['张三', '李四', '黄志远', '林子涵']);
  const ticked = [SAMPLE.account, 'lisi', 'huangzhiyuan', 'linzihan'].map(uidOf);
  expect((await confirm('im/group/createGroup')).members).toEqual(ticked);
  await page.locator('.im-content-head', { hasText: '(4)' }).waitFor();

  // A Map keeps the order of insertion, so the last value is the group just made.
  const group = [...server.world.groups.values()].at(-1);
  const id = group?.id ?? '';
  await open('addGroupMemberIm', { id, disableKeys: ticked, max: 2000 });
  await picker('添加成员').waitFor();
  await page.keyboard.type('李四');
  const present = page.locator('.type-large', { hasText: '李四' });
  await present.waitFor();
  expect(await present.getAttribute('aria-disabled')).toBe('true');
  // 李四 is already a member and can't be ticked. Had this Enter counted, his id would appear beside
  // 吴婷's in the request below.
  await press('Enter');
  await find('wuting', '吴婷');
  expect((await confirm('im/group/addGroupMember')).members).toEqual([uidOf('wuting')]);
  await picker('添加成员').waitFor({ state: 'detached' });

  // Describes a member as the dialogs for managers and owner take him; `checked` marks one who is
  // a manager already.
  const member = (account: string, checked = false) => {
    const name = server.world.users.get(uidOf(account))?.name;
    return { key: uidOf(account), name, checked, isSelected: true, isChangeChecked: true };
  };
  const members = [member('lisi', true), member('huangzhiyuan'), member('linzihan')];
  await open('setGroupAdminIm', { id, mainUid: SAMPLE.uid, members });
  await picker('设置管理员').waitFor();
  // Three steps down reach the third member, 林子涵.
  await press('ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter');
  expect(await chosen()).toEqual(['李四', '林子涵']);
  // 李四 was a manager before, so he is shown as chosen but not sent again.
  expect((await confirm('im/group/setGroupManager')).manager_uids).toEqual([uidOf('linzihan')]);
  await picker('设置管理员').waitFor({ state: 'detached' });

  await open('setGroupMainIm', { id, mainUid: SAMPLE.uid, members });
  await picker('转让群主').waitFor();
  // One owner can be chosen. The first Enter takes 李四, the second puts 黄志远 in his place, and the
  // third, on the same row, must leave him chosen, unlike in the dialog for a new group.
  await press('ArrowDown', 'Enter', 'ArrowDown', 'Enter', 'Enter');
  expect(await chosen()).toEqual(['黄志远']);
  expect((await confirm('im/group/transferGroup')).owner_uid).toBe(uidOf('huangzhiyuan'));
  await picker('转让群主').waitFor({ state: 'detached' });
});

/** The last words of each conversation, as its members read them. */
const lastWords = () =>
  [...server.world.conversations.values()].flatMap(({ messages }) => messages.at(-1)?.body ?? '');

test('a message is forwarded to nine conversations at most', async () => {
  await page.locator('.im-session-list li', { hasText: '李四' }).first().click();
  await page.keyboard.type('转给大家看看');
  await press('Enter');
  await page
    .locator('.im-content-list-item', { hasText: '转给大家看看' })
    .last()
    .click({ button: 'right' });
  await page.getByRole('menuitem', { name: '转发', exact: true }).click();
  await picker('转发').waitFor();
  // This ticks the first conversation and the loop tries nine more. The tenth tick is one too
  // many: it brings the message and leaves nine chosen.
  await press('Enter');
  for (let step = 0; step < 9; step += 1) await press('ArrowDown', 'Enter');
  await page.getByText('最多选择9个会话').waitFor();
  const targets = await chosen();
  expect(targets).toHaveLength(9);
  // Counts the conversations that already end with these words, before anything is forwarded.
  const before = lastWords().filter((body) => body.includes('转给大家看看')).length;
  // This returns with the first message sent. The others may still be on their way, so the result
  // below is polled.
  await confirm('10000');
  await picker('转发').waitFor({ state: 'detached' });
  // Holds a number, despite its name: the conversations that end with the words already and get
  // them again, which adds nothing to the count. With `before` at 1, nine targets that include 李四
  // give 1 + 9 - 1 = 9, and nine others give 10.
  const isAlreadyThere = targets.some((name) => name.includes('李四')) ? before : 0;
  await expect
    .poll(() => lastWords().filter((body) => body.includes('转给大家看看')).length)
    .toBe(before + 9 - isAlreadyThere);
});

test('cards of those who are ticked go into the conversation that is open', async () => {
  // The dialog doesn't ask where to send, so the conversation opened here is the one that gets the
  // cards.
  await page.locator('.im-session-list li', { hasText: '王小明' }).first().click();
  await page.getByTitle('发送名片').click();
  await picker('选择发送名片').waitFor();
  await find('吴婷', '吴婷');
  await find('zhoukai', '周凯');
  // The list still moves, so it may be a person's or a group's, which are other requests.
  await agree();
  await picker('选择发送名片').waitFor({ state: 'detached' });
  for (const name of ['吴婷', '周凯']) {
    // Each person ticked must have a card of his own among the messages. They may appear after the
    // dialog has closed, so they are waited for.
    await page.locator('.im-content-list-item .msg-person', { hasText: name }).waitFor();
  }
});
