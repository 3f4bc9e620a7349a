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

/** A module of the page's loader. Fails when there is none, or no loader. */
export async function importModule(name: string): Promise<unknown> {
  if (!page.System) throw new Error('The page has no module loader');
  return page.System.import(name);
}
