import { createHash } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type BuildOptions, type BuildResult, build } from 'esbuild';
import { Receipts } from './receipts';
import { settings } from './settings';

export const root = join(dirname(fileURLToPath(import.meta.url)), '..', '..');

const receipts = new Receipts(root);

const STRICT = '"use strict";';

/** The application's own files are opened from disk, where a page can't load module scripts. */
const PLAIN_SCRIPT = {
  absWorkingDir: root,
  bundle: true,
  format: 'iife',
  // The first line has the browser compile all functions while it reads the script, beside the page. One by one, as
  // the page first calls them, they took a sixth of the time from a login to the list of conversations.
  // Modules are strict wherever they run, but a plain script has to say so: else it writes to what must not
  // change, and nobody hears that nothing was written.
  banner: { js: `//# allFunctionsCalledOnLoad\n${STRICT}` },
  target: 'chrome123',
  minify: true,
  sourcemap: 'linked',
  logLevel: 'warning',
  loader: { '.svg': 'dataurl', '.png': 'dataurl', '.gif': 'dataurl' },
} satisfies BuildOptions;

export interface Bundle {
  /** Where the files go, without extension. */
  to: string;
  /** Source of the script that is built, as if it lay in the root folder. */
  script: string;
  options?: BuildOptions;
}

export interface Built {
  /** Of the script and the style sheet, in 20 hexadecimal digits. */
  hash: string;
  hasStyles: boolean;
}

type Result = BuildResult<{ write: false; metafile: true }>;

/** Builds one plain script without writing it, with the style sheet that its code imports. */
export function compile({ to, script, options = {} }: Bundle): Promise<Result> {
  return build({
    ...PLAIN_SCRIPT,
    ...options,
    plugins: [...(options.plugins ?? []), settings],
    stdin: { contents: script, resolveDir: root, sourcefile: 'entry.js' },
    outfile: `${to}.js`,
    metafile: true,
    write: false,
  });
}

/**
 * Has the script first tell the loader its build. That stands in the first line, so that the source
 * map's line numbers stay right.
 */
const marked = (script: string, hash: string): string =>
  script.replace(STRICT, `${STRICT}globalThis.System?.admit?.("${hash}");`);

export async function bundle(task: Bundle): Promise<Built> {
  const { to, script, options } = task;
  const recipe = JSON.stringify([script, options?.define]);
  const earlier = receipts.find(to, recipe);
  if (earlier) return earlier;

  const { outputFiles, metafile } = await compile(task);
  const sum = createHash('sha256');
  for (const { path, contents } of outputFiles) if (extname(path) !== '.map') sum.update(contents);
  const hash = sum.digest('hex').slice(0, 20);
  for (const { path, contents, text } of outputFiles) {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, extname(path) === '.js' ? marked(text, hash) : contents);
  }
  const built = {
    hash,
    hasStyles: outputFiles.some(({ path }) => path.endsWith('.css')),
  };
  receipts.keep(to, recipe, metafile, built);
  return built;
}

/** The script that hands a module's exports to the page; a default export stands for the whole. */
export function publish(global: string, file: string): string {
  return `import * as exports from ${JSON.stringify(file)};
const all = exports;
${handOver(global, "'default' in all ? all.default : all")}`;
}

/** Makes a value a page global, and the value of its module. */
export function handOver(global: string, value: string): string {
  return `window[${JSON.stringify(global)}] = ${value};
${announce(global)}`;
}

/**
 * Tells the loader what the importers of the running script get: its page global, or for a screen
 * module the record that holds it under its name.
 */
export function announce(global: string): string {
  const name = JSON.stringify(global);
  const value = global.startsWith('varnet-') ? `{ ${name}: window[${name}] }` : `window[${name}]`;
  return `window.System?.publish(${value});`;
}
