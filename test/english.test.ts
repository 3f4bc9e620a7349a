/*
 * Walks through the client in English and collects any Chinese that the client itself says. What
 * is on the screen is read in the page, then stripped of what people have written, and the
 * remaining Chinese is held against the client's own texts and the names of the sample
 * organisation. Buttons are found by their Chinese names, translated through the two text files,
 * so the walk follows a changed translation. The tests run in order on one page, and the first has
 * to log in before the others can open anything.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { escapeRegExp, get } from 'lodash-es';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../server/index';
import { LUNCH } from '../server/world/sample/groups';
import en from '../varnet/texts/en.json';
import zh from '../varnet/texts/zh.json';
import { oneOfEachKind, postTo } from './kinds';
import type { Client } from './launch';
import { chooseServer, FRAME, startClient } from './login-screen';
import { openingsOf } from './openings';

const GROUP = 'Lunch & Learn';

/** All texts within a record, with the way to each. */
function textsOf(value: unknown, path: string[] = []): [path: string[], text: string][] {
  if (typeof value === 'string') return [[path, value]];
  if (!value || typeof value !== 'object') return [];
  // Works for lists too, whose positions become part of the way: { a: { b: 'x' } } gives the way
  // a, b and the text x.
  return Object.entries(value).flatMap(([name, part]) => textsOf(part, [...path, name]));
}

const OWN_WORDS = textsOf(zh);
const isOwnWord = new Set(OWN_WORDS.map(([, text]) => text));

/** People, departments, groups and apps of the sample organisation have their names from here. */
const NAMES = execFileSync('git', ['ls-files', 'server/*.ts'], { encoding: 'utf8' })
  .trim()
  .split('\n')
  .map((file) => readFileSync(file, 'utf8'))
  .join('\n');

/** Written by the client of whoever has forwarded a chat, and part of his message. */
const TITLE_OF_FORWARDED = '群聊的聊天记录';

/** Whatever anybody has written, longest first: a short one may be part of a long one. */
let written: string[];

/** Whether the client itself speaks Chinese in a text. */
function isChinese(text: string): boolean {
  // Messages are cut out first, longest first, so that only the client's words and names remain.
  const own = written.reduce((rest, message) => rest.replaceAll(message, ''), text);
  const words = own.match(/\p{Script=Han}+/gu) ?? [];
  // A run of Chinese characters counts if it is exactly one of the client's texts, even when the
  // server's sources contain it too, or if those sources don't contain it at all. A mere name
  // passes.
  return words.some((word) => isOwnWord.has(word) || !NAMES.includes(word));
}

/** What a button with a Chinese name is called in English: one of these, where several say the same. */
function inEnglish(chinese: string): RegExp {
  // A name may join several texts with 、, which English joins with a comma. One Chinese text can
  // stand under several keys with different translations, so any of them is accepted for it.
  const words = chinese.split('、').map((word) => {
    const found = OWN_WORDS.filter(([, text]) => text === word).map(([path]) => get(en, path));
    // Fails loudly when a Chinese text has been reworded, instead of looking for a button that
    // can't be found.
    if (found.length === 0) throw new Error(`There is no text “${word}”`);
    return `(?:${found.map(escapeRegExp).join('|')})`;
  });
  return new RegExp(`^${words.join(', ')}$`);
}

/** Runs in the page: whatever can be seen, or heard by who can't see. */
function readScreen(): string[] {
  const read = [document.title];
  for (const element of document.querySelectorAll('body, body *')) {
    if (!element.checkVisibility() || element.matches('script, style')) continue;
    for (const name of ['title', 'aria-label', 'placeholder', 'alt', 'data-tit', 'data-none']) {
      read.push(element.getAttribute(name) ?? '');
    }
    // Only the text directly within an element is taken, so it is read once and judged by the
    // visibility of its own parent.
    for (const child of element.childNodes) {
      if (child instanceof Text) read.push(child.data);
    }
  }
  return read;
}

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  server = await startServer();
  // Posted before the written texts are gathered below, so that these messages are among them.
  postTo(server.world, LUNCH, oneOfEachKind(server.world));
  written = [...server.world.conversations.values()]
    .flatMap(({ messages }) => messages.flatMap(({ body }) => textsOf(JSON.parse(body))))
    // A quote is shown without the marks before its author.
    .map(([, text]) => text.replace(/^@[^：]+：/, ''))
    .filter((text) => text.length > 3 && (!isOwnWord.has(text) || text === TITLE_OF_FORWARDED))
    .sort((a, b) => b.length - a.length);
  ({ client, page } = await startClient(server));
  await chooseServer(page, server.address);
  await page.evaluate(() => window._zxLang?.setLang('en', true));
  await page.waitForSelector('html[lang=en] .login-column');
});
afterAll(async () => {
  // The client or the server is undefined if starting failed, and then there is nothing to close.
  await client?.close();
  await server?.close();
});

