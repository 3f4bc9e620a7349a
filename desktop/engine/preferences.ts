import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { profileFolder } from './profile';

/** Addresses that the engine opens. It has pages of its own, such as the preview of what is printed. */
const PAGES = [
  ...['http://*', 'https://*', 'file://*', 'about:*', 'blob:*', 'data:*'],
  ...['chrome://*', 'chrome-untrusted://*', 'chrome-extension://*', 'devtools://*'],
];

/** What the browser would offer over our pages, and has no start switch for. */
const OWN = {
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
  credentials_enable_service: false,
  // Our pages show notices, and the frames of others in them don't.
  profile: {
    content_settings: {
      exceptions: {
        notifications: { 'file:///*,*': { setting: 1 } },
        cookies: { '*,file:///*': { setting: 1 } },
        legacy_cookie_access: { '*,*': { setting: 1 } },
      },
    },
  },
  // Links of other programs go to the host. Of a frame with one, which any page can make, the engine asks the
  // user itself, and its question takes all keys.
  policy: { url_blocklist: ['*'], url_allowlist: PAGES },
};

/** Writes the browser's own settings, which it reads as it starts. Each run begins without any. */
export function writePreferences(): void {
  writeFileSync(join(profileFolder(), 'Default', 'Preferences'), JSON.stringify(OWN));
}
