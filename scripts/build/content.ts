import { readdirSync, readFileSync } from 'node:fs';
import { join, parse } from 'node:path';
import { announce, type Bundle, handOver, publish, root } from './bundle';
import { flatReact } from './flat-react';
import { iconFont, symbols } from './icons';
import { LIBRARIES, type Library, sharedGlobals } from './shared-globals';

const kit = join(root, 'component-kit/src/js/entry');
const tamsel = join(root, 'tamsel/src/js/entry');

/** A script under the content root. */
export interface Content extends Omit<Bundle, 'to'> {
  /**
   * The name under which the module loader knows it, if any; its style sheet has "-css" at the end.
   */
  name?: string;
  /** Its place under the content root, without extension. */
  file: string;
  /** Listed by the client's own loader bundle, not by the content configuration. */
  isOwn?: boolean;
}

function versionOf(name: string): string {
  const record: unknown = JSON.parse(
    readFileSync(join(root, 'node_modules', name, 'package.json'), 'utf8'),
  );
  return String(Reflect.get(Object(record), 'version'));
}

/** Published libraries ship no plain script, or one without all that we share: they are wrapped once. */
function library({ name, global, imports, isModule }: Library): Content {
  const parts = imports.map((part, index) => `import part${index} from ${JSON.stringify(part)};`);
  const names = imports.map((_, index) => `part${index}`).join(', ');
  const value = imports.length > 1 ? `Object.assign({}, ${names})` : names;
  return {
    name,
    file: `js/${name}/${versionOf(name)}/${name}.min`,
    // Imported, not required: the bundler keeps the files of a required library apart, and lodash
    // then takes four times as long.
    script: `import { restoreStacks } from './varnet/boot/stacks';
${isModule ? `export * from ${JSON.stringify(name)};` : parts.join('\n')}
restoreStacks();
${isModule ? '' : handOver(global, value)}`,
    options: {
      plugins: [sharedGlobals([global]), flatReact],
      sourcemap: false,
      ...(isModule && { globalName: global, footer: { js: announce(global) } }),
    },
    isOwn: name === 'dayjs',
  };
}

function own(name: string | undefined, file: string, global: string, source: string): Content {
  return {
    name,
    file,
    script: publish(global, source),
    options: { plugins: [sharedGlobals([global]), iconFont] },
  };
}

/** Each entry of the kit is a build of its own; the small ones are for other pages. */
function kitBuild(entry: string): Content {
  const build = parse(entry).name;
  const isListed = /^(component|tree|tool-tree-.+)$/.test(build);
  const name = build === 'tool-tree-audit-platform' ? build : `kv-${build}`;
  const file = `js/react-component-kv/1.1.3/${build}.min`;
  return own(isListed ? name : undefined, file, `KV${build}`, join(kit, entry));
}

/**
 * The administration pages' library stands alone: other pages than ours load it. Its sites are modules
 * that it names itself.
 */
function tamselBuilds(entry: string): Content[] {
  const build = parse(entry).name;
  const global = { util: 'Tamsel', fileUpload: 'uploader' }[build] ?? `__${build}`;
  const script = publish(global, join(tamsel, entry));
  const file = `js/tamsel/1.1.3/${build}`;
  return [
    { file, script, options: { minify: false } },
    { file: `${file}.min`, script, ...(build === 'util' && { name: 'tamsel' }) },
  ];
}

function iconSet(name: string, set: string, version: string): Content {
  return {
    name,
    file: `icon/${set}/${version}/index.min`,
    script: `import { addSymbols } from './varnet/boot/icon-set';
addSymbols(${JSON.stringify(symbols(set))});
window.System?.publish();`,
    options: { sourcemap: false },
    isOwn: set === 'borv-im',
  };
}

export const CONTENT: Content[] = [
  ...LIBRARIES.map(library),
  own('relvo', 'js/relvo/1.2.9/bridge.min', 'relvo', 'relvo'),
  own('ondrel', 'js/ondrel/1.0.1/index.min', 'ondrel', 'ondrel'),
  // Half a megabyte, which only those load who listen to a voice from a phone.
  own('amr', `js/amr/${versionOf('benz-amr-recorder')}/index.min`, 'amr', 'benz-amr-recorder'),
  // A hundred kilobytes, which only those load who send a folder.
  own(
    'zip',
    `js/zip/${versionOf('@zip.js/zip.js')}/index.min`,
    'zip',
    '@zip.js/zip.js/lib/zip-core-writer.js',
  ),
  // A deployment puts the library of its conference server there, which finds these two on the page.
  { ...own('owt', 'js/owt/4.3.0/owt', 'Owt', './owt'), isOwn: true },
  { ...own('socket', 'js/webRTC/4.0.1/socket', 'io', 'socket.io-client'), isOwn: true },
  { ...own('adapter', 'js/webRTC/4.0.1/adapter', 'adapter', 'webrtc-adapter'), isOwn: true },
  own('stylarn', 'js/stylarn/0.0.1/index', 'stylarn', './varnet/boot/stylarn'),
  ...readdirSync(kit)
    .filter((file) => !file.includes('.test.'))
    .map(kitBuild),
  ...readdirSync(tamsel).flatMap(tamselBuilds),
  iconSet('varnet', 'varnet', '0.0.7'),
  iconSet('plugin-icon', 'plugin', '1.0.1'),
  iconSet('message-icon', 'message', '1.0.0'),
  iconSet('borv-icon', 'borv-im', '0.0.1'),
];
