import { expect, test } from 'vitest';
import { codeOf, isResSuccess } from './answer';

test.each([
  [{ err_code: '0' }, 0],
  [{ res: { err_code: '10000007' } }, 10_000_007],
  // The library leaves an empty code where a server has sent nonsense.
  [{ err_code: '', res: { err_code: '' } }, -1],
  [{ res: { err_code: null } }, -1],
  [undefined, -1],
])('the code of %j is %i', (answer, code) => {
  expect(codeOf(answer)).toBe(code);
  expect(isResSuccess(answer)).toBe(code === 0);
});
