/*
 * Checks that a language sent by the page takes effect at once and is stored, and that the next
 * start takes it over unless the deployment's language has changed or the code is unknown. Every
 * test begins in Chinese with a new user data folder.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeMain } from '../../fakes';
import { language, onLanguageChange, speak, words } from '../../language';
import { LocalSetting } from '../setting';
import { languageOperations, recallLanguage } from './language';

let settings: LocalSetting;
const { setLanguage } = languageOperations(
  fakeMain({
    // A getter, because the operations are made once while `settings` is replaced before each
    // test.
    get localSetting() {
      return settings;
    },
  }),
);

beforeEach(() => {
  app.setPath('userData', mkdtempSync(join(tmpdir(), 'pellin-language-')));
  settings = new LocalSetting();
  speak('zh');
  return () => app.removeAllListeners();
});

test('what the page speaks holds at once, and from the next start on', () => {
  const heard = vi.fn();
  const stop = onLanguageChange(heard);
  setLanguage('en');
  setLanguage('en');
  stop();
  expect(heard).toHaveBeenCalledTimes(1);
  expect(words().host.menu.quit).toBe('Quit');

  // Back to Chinese first, so that 'en' can come from the stored setting alone.
  speak('zh');
  recallLanguage(new LocalSetting());
  expect(language()).toBe('en');
});

test.each([
  ['an older client', undefined],
  ['a deployment that spoke English and speaks Chinese now', { spoken: 'en', deployed: 'en' }],
  ['a language that is gone', { spoken: 'fr', deployed: 'zh' }],
])('starts as the deployment says after %s', (_, stored) => {
  settings.set('Language', stored);
  recallLanguage(settings);
  expect(language()).toBe('zh');
});

test('a page can’t make it speak what it has no words for', () => {
  // Plain objects inherit `constructor`, so a careless lookup by key would accept it.
  setLanguage('constructor');
  setLanguage(undefined);
  expect(language()).toBe('zh');
});
