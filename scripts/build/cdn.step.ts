import { existsSync, readdirSync } from 'node:fs';
import { join, parse } from 'node:path';
import type { BuildStep } from '../build';
import { type Bundle, bundle, handOver, publish, root } from './bundle';
import { iconFont, symbols } from './icons';
import { LIBRARIES, type Library, libraryFile, OWN_LAYER } from './libraries';
import { sharedGlobals } from './shared-globals';

const cdn = join(root, 'out/cdn');
const kit = join(root, 'component-kit/src/js/entry');

interface Content extends Omit<Bundle, 'to'> {
  /** The name under which the module loader knows it; its style sheet has "-css" at the end. */
  name: string;
  /** Its place under the content root, without extension. */
  file: string;
}

/** Published libraries ship no plain script, or one without all that we share: they are wrapped once. */
function library(entry: Library): Content {
  const { name, global, imports } = entry;
  const parts = imports.map((part) => `require(${JSON.stringify(part)})`);
  const value = parts.length === 1 ? parts.join() : `Object.assign({}, ${parts.join(', ')})`;
  return {
    name,
    file: libraryFile(entry),
    script: handOver(global, value),
    options: { plugins: [sharedGlobals([global])], sourcemap: false },
  };
}

function own(name: string, file: string, global: string, source: string): Content {
  return {
    name,
    file,
    script: publish(global, source),
    options: { plugins: [sharedGlobals([global]), iconFont] },
  };
}

/** Each entry of the kit is a build of its own, with a global of its own. */
function kitBuild(entry: string): Content {
  const { name } = parse(entry);
  const file = `js/react-component-kv/1.1.3/${name}.min`;
  return own(`kv-${name}`, file, `KV${name}`, join(kit, entry));
}

function iconSet(name: string, set: string, version: string): Content {
  return {
    name,
    file: `icon/${set}/${version}/index.min`,
    script: `import { addSymbols } from './varnet/boot/icon-set';
addSymbols(${JSON.stringify(symbols(set))});
window.System?.publish();`,
    options: { sourcemap: false },
  };
}

const CONTENT: Content[] = [
  ...LIBRARIES.map(library),
  own('relvo', 'js/relvo/1.2.9/bridge.min', 'relvo', 'relvo'),
  own('ondrel', 'js/ondrel/1.0.1/index.min', 'ondrel', 'ondrel'),
  own('stylarn', 'js/stylarn/0.0.1/index', 'stylarn', './varnet/boot/stylarn'),
  ...(existsSync(kit) ? readdirSync(kit).filter((file) => !file.includes('.test.')) : []).map(
    kitBuild,
  ),
  iconSet('varnet', 'varnet', '0.0.7'),
  iconSet('plugin-icon', 'plugin', '1.0.1'),
  iconSet('message-icon', 'message', '1.0.0'),
  iconSet('borv-icon', 'borv-im', '0.0.1'),
];

/** Builds one entry and answers its rows in the loader's table. */
async function build({ name, file, ...task }: Content): Promise<[string, string][]> {
  const { hash, hasStyles } = await bundle({ ...task, to: join(cdn, file) });
  const script: [string, string] = [name, `${file}.js?${hash}`];
  return hasStyles ? [script, [`${name}-css`, `${file}.css?${hash}`]] : [script];
}

const step: BuildStep = async () => {
  const rows = (await Promise.all(CONTENT.map(build))).flat();
  const table = Object.fromEntries(rows.filter(([name]) => !OWN_LAYER.includes(name)));
  await bundle({
    to: join(cdn, 'config/2.3.0/config'),
    script: publish('lang', './varnet/boot/content'),
    options: { define: { CONTENT: JSON.stringify(table) } },
  });
};

export default step;
