// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import en from '../../words/en.json';
import zh from '../../words/zh.json';
import { find } from './dom';
import { speaker, write } from './speaker';

/**
 * The folder of each page, and the key of its words in both language files.
 */
const PAGES = [
  ['pic-preview', 'picViewer'],
  ['msgbox', 'msgBox'],
  ['mini-app', 'miniApp'],
] as const;

/**
 * Takes the values of all data attributes, not just those the speaker knows, so on these pages
 * each such attribute has to name a word.
 */
const marks = (): string[] =>
  [...document.querySelectorAll<HTMLElement>('*')].flatMap((element) =>
    Object.values(element.dataset).map(String),
  );

test.each(PAGES)('%s speaks both languages throughout', (name, pack) => {
  const html = readFileSync(join(import.meta.dirname, name, 'index.html'), 'utf8');
  document.documentElement.innerHTML = html.replace('SCRIPT</', '</');
  const { speak } = speaker<string>({ zh: zh[pack], en: en[pack] });
  speak('zh');
  // speak skips a mark whose word it doesn't know, so a misspelt one would go unnoticed without
  // this check.
  expect(marks().filter((word) => !Object.hasOwn(zh[pack], word))).toEqual([]);
  expect(document.body.innerHTML).toMatch(/\p{Script=Han}/u);
  speak('en');
  // Looks at the whole document, so the title and attributes in the head count too.
  expect(document.documentElement.outerHTML).not.toMatch(/\p{Script=Han}/u);
  expect(document.documentElement.lang).toBe('en');
});

/**
 * The tests below share this speaker.
 */
const { mark, speak, say } = speaker<'no'>({ zh: { no: '取消' }, en: { no: 'Cancel' } });

// The language outlasts a test, so each one starts again in Chinese with an unmarked element.
beforeEach(() => {
  document.body.innerHTML = '<b></b>';
  speak('zh');
});

// mark returns its element, so the calls nest, and one element can carry a word in two places.
test('a word stays a word when the language changes', () => {
  mark(mark(find('b'), 'text', 'no'), 'title', 'no');
  speak('en');
  expect([find('b').textContent, find('b').title, say('no')]).toEqual(Array(3).fill('Cancel'));
});

// write removes the text mark, so speak no longer finds the element and leaves its text alone.
test('what somebody wrote in place of a word outlives a change', () => {
  mark(find('b'), 'text', 'no');
  write(find('b'), 'Weather');
  speak('en');
  expect(find('b').textContent).toBe('Weather');
});
