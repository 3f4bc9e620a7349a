import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { escapeRegExp, get } from 'lodash-es';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { World } from '../../server/index';
import { startTestServer, type TestServer } from '../../server/testing';
import { LUNCH } from '../../server/world/sample/groups';
import en from '../../words/en.json';
import zh from '../../words/zh.json';
import { oneOfEachKind, postTo } from './kinds';
import type { Client, LaunchOptions } from './launch';
import { chooseServer, startClient } from './login-screen';

/** All texts within a record, with the way to each. */
function textsOf(value: unknown, path: string[] = []): [path: string[], text: string][] {
  if (typeof value === 'string') return [[path, value]];
  if (!value || typeof value !== 'object') return [];
  return Object.entries(value).flatMap(([name, part]) => textsOf(part, [...path, name]));
}

const OWN_WORDS = textsOf(zh);
const isOwnWord = new Set(OWN_WORDS.map(([, text]) => text));

/** People, departments, groups and apps of the sample organisation have their names from here. */
const NAMES = execFileSync('git', ['ls-files', 'server/*.ts', 'server/*.js*'], { encoding: 'utf8' })
  .trim()
  .split('\n')
  .map((file) => readFileSync(file, 'utf8'))
  .join('\n');

/**
 * The title that a Chinese client has written into a forwarded chat. It is part of the message, not
 * of the screen.
 */
const TITLE_OF_FORWARDED = '群聊的聊天记录';

/**
 * All texts that users have written. The longest come first, since a short one may be part of a
 * long one.
 */
const writtenIn = (world: World): string[] =>
  [...world.conversations.values()]
    .flatMap(({ messages }) => messages.flatMap(({ body }) => textsOf(JSON.parse(body))))
    // Quotes are shown without "@author：", and texts line by line.
    .flatMap(([, text]) => text.replace(/^@[^：]+：/, '').split('\n'))
    .filter((text) => text.length > 3 && (!isOwnWord.has(text) || text === TITLE_OF_FORWARDED))
    .sort((a, b) => b.length - a.length);

/** What a button with a Chinese name is called in English: one of these, where several say the same. */
export function inEnglish(chinese: string): RegExp {
  const words = chinese.split('、').map((word) => {
    const found = OWN_WORDS.filter(([, text]) => text === word).map(([path]) => get(en, path));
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
    for (const child of element.childNodes) {
      if (child instanceof Text) read.push(child.data);
    }
  }
  return read;
}

export interface English {
  server: TestServer;
  client: Client;
  page: Page;
  /** Those in which the client itself speaks Chinese. */
  chineseIn(texts: readonly string[]): string[];
  /** Finds no Chinese but names and messages on a page that stands still. */
  expectEnglish(what: string, on?: Page): Promise<void>;
  close(): Promise<void>;
}

/** The client in English, before its login, and a group with messages of all kinds. */
export async function openInEnglish(options?: LaunchOptions): Promise<English> {
  const server = await startTestServer();
  postTo(server.world, LUNCH, oneOfEachKind(server.world));
  const written = writtenIn(server.world);
  // Without animations: otherwise each screen would be drawn a dozen times while it fades in.
  const args = [...(options?.args ?? []), '--force-prefers-reduced-motion'];
  const { client, page } = await startClient(server, { ...options, args });
  await chooseServer(page, server.address);
  await page.evaluate(() => window._zxLang?.setLang('en', true));
  await page.waitForSelector('html[lang=en] .login-column');

  const isChinese = (text: string): boolean => {
    const own = written.reduce((rest, message) => rest.replaceAll(message, ''), text);
    const words = own.match(/\p{Script=Han}+/gu) ?? [];
    return words.some((word) => isOwnWord.has(word) || !NAMES.includes(word));
  };
  const chineseIn = (texts: readonly string[]) => [...new Set(texts)].filter(isChinese);
  return {
    server,
    client,
    page,
    chineseIn,
    async expectEnglish(what, on = page) {
      let texts: string[] = [];
      await expect
        .poll(async () => {
          const before = String(texts);
          texts = await on.evaluate(readScreen);
          return String(texts) === before;
        })
        .toBe(true);
      // All places that are wrong are told at once.
      expect.soft([what, chineseIn(texts)]).toEqual([what, []]);
    },
    async close() {
      await client.close();
      await server.close();
    },
  };
}
