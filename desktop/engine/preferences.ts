import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { profileFolder } from './flags';

type Settings = Record<string, unknown>;

/** What the browser would offer over our pages, and has no start switch for. */
const OWN: Record<string, Settings> = {
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  // Where its windows once stood is the host's business.
  browser: { app_window_placement: {} },
};

function read(file: string): Record<string, Settings> {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // The first start, or a file that the browser would throw away as well.
    return {};
  }
}

/** Writes the browser's own settings, which it reads as it starts. */
export function writePreferences(): void {
  const file = join(profileFolder(), 'Default', 'Preferences');
  const settings = read(file);
  for (const [group, own] of Object.entries(OWN)) settings[group] = { ...settings[group], ...own };
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify({ ...settings, credentials_enable_service: false }));
}
