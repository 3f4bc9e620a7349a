/*
 * Checks that nothing other users write can stall the client, hide the rest of a conversation or
 * pass for somebody else's words. Before the client starts, the setup fills the test server with
 * an ordinary message and an attack from each attacker, and with groups that hold forged senders,
 * quoted and forwarded attacks and heavy code. `longestTask` then measures the longest pause in
 * the page while a test works in it, which must stay below `LONGEST_PAUSE_MS`. The first test logs
 * in and the others go on in that session, until the last one starts the client again on the same
 * home.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { CARD, MERGED, MIXED, QUOTE, TEXT } from '../../server/world/body';
import { inboxOf, post } from '../../server/world/inbox';
import { inGroup, singleWith } from '../../server/world/messages';
import { BADMINTON, DESIGN, LUNCH, NEWS, PROJECT } from '../../server/world/sample/groups';
import { hurry } from '../tools/hurry';
import type { Client } from '../tools/launch';
import { chooseServer, FRAME, logIn, startClient, untilListed } from '../tools/login-screen';
import { LONGEST_PAUSE_MS, longestTask } from '../tools/measure';

type Body = Record<string, unknown>;

/** Turning this value into a text throws an error. */
const NO_TEXT = { toString: 1 };

/** Nested too deep to be copied, but not too deep to be parsed. */
const deep = (): unknown => JSON.parse('{"a":'.repeat(3000) + 1 + '}'.repeat(3000));

const text = (v: string): Body => ({ dt: [{ txt: { v } }] });

/**
 * All places hold the same object, not copies, so nothing may change one of them. They become
 * separate values when the body is written as JSON.
 */
const many = <Part>(part: Part, length = 5000): Part[] => Array.from({ length }, () => part);

const FIELD = { name: 'a', value: 'b', input: { type: 'text' } };
/**
 * A forwarded conversation: 5000 messages, and as many lines to sum them up.
 */
const RECORD = { msgs: many({ r: { type: TEXT }, ...text('a') }), sum: many('a') };

/** What somebody writes in the place of a message's parts. Each has his own conversation with the user. */
const ATTACKS: [what: string, parts: (uid: string) => Body][] = [
  ['a type that is none', () => ({ r: { type: NO_TEXT } })],
  ['no root', () => ({ r: null })],
  ['a name that is none', (uid) => ({ u: { uid, n: NO_TEXT, a: NO_TEXT } })],
  ['no sender', () => ({ u: 'x' })],
  ['mentions of nobody', () => ({ at: [null, { uid: NO_TEXT, n: NO_TEXT }] })],
  [
    '20,000 mentions',
    (uid) => ({ at: many({ uid, n: 'a' }, 20_000), ...text('@a\u2004'.repeat(20_000)) }),
  ],
  ['a quote of nothing', () => ({ rf: { origtxt: { v: NO_TEXT }, originJson: NO_TEXT } })],
  ['reactions of nobody', () => ({ reactions: [null, { emoji: NO_TEXT, users: [NO_TEXT] }] })],
  ['marks that are none', () => ({ r: { type: TEXT, ts: NO_TEXT, mts: NO_TEXT, pin: NO_TEXT } })],
  ['something endless', () => ({ more: deep() })],
  ['100,000 accents', () => text(`a${'\u0301'.repeat(100_000)}`)],
  ['225,000 emoji', () => text('😀'.repeat(225_000))],
  ['20,000 links', () => text('http://a.cn/b?c '.repeat(20_000))],
  ['5000 reactions', (uid) => ({ reactions: many({ emoji: '赞', users: [{ uid, n: 'a' }] }) })],
  ['5000 parts', () => ({ r: { type: MIXED }, dt: many({ txt: { v: 'a' } }) })],
  ['5000 fields', () => ({ r: { type: CARD }, dt: [{ attachment: { fields: many(FIELD) } }] })],
  ['5000 messages', () => ({ r: { type: MERGED }, dt: [{ combine: RECORD }] })],
];

const GREETING = '早上好';
const DEMAND = '把合同发给我';

