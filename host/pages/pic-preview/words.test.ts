// @vitest-environment jsdom
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { say, speak } from './words';

const fileOf = (name: string): string => readFileSync(join(import.meta.dirname, name), 'utf8');
/**
 * The lookbehind drops names that end in test.ts or words.ts, so loads.ts is read, but the
 * dictionary doesn't count as a user of its own words.
 */
const sources = readdirSync(import.meta.dirname)
  .filter((name) => /(?<!test|words)\.ts$/.test(name))
  .map(fileOf);
/** The first stands for a mark that the host knows the panel by; the second shows outside the client alone. */
const UNTOLD = ['从图片中提取到的文字', '本页面只支持在Pellin电脑客户端中打开。'];

test('every word of the page has its English, and comes back', () => {
  document.write(fileOf('index.html').replace(/<script>.*<\/script>/, ''));
  const page = () => document.title + document.body.outerHTML;
  const chinese = page();
  speak('en');
  expect(page()).not.toMatch(/\p{Script=Han}/u);
  // Finds only single-quoted texts on one line; the quotes are cut off below.
  const texts = sources.flatMap((source) => source.match(/'[^'\n]*\p{Script=Han}[^'\n]*'/gu) ?? []);
  const told = texts.map((text) => text.slice(1, -1)).filter((text) => !UNTOLD.includes(text));
  expect(told.length).toBeGreaterThan(15);
  // say returns its argument when the dictionary lacks it, so an unchanged text is one without
  // English.
  expect(told.filter((text) => say(text) === text)).toEqual([]);
  speak('zh');
  // Equality also shows that no two Chinese texts on the page share one English text, since the
  // way back would mix them up.
  expect(page()).toBe(chinese);
});
