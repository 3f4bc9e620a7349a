// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { toast } from '../widgets/toast';
import { hasGone, openSaved } from './saved-file';
import zxFuns from './zx-funs';

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses has to be hoisted
 * with it.
 */
const confirmDialog = vi.hoisted(() => vi.fn());
vi.mock('../widgets/dialogs', () => ({ confirmDialog }));

// Each row gives what the opener answers, whether the path exists, whether the file counts as
// gone, and how many warnings show. A missing file gives no warning here, since the caller tells
// of it.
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

// The kinds are compared, not the names: `done?` would be saved as `done_`, so that row matches.
// `7.png` without a shown name passes because `mayOpen` knows its kind, while `setup.exe` does
// not.
test.each([
  ['/saved/Q3 (final).PDF', 'report.pdf', 0],
  ['/saved/report(1).pdf', 'report.pdf', 0],
  ['/saved/v1.2/notes', 'notes', 0],
  ['/saved/7.png', undefined, 0],
  ['/saved/setup.exe', 'setup.exe', 0],
  ['/saved/report.pdf', 'report.pdf ', 0],
  ['/saved/plan 1.2 done_', 'plan 1.2 done?', 0],
  ['/saved/setup.exe', 'Holiday.jpg', 1],
  ['/saved/setup.exe', 'Holiday', 1],
  ['/saved/setup.exe', undefined, 1],
])(
  '%s opens from a message that shows %s after so many questions: %d',
  async (path, name, times) => {
    // The answer is always a refusal, so a file that was asked about must stay closed: one
    // question means no opening, hence `1 - times` below.
    confirmDialog.mockReset().mockResolvedValue('cancel');
    const open = vi.spyOn(zxFuns, 'openFile').mockReset().mockResolvedValue(true);
    await openSaved(path, name);
    expect(confirmDialog).toHaveBeenCalledTimes(times);
    expect(open).toHaveBeenCalledTimes(1 - times);
  },
);
