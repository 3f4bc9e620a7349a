/*
 * Bundles all `.gallery.tsx` files of two folders into one static page in `out/gallery`, which
 * opens from disk. Other scripts can call `buildGallery` and append `peopleOf` to the address it
 * answers; started directly, this does both and prints the result.
 */
import { copyFileSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { parseArgs } from 'node:util';
import { build } from 'esbuild';
import { SAMPLE } from '../server/index';
import { root } from './build/bundle';
import { iconFont, symbols } from './build/icons';

const folder = join(root, 'out/gallery');

const SPRITES = ['varnet', 'plugin', 'message', 'borv-im'].map(symbols).join('');

const PAGE = `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8">
    <title>Widgets</title>
    <link rel="stylesheet" href="gallery.css">
  </head>
  <body class="theme-classical-blue">
    <svg hidden>${SPRITES}</svg>
    <script src="gallery.js"></script>
  </body>
</html>
`;

/** Builds the page that shows every widget in its states; answers the page's address. */
export async function buildGallery(): Promise<string> {
  // Sorted within each folder, so the order of the specimens doesn't depend on how the disk lists
  // them; those of `component-kit` come first.
  const files = ['component-kit', 'varnet'].flatMap((room) =>
    readdirSync(join(root, room), { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith('.gallery.tsx'))
      .map((file) => `./${room}/${file.replaceAll('\\', '/')}`)
      .sort(),
  );
  // File names needn't be valid identifiers, so each import is named by its place: the first is
  // `specimen0`, and the list below repeats the same numbers.
  const imports = files.map((file, index) => `import specimen${index} from '${file}';`);
  const list = files.map((_, index) => `specimen${index}`);
  await build({
    absWorkingDir: root,
    stdin: {
      contents: `import './component-kit/src/css/component.css';
import { showGallery } from './gallery';
${imports.join('\n')}
showGallery([${list.join(', ')}]);`,
      resolveDir: root,
    },
    bundle: true,
    sourcemap: 'linked',
    outfile: join(folder, 'gallery.js'),
    loader: { '.svg': 'dataurl', '.png': 'dataurl', '.gif': 'dataurl' },
    plugins: [iconFont],
    logLevel: 'warning',
  });
  mkdirSync(join(folder, 'img'), { recursive: true });
  // Copied under the same name that the page build gives this picture.
  copyFileSync(join(root, 'look/pictures/load.gif'), join(folder, 'img/load.0e6e0f46.gif'));
  writeFileSync(join(folder, 'index.html'), PAGE);
  return pathToFileURL(join(folder, 'index.html')).href;
}

/** The part of the page's address that says where the people of some widgets come from. */
export const peopleOf = (server: string): string =>
  `#${new URLSearchParams({ server, account: SAMPLE.account, password: SAMPLE.password })}`;

// True only for the script that Node was started with, so an import of this module builds nothing.
if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  const { values } = parseArgs({ options: { server: { type: 'string' } } });
  const people = values.server ? peopleOf(values.server) : '';
  console.log(`Open in any browser: ${await buildGallery()}${people}`);
}
