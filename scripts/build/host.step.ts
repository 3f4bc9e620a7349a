/*
 * Builds the host program twice from one entry, once for Electron and once for the desktop layer,
 * then the scripts for its pages, and copies two folders as they are. The parts run at once, and
 * if one fails, so does the step.
 */
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { type BuildOptions, build } from 'esbuild';
import type { BuildStep } from '../build';
import { root } from './bundle';
import { pageWorld } from './page-world';
import { settings } from './settings';

const host = join(root, 'host');
const out = join(root, 'out');

const common: BuildOptions = {
  bundle: true,
  target: 'es2022',
  format: 'cjs',
  sourcemap: true,
  logLevel: 'warning',
};

/**
 * The time is taken once, when this module loads, so both programs carry the same one. It is text
 * in whole seconds: 1700000000999 milliseconds give "1700000000".
 */
const program: BuildOptions = {
  ...common,
  entryPoints: [join(host, 'main.ts')],
  platform: 'node',
  plugins: [settings],
  define: { 'process.env.PELLIN_BUILD_TIME': JSON.stringify(`${Math.floor(Date.now() / 1000)}`) },
};

/** The host's own program, and the scripts that run in its pages before their code. */
const step: BuildStep = async () => {
  // No part reads what another writes, so they need no order. The first build leaves `electron` to
  // be required at run time, while the second resolves it to the desktop layer.
  await Promise.all([
    build({ ...program, outfile: join(out, 'main.cjs'), external: ['electron'] }),
    // The same program on our own layer, over Node and an installed Chromium.
    build({
      ...program,
      outfile: join(out, 'main.desktop.cjs'),
      alias: { electron: join(root, 'desktop/index.ts') },
      inject: [join(root, 'desktop/run.ts')],
    }),
    build({
      ...common,
      entryPoints: ['general', 'h5app', 'mini-app', 'msgbox', 'pic-preview'].map((name) =>
        join(host, `pageinit/${name}.ts`),
      ),
      outdir: join(out, 'pageinit'),
      external: ['electron'],
      plugins: [pageWorld],
      sourcemap: false,
    }),
    ...['assets', 'apps'].map((folder) =>
      cp(join(host, folder), join(out, folder), { recursive: true }),
    ),
  ]);
};

export default step;
