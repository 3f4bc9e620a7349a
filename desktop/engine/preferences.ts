import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { profileFolder } from './profile';

/** What the browser would offer over our pages, and has no start switch for. */
const OWN = {
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
  credentials_enable_service: false,
};

/** Writes the browser's own settings, which it reads as it starts. Each run begins without any. */
export function writePreferences(): void {
  writeFileSync(join(profileFolder(), 'Default', 'Preferences'), JSON.stringify(OWN));
}
