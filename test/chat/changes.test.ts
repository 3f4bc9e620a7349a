/*
 * Checks that what a colleague does to groups and messages shows in the user's open client without
 * a reload. The colleague's page calls the server through its own client, the server passes the
 * change on, and the user's page is watched for the result. Where the test needs a message's id
 * and body, it reads them from the server's world. Both clients are opened once and shared, so
 * each test makes a group of its own.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE } from '../../server/index';
import { openWithColleague, rowOf } from '../tools/opened';
import type { Writer } from '../tools/two-people';

let server: RunningServer;
let colleague: Writer;
let page: Page;

beforeAll(async () => {
  const opened = await openWithColleague();
  ({ server, colleague, page } = opened);
  return opened.close;
});

/**
 * These are functions because `page` is assigned only in `beforeAll`.
 */
const row = (name: string) => rowOf(page, name);
const message = (text: string) => page.locator('.im-content-list-item', { hasText: text });

/** What the colleague's client asks of the server. */
const ask = (request: { facade: 'group' | 'msg'; name: string; data: object }) =>
  colleague.page.evaluate(({ facade, name, data }) => {
    // `Object` turns a missing facade into an empty object, so the failure comes at the call by
    // name on the next line.
    const operations = Object(globalThis.__mainIo__?.[facade]);
    return operations[name](data) as Promise<{ err_code: string; datas: { group_id: string } }>;
  }, request);

test('what others change shows at once: messages, groups, and who belongs to them', async () => {
  const made = { name: '周末徒步', members: [SAMPLE.uid] };
  const { datas } = await ask({ facade: 'group', name: 'GoCreateGroup', data: made });
  const { group_id } = datas;
  // The colleague can only write in the new group once his client has it.
  await colleague.page.waitForFunction(
    (id) => globalThis.__zxImStore__?.state.session.sessionInfo.has(id),
    group_id,
  );
  const text = { sessionId: group_id, messageType: '1', value: { val: '周六八点出发' } };
  await colleague.page.evaluate((one) => window.sending.sendMessages(one), text);
  await row(made.name).click();
  await message('周六八点出发').waitFor();

  // The message was sent through the colleague's page, which does not hand its id back here, so
  // the conversation is found by its text.
  const [conversation] = [...server.world.conversations.values()].filter(({ messages }) =>
    messages.some(({ body }) => body.includes('周六八点出发')),
  );
  const written = conversation?.messages.find(({ body }) => body.includes('周六八点出发'));
  const target = {
    object_id: group_id,
    conv_type: '2',
    modify_msg_id: written?.id,
    modify_msg_order: '1',
  };
  const body = JSON.parse(written?.body ?? '{}');
  // Only the text part is replaced; the rest of the body stays as it was sent.
  const edited = JSON.stringify({ ...body, dt: [{ txt: { v: '周日八点出发' } }] });
  const edit = { ...target, modify_msg_type: '0', modify_msg_content: edited };
  await ask({ facade: 'msg', name: 'GoEmojiReplyMsg', data: edit });
  await message('周日八点出发').waitFor();
  // The edit must reach both the open conversation and the preview in the session list.
  await row(made.name).getByText('周日八点出发').waitFor();

  // `body` was parsed before the edit, so the request carries the first wording, yet the edited
  // message has to disappear.
  await ask({ facade: 'msg', name: 'GoRevokeMsg', data: { ...target, msg: body } });
  await message('李四撤回了一条消息').waitFor();
  expect(await message('周日八点出发').count()).toBe(0);

  const renamed = { group_id, name: '周末爬山' };
  await ask({ facade: 'group', name: 'GoUpGroupInfo', data: renamed });
  await row(renamed.name).waitFor();

  const removed = { group_id, members: [SAMPLE.uid] };
  await ask({ facade: 'group', name: 'GoRemoveGroupMember', data: removed });
  await page.getByRole('alertdialog').getByText('你已被移出群聊【周末爬山】').waitFor();
  // The dialog already names the group by its new name. Its row must stay until the dialog is
  // confirmed and only then go, so the count is taken before the click.
  expect(await row(renamed.name).count()).toBe(1);
  await page.getByRole('alertdialog').getByRole('button').click();
  await row(renamed.name).waitFor({ state: 'detached' });
  // None of these changes may leave an error or a warning on the page.
  expect(await page.locator('.message-notice-error, .message-notice-warning').count()).toBe(0);
});

test('who leaves a group by himself is not told that he was removed', async () => {
  const made = { name: '读书会', members: [SAMPLE.uid] };
  await ask({ facade: 'group', name: 'GoCreateGroup', data: made });
  await row(made.name).click();
  await page.getByTitle('群设置').click();
  await page.getByRole('button', { name: '退出群聊' }).click();
  // The exact match keeps out buttons whose longer label merely contains this word.
  await page.getByRole('button', { name: '确定', exact: true }).click();
  await row(made.name).waitFor({ state: 'detached' });
  // Looking for the dialog makes sense only once the row is gone, since before that the client may
  // not have handled the leaving yet.
  expect(await page.getByRole('alertdialog').count()).toBe(0);
  expect(await page.locator('.message-notice-error, .message-notice-warning').count()).toBe(0);
});
