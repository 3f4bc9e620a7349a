import { installLangReplace, langReplace } from 'component-kit/lang-replace';
import { get, isPlainObject, uniq } from 'lodash-es';
import { action, makeObservable, observable, observableRef } from 'mobx';
import { fill, type Values } from '../../../words/fill';
import { importModule } from '../page';
import { local } from '../page/storage';
import { DEFAULT, firstLanguage, KEY, noteDeployed, packAddress } from './first-language';

installLangReplace();

const LANGUAGES = [DEFAULT, 'en'];

type Pack = Record<string, unknown>;

interface LanguageOptions {
  /** Reload the page in the new language: a page loads one pack only. */
  isReload?: boolean;
  /** Remember the language. */
  isLocal?: boolean;
}

const baseOf = (code: string): string => code.split(/[-_]/, 1)[0] ?? code;

export class LanguageStore {
  Language = firstLanguage();
  data: Pack = {};
  path = '';
  /** Settles once the words of the page's language are there, or can't be had. */
  ready: Promise<void> = Promise.resolve();
  #pack: Pack | undefined;

  constructor() {
    noteDeployed();
    makeObservable(this, { Language: observable, data: observableRef, path: observable });
  }

  /**
   * What the pack holds at a dotted key, with the values in their places. Some keys hold a list or a
   * whole table.
   */
  getText(key: string, fallback?: string, values?: Values): string;
  getText<Value extends object>(key: string, fallback: Value): Value;
  getText(key: string, fallback: unknown = '', values?: Values): unknown {
    const found: unknown = get(this.data, key, fallback);
    return values && typeof found === 'string' ? fill(found, values) : found;
  }

  getLangList(code: string): string[] {
    return uniq([code, baseOf(code), this.Language, baseOf(this.Language), DEFAULT]);
  }

  setLang = action(
    '设置语言',
    async (
      codes: string | string[] = this.Language,
      options: LanguageOptions | boolean = {},
    ): Promise<void> => {
      const { isReload = false, isLocal = true } =
        typeof options === 'boolean' ? { isReload: options } : options;
      try {
        const list = typeof codes === 'string' ? this.getLangList(codes) : codes;
        await this.#takeFirst(list, isReload, isLocal);
      } catch (error) {
        console.error(error);
      }
    },
  );

  triggerChange(code: string): void {
    if (code === this.Language) return;
    window.dispatchEvent(Object.assign(new Event('LanguageChange'), { newValue: code }));
  }

  replace<Value>(text: Value, ...values: unknown[]): Value | string {
    return typeof text === 'string' ? langReplace(text, ...values) : text;
  }

  async #takeFirst(
    [code, ...others]: string[],
    isReload: boolean,
    isLocal: boolean,
  ): Promise<void> {
    if (code === undefined) return;
    const language = LANGUAGES.includes(code) ? code : DEFAULT;
    const pack = this.#pack ?? (await this.#load(language));
    // Another language is used for now, but the chosen one stays stored.
    if (!pack) return this.#takeFirst(others, isReload, false);

    const isFirst = this.#pack === undefined;
    this.#pack ??= pack;
    if (!isFirst && !isReload) return;
    if (isLocal) local.set(KEY, language, true);
    this.triggerChange(language);
    if (isReload) location.reload();
    else this.#apply(language, pack);
  }

  #apply(language: string, pack: Pack): void {
    // Tells screen readers the language. The page itself is written in the default one.
    if (language !== DEFAULT) document.documentElement.lang = language;
    action(`语言成功设置为:${language}`, () => {
      this.data = pack;
      this.Language = language;
    })();
  }

  async #load(language: string): Promise<Pack | undefined> {
    const folder = this.path ? `lang/${this.path}` : 'lang';
    try {
      const pack = await importModule(packAddress(language, folder));
      if (isPlainObject(pack)) return pack as Pack;
    } catch {
      // The warning below covers this case, too.
    }
    console.warn(`语言包${language}不存在`);
    return undefined;
  }
}
