// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import type { Values } from '../../../words/fill';

/**
 * One object that the tests change before a start, so that the module reads the deployment's
 * language from it.
 */
const settings = vi.hoisted(() => ({ language: 'zh' }));
vi.mock('../../../settings.json', () => ({ default: settings }));

/**
 * Takes the place of `System.import`, through which the packs are fetched.
 */
const load = vi.fn<(address: string) => Promise<unknown>>();

/**
 * Starts a page with an empty storage, apart from the language given, and with a new store: one
 * left on `globalThis` would be used again. The build date 17 ends up as `?17` in the addresses of
 * the packs.
 */
async function start(stored?: string) {
  localStorage.clear();
  if (stored) localStorage.setItem('Language', JSON.stringify(stored));
  vi.resetModules();
  globalThis._zxLang = undefined;
  Object.assign(globalThis, { System: { import: load }, fedBuildDate: '17' });
  const module = await import('./index');
  // Waits until a pack has been asked for, not until it is in use; tests that need its words wait
  // for them themselves.
  await vi.waitFor(() => expect(load).toHaveBeenCalled());
  await Promise.resolve();
  return module;
}

/**
 * The empty text shows that a translation may be blank without the fallback stepping in.
 */
const packs: Record<string, unknown> = {
  zh: { tag: { public: '公开' }, empty: '' },
  en: { tag: { public: 'Public' }, empty: '' },
};
const serve = (...languages: string[]) =>
  load.mockImplementation(async (address) => {
    // `lang/en.js?17` gives `en`. A language that isn't served rejects, as a missing pack would.
    const language = /lang\/(\w+)\.js\?17$/.exec(address)?.[1] ?? '';
    if (!languages.includes(language)) throw new Error('not found');
    return packs[language];
  });

// One test changes the deployment's language, and `start` waits for a call of `load`, so both have
// to begin afresh.
beforeEach(() => {
  settings.language = 'zh';
  load.mockReset();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('without packs the texts of the code show, and nothing is stored', async () => {
  serve();
  const { default: lang, getText } = await start();
  await lang.setLang();
  expect(getText('tag.public', '公开')).toBe('公开');
  expect(lang.Language).toBe('zh');
  // A language that was merely fallen back on, without a pack, must not look like a choice at the
  // next start.
  expect(localStorage.getItem('Language')).toBeNull();
});

test('the stored language loads, and a text may be empty', async () => {
  serve('zh', 'en');
  const { default: lang, getText } = await start('en');
  await vi.waitFor(() => expect(getText('tag.public')).toBe('Public'));
  expect(lang.Language).toBe('en');
  expect(getText('empty', 'default')).toBe('');
});

// No deployment is noted yet, which counts as `zh`. That differs from `en`, so the stored `zh` is
// passed over and `en` replaces it.
test('the deployment names the first language, and a new one holds for everybody', async () => {
  serve('zh', 'en');
  settings.language = 'en';
  const { default: lang } = await start('zh');
  await vi.waitFor(() => expect(lang.data).toBe(packs.en));
  expect(localStorage.getItem('Language')).toBe('"en"');

  // What the user chooses afterwards stays.
  localStorage.setItem('Language', '"zh"');
  // `start` would clear the storage, and with it the note of the deployment, by which the stored
  // language counts again. So only the store and the modules are renewed.
  globalThis._zxLang = undefined;
  vi.resetModules();
  expect((await import('./index')).default.Language).toBe('zh');
});

test('an unknown stored language becomes Chinese, and the page hears of it', async () => {
  serve('zh');
  const heard = vi.fn();
  // Has to listen before the start, since the event comes while the first pack loads.
  window.addEventListener('LanguageChange', heard);
  await start('fr');
  await vi.waitFor(() => expect(localStorage.getItem('Language')).toBe('"zh"'));
  expect(heard.mock.calls[0]?.[0].newValue).toBe('zh');
});

// Unlike `fr` above, `en` is a language that exists and whose pack is just missing. It stays
// stored, so the next start can try it again.
test('a fallback is shown but not stored', async () => {
  serve('zh');
  const { default: lang } = await start('en');
  await vi.waitFor(() => expect(lang.Language).toBe('zh'));
  expect(localStorage.getItem('Language')).toBe('"en"');
});

test('a page keeps its first pack: another language needs a reload', async () => {
  serve('zh', 'en');
  const { default: lang } = await start();
  await vi.waitFor(() => expect(lang.data).toBe(packs.zh));
  // Without the second argument neither the shown language nor the stored one changes.
  await lang.setLang('en');
  expect(lang.Language).toBe('zh');
  expect(localStorage.getItem('Language')).toBe('"zh"');
  // jsdom can't reload and says so; what matters here is what the new page will read.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await lang.setLang('en', true);
  expect(localStorage.getItem('Language')).toBe('"en"');
});

test('a regional code asks for Chinese first, since only two languages exist', async () => {
  serve();
  const { default: lang } = await start();
  expect(lang.getLangList('en-US')).toEqual(['en-US', 'en', 'zh']);
  // Drops the calls of the start, so that the first one seen below belongs to `setLang`.
  load.mockClear();
  await lang.setLang('en-US');
  expect(load.mock.calls[0]?.[0]).toContain('zh.js');
});

test('values stand in their places as they are', async () => {
  serve();
  const { getText, default: lang } = await start();
  await lang.ready;
  const tells = (text: string, values: Values) => getText('nowhere', text, values);
  // `$&` would turn into the matched text if it were handed to `replace` as a plain string.
  expect(tells('$0 of $1, $0', ['$&', 10])).toBe('$& of 10, $&');
  // The value `{other}` looks like a place itself but isn't filled again.
  expect(tells('{name} and {other}', { name: '{other}', other: '$0' })).toBe('{other} and $0');
  // A place without a value stays as written, and the backslash keeps the template string from
  // filling in `max` itself.
  expect(tells(`\${max} or {max}, {least}`, { max: 5 })).toBe('5 or 5, {least}');
  // A list fills numbered places only.
  expect(tells('{maxLen}, now $0', [12])).toBe('{maxLen}, now 12');
  const both = '$0 {chat|chats}, $1 {person|people}';
  // Of two forms the first goes with 1 and the second with 12. The next line shows that numbers
  // given as text count too, and that 0 takes the second form.
  expect(tells(both, [1, 12])).toBe('1 chat, 12 people');
  expect(tells(both, ['0', '1'])).toBe('0 chats, 1 person');
  expect(lang.replace('$0', 'a')).toBe('a');
  // What isn't a text comes back unchanged.
  expect(lang.replace(5)).toBe(5);
});
