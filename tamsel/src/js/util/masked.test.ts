import { expect, test } from 'vitest';
import { masked } from './masked';

test.each([
  [{ list: [{ Sso_Token: 1, n: 2 }] }, { list: [{ Sso_Token: '***', n: 2 }] }],
  ['https://x/?a=1&user%5Bpwd%5D=S#b', 'https://x/?a=1&user%5Bpwd%5D=***#b'],
  ['<a href="/get?secret=S">x=y</a>', '<a href="/get?secret=***">x=y</a>'],
  ['[{"password":"S"}]', '[{"password":"***"}]'],
  ['{half', '{half'],
  // A picture as text, which must not hold up the page.
  ['x'.repeat(3_000_000), 'x'.repeat(3_000_000)],
])('%.60j', (value, shown) => {
  expect(masked(value)).toEqual(shown);
});
