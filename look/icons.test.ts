/*
 * Searches the tracked tsx files below varnet for SvgIcon types written as plain text and expects
 * an entry in icons.json for each.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import icons from './icons.json';

test('every icon that a screen names has its drawing', () => {
  const names = new Set(icons.map(({ name }) => name));
  const files = execFileSync('git', ['ls-files', 'varnet/**/*.tsx'], { encoding: 'utf8' });
  // The table may hold a name with or without "icon-" in front.
  const missing = files
    .trim()
    .split('\n')
    .flatMap((file) => [...readFileSync(file, 'utf8').matchAll(/<SvgIcon[^>]*? type="([^"]+)"/g)])
    .map(([, name = '']) => name)
    .filter((name) => !names.has(name) && !names.has(`icon-${name}`));
  expect(missing).toEqual([]);
});
