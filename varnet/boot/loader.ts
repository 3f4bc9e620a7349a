import { outdated } from '../shared/page/outdated';

/** What is known of one module, or of every module under the name "*". */
export interface ModuleSettings {
  /** Modules, or addresses of style sheets, that are there before it. */
  needs?: string[];
  /** The plugin that fetches it; false fetches it without one. */
  plugin?: string | false;
  /** The page global that is its value, where a script from outside knows nothing of `publish`. */
  global?: string;
}

/** One layer of the configuration: what a later layer says holds. */
export interface LoaderLayer {
  /** Address pattern with a "*" at its end -> what stands for it, with a "*" for the rest. */
  patterns?: Record<string, string>;
  /** Module name -> address. */
  modules?: Record<string, string>;
  settings?: Record<string, ModuleSettings>;
}

export interface ModuleRecord {
  name: string;
  /** Complete, as the page's elements show it. */
  address: string;
}

/** Brings a module into the page. What is left to evaluate is always empty: scripts run as they arrive. */
export type Fetch = (module: ModuleRecord) => Promise<string>;

interface LoaderPlugin {
  fetch(module: ModuleRecord, fetch: Fetch): Promise<string>;
}

/**
 * The mark of a build, which stands in a module and at the end of its address. Scripts by others
 * have a number there.
 */
const MARK = /\?([0-9a-f]{20})$/;

const isPlugin = (value: unknown): value is LoaderPlugin =>
  typeof value === 'object' && value !== null && 'fetch' in value;

function runScript(address: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script');
    script.src = address;
    script.onload = () => resolve();
    script.onerror = () => {
      script.remove();
      reject(new Error(`There is no script at ${address}`));
    };
    document.head.append(script);
  });
}

/**
 * Fetches a script or style sheet ahead of its use. A failure is ignored: `import` meets it again,
 * and tells it.
 */
function preload(address: string): Promise<void> {
  return new Promise((resolve) => {
    const link = document.createElement('link');
    link.rel = 'preload';
    link.as = address.includes('.css') ? 'style' : 'script';
    link.href = address;
    link.onload = () => resolve();
    link.onerror = () => resolve();
    document.head.append(link);
  });
}

/**
 * Loads the page's modules by name or address. They are plain scripts: a page opened from files
 * can load no others. Each names its value with `publish` while it runs.
 */
export class ModuleLoader {
  readonly #patterns = new Map<string, string>();
  readonly #modules = new Map<string, string>();
  readonly #settings = new Map<string, ModuleSettings>();
  readonly #loaded = new Map<string, Promise<unknown>>();
  /** Addresses that were brought near. */
  readonly #near = new Map<string, Promise<void>>();
  #published: { value: unknown } | undefined;
  #refusal: Error | undefined;

  config({ patterns = {}, modules = {}, settings = {} }: LoaderLayer): void {
    for (const [pattern, target] of Object.entries(patterns)) this.#patterns.set(pattern, target);
    for (const [name, address] of Object.entries(modules)) this.#modules.set(name, address);
    for (const [name, more] of Object.entries(settings)) {
      this.#settings.set(name, { ...this.#settings.get(name), ...more });
    }
  }

  /** Resolves with the module's value. A module loads once; one that failed may be tried again. */
  import(name: string): Promise<unknown> {
    const address = this.#resolve(name);
    const known = this.#loaded.get(address);
    if (known) return known;
    const loading = this.#load({ name, address });
    this.#loaded.set(address, loading);
    loading.catch(() => this.#loaded.delete(address));
    return loading;
  }

  /** Brings a module near, with all that it needs, so that it can be imported at once. Nothing runs. */
  async fetch(name: string): Promise<void> {
    const address = this.#resolve(name);
    if (this.#loaded.has(address)) return;
    const needs = this.#settings.get(name)?.needs ?? [];
    const near = this.#near.get(address) ?? preload(address);
    this.#near.set(address, near);
    await Promise.all([near, ...needs.map((need) => this.fetch(need))]);
  }

  /**
   * Called by a module's script before anything else in it runs, with the mark of its build. An update puts new files
   * in the place of those that the page was built with: they don't fit it, and stop here.
   */
  admit(mark: string): void {
    const { currentScript } = document;
    const asked = currentScript instanceof HTMLScriptElement && MARK.exec(currentScript.src)?.[1];
    if (!asked || asked === mark) return;
    this.#refusal = outdated();
    throw this.#refusal;
  }

  /** Called by a module's script: `value` is what its importers get. */
  publish(value?: unknown): void {
    this.#published = { value };
  }

  #resolve(name: string): string {
    const address = this.#modules.get(name) ?? name;
    for (const [pattern, target] of this.#patterns) {
      const start = pattern.slice(0, -1);
      if (!address.startsWith(start)) continue;
      return new URL(
        target.replace('*', () => address.slice(start.length)),
        document.baseURI,
      ).href;
    }
    return new URL(address, document.baseURI).href;
  }

  async #load(module: ModuleRecord): Promise<unknown> {
    const all = this.#settings.get('*');
    const { needs = [], plugin } = { ...all, ...this.#settings.get(module.name) };
    await Promise.all(needs.map((need) => this.import(need)));
    if (!plugin) return this.#run(module);

    const found = await this.import(plugin);
    if (!isPlugin(found)) throw new Error(`${plugin} is no plugin of the module loader`);
    let value: unknown;
    await found.fetch(module, async (record) => {
      value = await this.#run(record);
      return '';
    });
    return value;
  }

  #globalOf(name: string): { value: unknown } | undefined {
    const global = this.#settings.get(name)?.global;
    const value: unknown = global && Reflect.get(window, global);
    return value ? { value } : undefined;
  }

  async #run({ name, address }: ModuleRecord): Promise<unknown> {
    await runScript(address);
    // The load event follows the script at once, so what is here now was published by it.
    const published = this.#published ?? this.#globalOf(name);
    this.#published = undefined;
    if (!published) throw this.#refusal ?? new Error(`The script of ${name} stopped with an error`);
    return published.value;
  }
}
