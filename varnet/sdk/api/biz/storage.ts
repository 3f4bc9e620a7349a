import { loginText } from '../../../shared/page';
import { record, text } from '../../../shared/read';
import { local } from '../../../shared/storage';
import type { Group } from '../types';

/** Stands for the user while nobody is known. */
const NOBODY = 'nobody';
const LEFTOVER = new RegExp(`index\\.html${NOBODY}-[a-z\\d]`);

/** The page keeps its own preferences in the same storage, which has room for five million characters. */
const LONGEST_VALUE = 100_000;
const MOST_CHARACTERS = 1_000_000;

const keyOf = (data: unknown): string =>
  `${loginText('uid') || NOBODY}-${text(record(data).key) ?? ''}`;

/** What apps have stored for this user, beside the value that is replaced. */
function stored(replaced: string): number {
  const own = `${location.pathname}${loginText('uid') || NOBODY}-`;
  return Object.keys(localStorage)
    .filter((key) => key.startsWith(own) && key !== location.pathname + replaced)
    .reduce((sum, key) => sum + key.length + (localStorage.getItem(key)?.length ?? 0), 0);
}

function clearSpamItem(): void {
  for (const key of Object.keys(localStorage)) {
    if (LEFTOVER.test(key)) localStorage.removeItem(key);
  }
}

/** Values that apps keep for the user who is logged in. */
export function storedValues() {
  clearSpamItem();
  return {
    getItem: (data) => local.get(keyOf(data)),
    setItem(data) {
      const key = keyOf(data);
      const { value } = record(data);
      const length = key.length + (JSON.stringify(value)?.length ?? 0);
      if (length > LONGEST_VALUE || stored(key) + length > MOST_CHARACTERS) {
        return { _code: '1', errmsg: '存储内容过大' };
      }
      local.set(key, value);
    },
    removeItem: (data) => local.remove(keyOf(data)),
    clearSpamItem,
  } satisfies Group;
}
