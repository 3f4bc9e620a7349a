import { session } from 'electron';
import { operations } from './operations';

/** Lets the cookies of sites shown inside the main page reach those sites. */
export function cookieOperations() {
  let _disableForceSameSiteNone = true;
  let _lock_assn = false;

  return operations({
    forceSameSiteNone(): void {
      _disableForceSameSiteNone = false;
      if (_lock_assn) return;
      _lock_assn = true;
      session.defaultSession.webRequest.onHeadersReceived(({ responseHeaders }, answer) => {
        answer({
          responseHeaders: _disableForceSameSiteNone
            ? responseHeaders
            : withSameSiteNone(responseHeaders),
        });
      });
    },

    disableForceSameSiteNone(): void {
      _disableForceSameSiteNone = true;
    },
  });
}

function withSameSiteNone(headers: Record<string, string[]> = {}): Record<string, string[]> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, values]) =>
      name.toLowerCase() === 'set-cookie' && Array.isArray(values)
        ? [name, values.map(withNone)]
        : [name, values],
    ),
  );
}

function withNone(cookie: string): string {
  return /samesite=none/i.test(cookie) ? cookie : `${cookie}; SameSite=None`;
}
