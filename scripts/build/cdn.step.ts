import { existsSync, readdirSync } from 'node:fs';
import { join, parse } from 'node:path';
import type { BuildStep } from '../build';
import { bundle, publish, root } from './bundle';
import { iconFont } from './icons';
import { LIBRARIES, type Library, libraryFile } from './libraries';
import { sharedGlobals } from './shared-globals';

const cdn = join(root, 'out/cdn');
const kit = join(root, 'component-kit/src/js/entry');

/** Published libraries ship no plain script, or one without all that we share: they are wrapped once. */
function library(entry: Library) {
  const { global, imports } = entry;
  const parts = imports.map((name) => `require(${JSON.stringify(name)})`);
  const value = parts.length === 1 ? parts[0] : `Object.assign({}, ${parts.join(', ')})`;
  return bundle({
    to: join(cdn, libraryFile(entry)),
    script: `window[${JSON.stringify(global)}] = ${value};`,
    options: { plugins: [sharedGlobals([global])], sourcemap: false },
  });
}

function own(file: string, global: string, source: string) {
  return bundle({
    to: join(cdn, file),
    script: publish(global, source),
    options: { plugins: [sharedGlobals([global]), iconFont] },
  });
}

/** Each entry of the kit is a build of its own, with a global of its own. */
function kitBuilds() {
  const entries = existsSync(kit)
    ? readdirSync(kit).filter((file) => !file.includes('.test.'))
    : [];
  return entries.map((file) => {
    const { name } = parse(file);
    return own(`js/react-component-kv/1.1.3/${name}.min`, `KV${name}`, join(kit, file));
  });
}

const step: BuildStep = async () => {
  await Promise.all([
    ...LIBRARIES.map(library),
    own('js/relvo/1.2.9/bridge.min', 'relvo', 'relvo'),
    ...(existsSync(join(root, 'ondrel/index.ts'))
      ? [own('js/ondrel/1.0.1/index.min', 'ondrel', 'ondrel')]
      : []),
    ...kitBuilds(),
  ]);
};

export default step;
