import { createHash } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type BuildOptions, build, type OutputFile } from 'esbuild';
import { settings } from './settings';

export const root = join(dirname(fileURLToPath(import.meta.url)), '..', '..');

/** The application's own files are opened from disk, where a page can't load module scripts. */
const PLAIN_SCRIPT = {
  absWorkingDir: root,
  bundle: true,
  format: 'iife',
  target: 'chrome123',
  minify: true,
  sourcemap: 'linked',
  write: false,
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

/** Builds one plain script without writing it, with the style sheet that its code imports. */
export async function compile({ to, script, options = {} }: Bundle): Promise<OutputFile[]> {
  const { outputFiles = [] } = await build({
    ...PLAIN_SCRIPT,
    ...options,
    plugins: [...(options.plugins ?? []), settings],
    stdin: { contents: script, resolveDir: root, sourcefile: 'entry.js' },
    outfile: `${to}.js`,
  });
  return outputFiles;
}

export async function bundle(task: Bundle): Promise<Built> {
  const files = await compile(task);
  const hash = createHash('sha256');
  for (const { path, contents } of files) {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, contents);
    if (extname(path) !== '.map') hash.update(contents);
  }
  return {
    hash: hash.digest('hex').slice(0, 20),
    hasStyles: files.some(({ path }) => path.endsWith('.css')),
  };
}

/** The script that hands a module's exports to the page; a default export stands for the whole. */
export function publish(global: string, file: string): string {
  return `import * as exports from ${JSON.stringify(file)};
const all = exports;
${handOver(global, "'default' in all ? all.default : all")}`;
}

/**
 * Makes a value a page global and the value of the module for who imports it. Of a screen module
 * the importer gets the record that holds it under its name.
 */
export function handOver(global: string, value: string): string {
  const name = JSON.stringify(global);
  const imported = global.startsWith('varnet-')
    ? `{ ${name}: window[${name}] }`
    : `window[${name}]`;
  return `window[${name}] = ${value};
window.System?.publish(${imported});`;
}
