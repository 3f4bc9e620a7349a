import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type BuildOptions, build } from 'esbuild';

export const root = join(dirname(fileURLToPath(import.meta.url)), '..', '..');

/** The application's own files are opened from disk, where a page can't load module scripts. */
const PLAIN_SCRIPT = {
  absWorkingDir: root,
  bundle: true,
  format: 'iife',
  target: 'chrome120',
  minify: true,
  sourcemap: 'linked',
  write: false,
  logLevel: 'warning',
  loader: { '.svg': 'dataurl', '.png': 'dataurl', '.gif': 'dataurl', '.ttf': 'dataurl' },
} satisfies BuildOptions;

export interface Bundle {
  /** Where the files go, without extension. */
  to: string;
  /** Source of the script that is built, as if it lay in the root folder. */
  script: string;
  options?: BuildOptions;
}

export interface BuiltFile {
  path: string;
  contents: Uint8Array;
}

/** Builds one plain script, with a style sheet beside it when its code imports any. */
export async function bundle({ to, script, options }: Bundle): Promise<BuiltFile[]> {
  const { outputFiles = [] } = await build({
    ...PLAIN_SCRIPT,
    ...options,
    stdin: { contents: script, resolveDir: root, sourcefile: 'entry.js' },
    outfile: `${to}.js`,
  });
  for (const { path, contents } of outputFiles) {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, contents);
  }
  return outputFiles;
}

/** The script that hands a module's exports to the page; a default export stands for the whole. */
export function publish(global: string, file: string): string {
  return `import * as exports from ${JSON.stringify(file)};
const value = exports;
window[${JSON.stringify(global)}] = 'default' in value ? value.default : value;`;
}
