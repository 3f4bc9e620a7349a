/*
 * Keeps one `LanguageStore` for the page on `globalThis` and offers its methods as plain
 * functions, so that each module asks the same store.
 */
import type { Values } from '../../../words/fill';
import { LanguageStore } from './language-store';

export { fill, type Values } from '../../../words/fill';

declare global {
  var _zxLang: LanguageStore | undefined;
}

function create(): LanguageStore {
  const store = new LanguageStore();
  globalThis._zxLang = store;
  // Nobody waits here: the import is done before the words have come, and whoever needs them
  // awaits `ready`.
  store.ready = store.setLang();
  return store;
}

/** One store for the page: the first module makes it. */
const lang: LanguageStore = globalThis._zxLang ?? create();

export default lang;

export const getText: LanguageStore['getText'] = (key: string, fallback?: never, values?: Values) =>
  lang.getText(key, fallback, values);
export const getLangList = (code: string): string[] => lang.getLangList(code);
export const setLang: LanguageStore['setLang'] = (...args) => lang.setLang(...args);
export const triggerChange = (code: string): void => lang.triggerChange(code);
