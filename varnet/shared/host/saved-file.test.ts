// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { toast } from '../widgets/toast';
import { hasGone } from './saved-file';
import zxFuns from './zx-funs';

test.each([
  ['a file that opens is there', true, true, false, 0],
  ['one that has gone is told by the caller', false, false, true, 0],
  ['one without a program stays, and the user hears why', false, true, false, 1],
])('%s', async (_name, opens, exists, expected, warnings) => {
  const warning = vi.spyOn(toast, 'warning').mockReset();
  vi.spyOn(zxFuns, 'pathExist').mockResolvedValue(exists);
  expect(await hasGone('/home/me/a.zip', async () => opens)).toBe(expected);
  expect(warning).toHaveBeenCalledTimes(warnings);
});
