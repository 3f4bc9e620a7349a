import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { BuildStep } from '../build';
import { bundle, publish, root } from './bundle';
import { SCREENS, sharedGlobals } from './shared-globals';

const dist = join(root, 'out/dist');

async function screen(name: string) {
  const files = await bundle({
    to: join(dist, `${name}.min`),
    script: publish(`varnet-${name}`, `./varnet/${name}`),
    options: { plugins: [sharedGlobals([`varnet-${name}`])] },
  });
  const hash = createHash('sha256');
  for (const { contents } of files) hash.update(contents);
  return {
    name,
    hash: hash.digest('hex').slice(0, 20),
    hasStyles: files.some(({ path }) => path.endsWith('.css')),
  };
}

const step: BuildStep = async () => {
  const built = SCREENS.filter((name) => existsSync(join(root, 'varnet', name, 'index.tsx')));
  await Promise.all(built.map(screen));
};

export default step;