/** Waits until the screen stands still. */
async function chineseTexts(): Promise<string[]> {
  let texts: string[] = [];
  await expect
    .poll(async () => {
      // The screen is settled when two readings in a row are equal. Texts that are still loading
      // make them differ, and the poll reads again.
      const before = String(texts);
      texts = await page.evaluate(readScreen);
      return String(texts) === before;
    })
    .toBe(true);
  return [...new Set(texts)].filter(isChinese);
}

/**
 * Gives back a function, so that it can stand in the tables of steps. Within a step it has to be
 * called once more.
 */
const press = (name: string) => () =>
  page
    .getByRole('button', { name: inEnglish(name) })
    .last()
    .click();
const goBack = () => page.keyboard.press('Escape');

/** One after the other, from the first screen to that of a logged-in user. */
const LOGIN: Record<string, () => Promise<unknown>> = {
  'the QR code': () => page.getByTitle(inEnglish('切换到账号密码登录模式')).waitFor(),
  'the code by SMS, and what is missing': async () => {
    // Leaves the QR code. Pressing 登录 with nothing filled in then brings up the complaints about
    // what is missing.
    await press('切换到账号密码登录模式')();
    await press('登录')();
  },
  countries: () => page.locator('.login-country').click(),
  'the password, and what is missing': async () => {
    // Closes the list of countries that the step before left open.
    await goBack();
    await press('使用账号密码登录')();
    await press('登录')();
  },
  'a forgotten password': press('忘记密码'),
  'the address of the server': async () => {
    await goBack();
    await page.locator('.login-foot .tool').click();
    await press('设置服务器地址')();
  },
  'a wrong password': async () => {
    await goBack();
    await page.locator('[name=username]').fill(SAMPLE.account);
    await page.locator('[name=password]').fill('wrong');
    await page.keyboard.press('Enter');
    await page.locator('[role=alert]').first().waitFor();
  },
  'the first screen': async () => {
    // The account is still filled in from the failed attempt, so only the password is replaced.
    await page.locator('[name=password]').fill(SAMPLE.password);
    await page.keyboard.press('Enter');
    await page.waitForSelector(FRAME);
  },
};

test('whoever logs in reads English', async () => {
  // The steps run in the order they are written in, and each starts from the screen the last one
  // left. The name goes into the comparison so that a failure tells where it happened.
  for (const [name, go] of Object.entries(LOGIN)) {
    await go();
    expect([name, await chineseTexts()]).toEqual([name, []]);
  }
});

async function openGroup(): Promise<void> {
  await page.locator('.panel-frame-nav [data-appid=message]').click();
  const name = page.getByTitle(GROUP, { exact: true });
  await page.locator('.im-session-list li', { has: name }).click();
  await page.locator('.im-content-list-item').last().waitFor();
}

const click = (selector: string) => () => page.locator(selector).first().click();

/** Screens and panels that lie above nothing. */
const PLACES: Record<string, () => Promise<unknown>> = {
  'a chat with messages of all kinds': openGroup,
  mentions: click('.msg-train .at'),
  reactions: click('.msg-train .emoji'),
  'messages from followed people': click('.msg-train .follow'),
  'messages for later': click('.msg-train .todo'),
  chats: click('.msg-train .is-open'),
  contacts: click('.panel-frame-nav [data-appid=contact]'),
  apps: click('.panel-frame-nav [data-appid=workbench]'),
  teams: click('.panel-frame-nav [data-appid=vantry]'),
  favourites: click('.panel-frame-nav [data-appid=favorite]'),
  'the status': click('.my-work-info'),
  'the own card': click('.panel-frame-top img'),
};

/** Answers how many there were. */
async function closeNewest(): Promise<number> {
  const panels = page.locator('.chat-drawer, .side-iframe:visible, .panel-personal');
  // Counts before closing, so 0 means that nothing was open and no key was pressed. With two
  // panels open, polling sees 2, 1 and 0 if each Escape closes one.
  const open = await page.getByRole('dialog').or(page.getByRole('menu')).or(panels).count();
  if (open > 0) await goBack();
  return open;
}

test('every place is English', async () => {
  for (const [name, go] of Object.entries(PLACES)) {
    await go();
    expect([name, await chineseTexts()]).toEqual([name, []]);
    // Clears away what this place has opened, so that its texts aren't read again at the next one.
    await expect.poll(closeNewest).toBe(0);
  }
});

test('whatever opens above a chat is English', async () => {
  await openGroup();
  await page.getByRole('textbox', { name: inEnglish('消息输入框') }).click();
  await page.keyboard.type('Hello');
  await page.keyboard.press('Enter');
  await page.locator('.im-content-list-item', { hasText: 'Hello' }).last().waitFor();
  // Each entry pairs a way to open something with the box that then appears. The box is awaited
  // first, as a screen that hasn't changed yet would also count as standing still.
  for (const [name, [open, box]] of Object.entries(openingsOf(() => page, GROUP, inEnglish))) {
    await open();
    await box().waitFor();
    expect([name, await chineseTexts()]).toEqual([name, []]);
    await expect.poll(closeNewest).toBe(0);
  }
});
