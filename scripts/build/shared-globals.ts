import { join, relative } from 'node:path';
import type { Plugin } from 'esbuild';
import { root } from './bundle';

/** A published library that all scripts of the page share as one page global. */
export interface Library {
  /** The name under which the module loader knows it. */
  name: string;
  global: string;
  /** What code imports; the global holds the exports of all of them. */
  imports: string[];
  /** It is written as modules, and has no default export that counts. */
  isModule?: boolean;
}

export const LIBRARIES: Library[] = [
  { name: 'react', global: 'React', imports: ['react', 'react/jsx-runtime'] },
  { name: 'react-dom', global: 'ReactDOM', imports: ['react-dom', 'react-dom/client'] },
  { name: 'mobx', global: 'mobx', imports: ['mobx'], isModule: true },
  { name: 'mobx-react', global: 'mobxReact', imports: ['mobx-react'], isModule: true },
  { name: 'dayjs', global: 'dayjs', imports: ['dayjs'] },
  { name: 'lodash-es', global: '_', imports: ['lodash-es'], isModule: true },
];

export const SCREENS = ['main', 'im', 'contacts', 'workbench', 'sdk'];

const GLOBALS = new Map([
  ...LIBRARIES.flatMap(({ imports, global }) => imports.map((name) => [name, global] as const)),
  ['relvo', 'relvo'],
  ['ondrel', 'ondrel'],
  ['component-kit', 'KVcomponent'],
  ['tamsel', 'Tamsel'],
]);

/** The screen module whose door `path`, imported from `folder`, is: code imports it as `../main`. */
function screenAt(path: string, folder: string): string | undefined {
  const target = relative(join(root, 'varnet'), join(folder, path));
  return SCREENS.find((screen) => target === screen || target === join(screen, 'index'));
}

/**
 * Takes what the page already holds from its globals instead of packing another copy: the shared
 * libraries and the other screen modules. `own` is what this bundle itself delivers.
 */
export function sharedGlobals(own: readonly string[] = []): Plugin {
  return {
    name: 'shared-globals',
    setup(build) {
      build.onResolve({ filter: /./ }, ({ path, resolveDir, kind, namespace }) => {
        if (namespace === 'page-global') return { path, namespace: 'page-value' };
        if (kind === 'entry-point') return null;
        const screen = path.startsWith('.') ? screenAt(path, resolveDir) : undefined;
        const global = screen ? `varnet-${screen}` : GLOBALS.get(path);
        if (!global || own.includes(global)) return null;
        return { path: global, namespace: kind === 'require-call' ? 'page-value' : 'page-global' };
      });
      // Goes through one module for each global: otherwise, every file that imports the global
      // would get a copy of all its members.
      build.onLoad({ filter: /./, namespace: 'page-global' }, ({ path }) => ({
        contents: `export * from ${JSON.stringify(path)};
export { default } from ${JSON.stringify(path)};`,
      }));
      build.onLoad({ filter: /./, namespace: 'page-value' }, ({ path }) => ({
        contents: `module.exports = window[${JSON.stringify(path)}];`,
      }));
    },
  };
}
