import { session } from 'electron';
import type { MainLogic } from '../../main-logic';
import { onAnswers } from '../util/answers';
import { operations } from './operations';
import { isOurAddress } from './trust';

/** Lets the cookies of the organisation's apps reach them inside the main page, where they are another's. */
export function cookieOperations(main: MainLogic) {
  let isForced = false;

  return operations({
    /** Asked for before each app opens, since the hook hears of an app's first answer only then. */
    forceSameSiteNone(): void {
      isForced = true;
      onAnswers({
        cookies({ url, responseHeaders }) {
          if (!isForced || !isOurAddress(main, url)) return undefined;
          return { responseHeaders: forEverySite(responseHeaders, url) };
        },
      });
    },

    disableForceSameSiteNone(): void {
      isForced = false;
    },
  });
}

/** Web apps know their user by cookies, and would take the next one at this computer for him. */
export function endSessionsOfOthers(main: MainLogic, uid: string): void {
  const last = main.localSetting.get('last-user');
  if (last === uid) return;
  main.localSetting.set('last-user', uid);
  if (last === undefined) return;
  session.defaultSession.clearStorageData({ storages: ['cookies'] }).catch((error: unknown) => {
    console.warn('The cookies of the last user are still there:', error);
  });
}

function forEverySite(headers: Record<string, string[]> = {}, url: string) {
  // Browsers take such cookies by https alone.
  const isSecure = url.startsWith('https:');
  const change = (cookie: string) => {
    if (/samesite=none/i.test(cookie)) return cookie;
    return isSecure ? `${cookie}; SameSite=None; Secure` : cookie.replace(/; *samesite=\w*/i, '');
  };
  return Object.fromEntries(
    Object.entries(headers).map(([name, values]) =>
      name.toLowerCase() === 'set-cookie' && Array.isArray(values)
        ? [name, values.map(change)]
        : [name, values],
    ),
  );
}