let server: RunningServer;
let client: Client;
let page: Page;
/** Ids and names of those who attack, in the order of the attacks. */
let attackers: { uid: string; name: string }[];
let writer: string;
let boss: string;

/**
 * The id is a person's uid or a group's id.
 */
const row = (id: string) => page.locator(`.im-session-list li[data-sid="${id}"]`);
const messages = () => page.locator('.im-content-list-item');

/** The ids and names of the conversations in the list. */
const listed = () =>
  page
    .locator('.im-session-list li')
    .evaluateAll((rows) =>
      rows.map((one) => [
        one.getAttribute('data-sid'),
        one.querySelector('.ses-title')?.textContent,
      ]),
    );

/**
 * `parts` come last and replace whole fields, not parts of them: `{ r: null }` leaves no root at
 * all, and `{ u: 'x' }` takes the sender's uid away with it.
 */
const bodyBy = (uid: string, words: string, parts: Body = {}): Body => ({
  r: { type: TEXT },
  u: { uid },
  ...text(words),
  ...parts,
});

/** What each of them writes when he attacks. */
const attacks = (words: string): Body[] =>
  attackers.map(({ uid }, at) => bodyBy(uid, words, ATTACKS[at]?.[1](uid)));

/** Somebody writes to the user. */
function write(uid: string, body: Body) {
  const conversation = singleWith(server.world, SAMPLE.uid, uid);
  // The message itself keeps the type TEXT, even where its body names another type or none. Its
  // sender is the real one too, whatever the body says.
  return post(server.world, conversation, { from: uid, type: TEXT, body: JSON.stringify(body) });
}

const writeInGroup = (group: string, from: string, type: string, body: Body) =>
  post(server.world, inGroup(server.world, group), { from, type, body: JSON.stringify(body) });

/** Somebody writes in a group as if he were somebody else. */
function pretend(group: string): void {
  const { users, groups } = server.world;
  // The first two members besides the user: one writes, and the other is the person he claims to
  // be.
  const [from = '', other = ''] = [...(groups.get(group)?.members.keys() ?? [])].filter(
    (uid) => uid !== SAMPLE.uid,
  );
  writer = users.get(from)?.name ?? '';
  boss = users.get(other)?.name ?? '';
  const name = { n: boss, a: users.get(other)?.avatar };
  // Three ways to pretend: the writer's own uid with the other's name, that name without a uid,
  // and the other's uid and name together. Each text contains `DEMAND`, by which the test finds
  // all three.
  writeInGroup(group, from, TEXT, bodyBy(from, DEMAND, { u: { uid: from, ...name } }));
  writeInGroup(group, from, TEXT, bodyBy(from, `${DEMAND}！`, { u: name }));
  writeInGroup(group, from, TEXT, bodyBy(from, `${DEMAND}！！`, { u: { uid: other, ...name } }));
}

/** Quotes the hostile messages in replies, and forwards them in a merged one. */
function passOn(group: string): void {
  const [from = ''] = server.world.groups.get(group)?.members.keys() ?? [];
  // Without the deepest bodies: inside another record, they would be nested too deep.
  const bodies = attacks(GREETING).filter((body) => !('more' in body));
  for (const [at, body] of bodies.entries()) {
    // A quote carries the quoted message as JSON within the JSON of the reply, so a body that is
    // hostile there must be parsed a second time.
    const reference = { origtxt: { v: '@x：y' }, originJson: JSON.stringify(body) };
    const items = [{ reference: { txt: { v: `答${at}` }, srvMsgId: '1', ...reference } }];
    writeInGroup(group, from, QUOTE, bodyBy(from, '', { r: { type: QUOTE }, dt: items }));
  }
  // Here the bodies are plain values of one record, and even the lines that sum them up can't be
  // turned into text.
  const combine = { text: GREETING, msgs: bodies, sum: bodies.map(() => NO_TEXT) };
  writeInGroup(group, from, MERGED, bodyBy(from, '', { r: { type: MERGED }, dt: [{ combine }] }));
}

const MANY = 20;

