import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { type BuildOptions, build } from 'esbuild';
import type { BuildStep } from '../build';
import { root } from './bundle';
import { pageWorld } from './page-world';

const host = join(root, 'host');
const out = join(root, 'out');

const common: BuildOptions = {
  bundle: true,
  target: 'es2022',
  format: 'cjs',
  external: ['electron'],
  sourcemap: true,
  logLevel: 'warning',
};

/** The host's own program, and the scripts that run in its pages before their code. */
const step: BuildStep = async () => {
  await Promise.all([
    build({
      ...common,
      entryPoints: [join(host, 'main.ts')],
      outfile: join(out, 'main.cjs'),
      platform: 'node',
      define: {
        'process.env.PELLIN_BUILD_TIME': JSON.stringify(`${Math.floor(Date.now() / 1000)}`),
      },
    }),
    build({
      ...common,
      entryPoints: [join(host, 'pageinit/general.ts'), join(host, 'pageinit/h5app.ts')],
      outdir: join(out, 'pageinit'),
      plugins: [pageWorld],
      sourcemap: false,
    }),
    ...['assets', 'apps'].map((folder) =>
      cp(join(host, folder), join(out, folder), { recursive: true }),
    ),
  ]);
};

export default step;
