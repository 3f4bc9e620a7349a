import { loginText } from '../../../shared/page';
import { local } from '../../../shared/page/storage';
import { record, text } from '../../../shared/values/read';
import { isStranger, originOf } from '../../trust';
import { type AppBridge, anyone, type CallContext, type Group } from '../types';

/** Stands for the user while nobody is known. */
const NOBODY = 'nobody';
const LEFTOVER = new RegExp(`index\\.html${NOBODY}(?:-[a-z\\d]|@)`);

/** The page keeps its own preferences in the same storage, which has room for five million characters. */
const LONGEST_VALUE = 100_000;
const MOST_CHARACTERS = 1_000_000;

/** Beginnings of the names under which values lie. */
interface Space {
  own: string;
  /** The beginning of all names that share the same room. */
  shared: string;
}

/** The organisation's apps share what they keep for a user; a stranger's page has what its own origin keeps. */
async function spaceOf(app: AppBridge, other?: CallContext): Promise<Space> {
  const user = loginText('uid') || NOBODY;
  if (!(await isStranger(app, other))) return { own: `${user}-`, shared: `${user}-` };
  // Ends in a blank, which no origin contains: otherwise one origin's names could begin like
  // another's.
  return { own: `${user}@${originOf(other)} `, shared: `${user}@` };
}

const keyIn = ({ own }: Space, data: unknown): string => own + (text(record(data).key) ?? '');

/** The size of all stored values but the one that is replaced. */
function stored({ shared }: Space, replaced: string): number {
  return Object.keys(localStorage)
    .filter((key) => key.startsWith(location.pathname + shared))
    .filter((key) => key !== location.pathname + replaced)
    .reduce((sum, key) => sum + key.length + (localStorage.getItem(key)?.length ?? 0), 0);
}

function clearSpamItem(): void {
  for (const key of Object.keys(localStorage)) {
    if (LEFTOVER.test(key)) localStorage.removeItem(key);
  }
}

/** Values that apps keep for the user who is logged in. */
export function storedValues(app: AppBridge) {
  clearSpamItem();
  return {
    getItem: anyone(async (data, other) => local.get(keyIn(await spaceOf(app, other), data))),
    setItem: anyone(async (data, other) => {
      const space = await spaceOf(app, other);
      const key = keyIn(space, data);
      const { value } = record(data);
      const length = key.length + (JSON.stringify(value)?.length ?? 0);
      if (length > LONGEST_VALUE || stored(space, key) + length > MOST_CHARACTERS) {
        return { _code: '1', errmsg: '存储内容过大' };
      }
      return local.set(key, value);
    }),
    removeItem: anyone(async (data, other) => local.remove(keyIn(await spaceOf(app, other), data))),
    clearSpamItem: anyone(clearSpamItem),
  } satisfies Group;
}