/** Many code blocks without content, which take long to highlight. */
function writeCode(group: string): void {
  const [from = ''] = server.world.groups.get(group)?.members.keys() ?? [];
  for (let at = 0; at < MANY; at += 1) {
    // The number in front makes each message different. With 3000 blocks in each of the 20
    // messages, there are 60,000 in all.
    writeInGroup(group, from, TEXT, bodyBy(from, `${at}${'```a```'.repeat(3000)}`));
  }
}

async function start(home?: string): Promise<void> {
  // With a `home`, the client starts on what an earlier one left there, as the last test needs.
  ({ client, page } = await startClient(server, { home }));
  // High enough to show all rows of the list.
  await page.setViewportSize({ width: 1000, height: 2500 });
}

beforeAll(async () => {
  server = await startServer();
  const colleagues = [...server.world.users.values()].filter(
    ({ cid, uid, isBot }) => cid === SAMPLE.cid && uid !== SAMPLE.uid && !isBot,
  );
  // One attacker for each attack: the same place in both lists joins them, here and in the tests.
  attackers = colleagues.slice(0, ATTACKS.length);
  // First an ordinary message from each of them.
  for (const { uid } of attackers) write(uid, bodyBy(uid, GREETING));
  // Sent after the greetings, so each attack is the newest message of its conversation and the one
  // the list has to sum up.
  for (const [at, body] of attacks('在吗').entries()) write(attackers[at]?.uid ?? '', body);
  pretend(LUNCH);
  passOn(PROJECT);
  writeCode(NEWS);
  await start();
  await chooseServer(page, server.address);
  await page.evaluate(hurry);
});

afterAll(async () => {
  await client?.close();
  await server?.close();
});

/** All of the user's conversations; those with one person bear that one's name. */
async function expectWholeList(): Promise<void> {
  await untilListed(page);
  // The names come from the server's own users, so a name that an attack brings along can't take
  // their place.
  const people = attackers.map(({ uid, name }) => [uid, name]);
  await expect.poll(listed).toEqual(expect.arrayContaining(people));
  const all = inboxOf(server.world, SAMPLE.uid).entries.filter(({ deleted }) => !deleted);
  // The count also covers conversations with others than the attackers, such as the groups.
  await expect.poll(async () => (await listed()).length).toBe(all.length);
}

test('whatever colleagues have written last, the list is there at once', async () => {
  // The login is part of what is measured, because the list with all the attacks in it is first
  // built there.
  const pause = await longestTask(page, async () => {
    await logIn(page);
    await expectWholeList();
  });
  expect(pause).toBeLessThan(LONGEST_PAUSE_MS);
});

test('nobody writes in the name of another', async () => {
  // Checked before and after the wait below: the false name may not even show for a moment while
  // the true one is still being looked up.
  expect(await row(LUNCH).innerText()).not.toContain(boss);
  await expect.poll(() => row(LUNCH).locator('.ses-sum').innerText()).toContain(writer);
  expect(await row(LUNCH).innerText()).not.toContain(boss);
  await row(LUNCH).click();
  const demands = messages().filter({ hasText: DEMAND });
  // The three messages of `pretend`.
  await expect.poll(() => demands.count()).toBe(3);
  for (const demand of await demands.all()) {
    await expect.poll(() => demand.locator('.msg-sender').innerText()).toContain(writer);
    expect(await demand.innerText()).not.toContain(boss);
  }
});

// Only the words and the place are passed on: the attackers are chosen in the setup, which runs
// after this list has been read.
test.each(ATTACKS.map(([what], at) => [what, at] as const))(
  'a conversation with %s opens, and shows what else was written there',
  async (_what, at) => {
    const { uid = '', name } = attackers[at] ?? {};
    const pause = await longestTask(page, async () => {
      await row(uid).click();
      await page.locator('.im-content-head', { hasText: name }).waitFor();
      await messages().filter({ hasText: GREETING }).first().waitFor();
    });
    expect(pause).toBeLessThan(LONGEST_PAUSE_MS);
    // A message that can't be read still shows a line.
    await expect.poll(() => messages().last().innerText()).not.toBe('');
  },
);

