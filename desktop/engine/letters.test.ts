/*
 * Runs the system's `locale` program in the environment that `withUnicode` returns, and expects
 * UTF-8 for each starting locale.
 */
import { spawnSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { withUnicode } from './letters';

test.skipIf(process.platform !== 'linux').each([
  ['another one', { LC_ALL: 'C' }],
  ['one that isn’t installed', { LANG: 'xx_XX.UTF-8' }],
  ['one that is installed for letters alone', { LANG: 'xx_XX.UTF-8', LC_CTYPE: 'C.UTF-8' }],
])('the browser reads names as Unicode where the user’s locale is %s', (_which, locale) => {
  // Only PATH is taken over, so the locale of whoever runs the tests can't decide the result.
  const env = withUnicode({ PATH: process.env.PATH, ...locale });
  const { stdout, stderr } = spawnSync('locale', ['charmap'], { env, encoding: 'utf8' });
  // A missing locale shows up on stderr even where the charmap is already UTF-8, so both are
  // compared.
  expect([stdout, stderr]).toEqual(['UTF-8\n', '']);
});
