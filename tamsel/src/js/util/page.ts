import type Tamsel from '../entry/util';

/** What the library needs of the page's module loader. */
interface ModuleLoader {
  config(layer: { modules: Record<string, string> }): void;
  /** Resolves with what the module exports. */
  import(name: string): Promise<unknown>;
}

interface HostPage {
  System?: ModuleLoader;
  /** The library itself, once its main bundle has run. */
  Tamsel?: typeof Tamsel;
  /** A debug switch. */
  debug?: unknown;
  /** The debugging tool, when the page has one. */
  debugTool?: (key: string, ...data: unknown[]) => unknown;
  /** Opens the debugging tool for all libraries of the page. */
  debugToolOpen?: () => void;
}

export const page: HostPage & typeof globalThis = globalThis;

/**
 * What the page's loader has under a name. A page without a loader brings the scripts itself: each
 * leaves a global of that name.
 */
export async function importModule(name: string): Promise<unknown> {
  if (page.System) return page.System.import(name);
  const own: unknown = Reflect.get(page, name);
  if (!own) throw new Error(`The page has no module loader, and no ${name}`);
  return own;
}