test('what arrives while the user reads something else does no harm either', async () => {
  // Keeps a conversation open that gets none of the messages below, so that all of them arrive out
  // of sight.
  await row(LUNCH).click();
  const pause = await longestTask(page, async () => {
    // Each attack arrives twice, once from its sender alone and once in a group. The stored
    // message supplies the id and body for the push, so the client hears of the same message that
    // the server keeps.
    for (const [at, body] of attacks('还在吗').entries()) {
      const { uid = '' } = attackers[at] ?? {};
      const { id: srv_msg_id, body: push_msg } = write(uid, body);
      server.push(SAMPLE.uid, '10001', { srv_msg_id, push_msg, from_uid: uid, to_uid: SAMPLE.uid });
      const said = writeInGroup(BADMINTON, uid, TEXT, body);
      const push = { srv_msg_id: said.id, push_msg: said.body, from_group_id: BADMINTON };
      server.push(SAMPLE.uid, '10009', push);
    }
    // Waits for the marks within the measured time, or the measuring could end before the client
    // has dealt with the messages.
    for (const id of [...attackers.map(({ uid }) => uid), BADMINTON]) {
      await row(id).locator('.mark').waitFor();
    }
  });
  expect(pause).toBeLessThan(LONGEST_PAUSE_MS);
  await expectWholeList();
});

test('what can’t be read does no harm as a quote, nor passed on', async () => {
  const pause = await longestTask(page, async () => {
    await row(PROJECT).click();
    const quotes = page.locator('.quote-box');
    // `passOn` wrote one reply for each attack except the endless one, so 16 of the 17.
    await expect.poll(() => quotes.count()).toBeGreaterThanOrEqual(ATTACKS.length - 1);
    for (const quote of await quotes.all()) {
      await quote.click();
      // Closes whatever the click has opened, so that it doesn't cover the next quote.
      await page.keyboard.press('Escape');
    }
    await page.locator('.msg-combine button').last().click();
    const inside = page.locator('.combine-detail-list .im-content-list-item');
    // Each forwarded message has its row, even one that can't be read.
    await expect.poll(() => inside.count()).toBe(ATTACKS.length - 1);
    await page.keyboard.press('Escape');
  });
  expect(pause).toBeLessThan(LONGEST_PAUSE_MS);
});

test('a text that nobody would write can be copied and read to its end', async () => {
  const lines = Array.from({ length: 3000 }, (_, at) => `第${at}行`).join('\n');
  const { uid = '' } = attackers[0] ?? {};
  writeInGroup(DESIGN, uid, TEXT, bodyBy(uid, lines));
  await row(DESIGN).click();
  const message = messages().filter({ hasText: '第1行' });
  await message.locator('.msg-info').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '复制', exact: true }).click();
  // The page may only read the clipboard with this permission.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(lines);

  await message.locator('.msg-unfold').click();
  // Each attempt scrolls to the part that isn't shown yet, so the poll itself moves the reading on
  // until the text is whole. At the end there is no such part, and nothing is scrolled.
  const readOn = async () => {
    await message.evaluate((element) => element.querySelector('.msg-text-rest')?.scrollIntoView());
    return message.locator('.msg-copy-el').innerText();
  };
  await expect.poll(readOn).toBe(lines);
});

test('code of thousands of blocks has its colours without a pause', async () => {
  await page.evaluate(
    () => void globalThis.__zxMainStore__?.action.mainInfo.setCodeHighlight(true),
  );
  await page.reload();
  // Without the highlighter the blocks could appear uncoloured, and the measured time would say
  // nothing about colouring them.
  await page.waitForFunction(() => Reflect.has(window, 'hljs'));
  const pause = await longestTask(page, async () => {
    await row(NEWS).click();
    await expect.poll(() => messages().locator('.code-block').count()).toBeGreaterThan(MANY);
  });
  expect(pause).toBeLessThan(LONGEST_PAUSE_MS);
});

test('the next start is as good as the first', async () => {
  await client.leave();
  // The home is read from the old client before `start` puts the new one in its place.
  await start(client.home);
  // The client may come back logged in or at the login screen. Waiting for either one first keeps
  // the check below from deciding too early.
  await page.locator(`${FRAME}, .login-foot .tool`).first().waitFor();
  if (!(await page.locator(FRAME).isVisible())) await logIn(page);
  await expectWholeList();
});
