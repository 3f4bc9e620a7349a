/*
 * Builds the page and what lies beside it in `out/dist`: pictures, sounds, texts and one bundle
 * for each screen module. The screens and the configuration are bundled first, since the list of
 * finished bundles is compiled into the page's inline scripts. The content files are settled next,
 * which gives the addresses to load first. The policy hashes are put in last, over the finished
 * HTML.
 */
import { copyFileSync, cpSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BuildOptions } from 'esbuild';
import { firstContent } from '../../varnet/boot/needs';
import type { BuildStep } from '../build';
import { bundle, compile, publish, root } from './bundle';
import { content } from './cdn';
import { CONTENT } from './content';
import { sealed } from './sealed';
import { SCREENS, sharedGlobals } from './shared-globals';

const dist = join(root, 'out/dist');
const boot = join(root, 'varnet/boot');

/** One of our own modules: a bundle beside the page. */
async function module(name: string, source: string, options?: BuildOptions) {
  const global = `varnet-${name}`;
  // The module's own global is exempt: within `main`, an import that leads to `main` is packed,
  // while one of `sdk` reads `window['varnet-sdk']`. Passing `plugins` in `options` would replace
  // this list, not add to it.
  const built = await bundle({
    to: join(dist, `${name}.min`),
    script: publish(global, source),
    options: { plugins: [sharedGlobals([global])], ...options },
  });
  return { name, ...built };
}

/** Listed by the page's own loader bundle: module name -> its file under the content root. */
const OWN_CONTENT: Record<string, string> = Object.fromEntries(
  CONTENT.filter(({ isOwn }) => isOwn).map(({ name, file }) => [name, `${file}.js`]),
);

function configModule() {
  // esbuild puts a defined text in as an expression, so the JSON becomes an object literal in the
  // code.
  const define = { OWN_CONTENT: JSON.stringify(OWN_CONTENT) };
  return module('config', join(boot, 'config.ts'), { define });
}

/** Pictures that the screens name by their address. */
const PICTURES = {
  'default-portrait.png': 'default-portrait.ffa38153.png',
  'img-default.png': 'img-default.742e2891.png',
  'img-error.png': 'img-error.703f111e.png',
  'load.gif': 'load.0e6e0f46.gif',
  'folded.svg': 'folded-groups.svg',
  'pellin.png': 'pellin.png',
};

function pictures(): void {
  mkdirSync(join(dist, 'img'), { recursive: true });
  for (const [from, to] of Object.entries(PICTURES)) {
    copyFileSync(join(root, 'look/pictures', from), join(dist, 'img', to));
  }
}

function sounds(): void {
  cpSync(join(root, 'look/sounds'), join(dist, 'audio'), { recursive: true });
}

/** Puts the files that are marked `inline` into the page itself. */
async function inlined(page: string, define: Record<string, string>): Promise<string> {
  let html = page;
  // Searches the page as it came, so that nothing within an inserted script or style is taken for
  // another tag.
  for (const [tag, file = ''] of page.matchAll(
    /<[^<]*(?:src|href)="([^"]+)" inline>(?:<\/script>)?/g,
  )) {
    // The search below takes the first output that isn't CSS for the script, and a source map
    // would fit that too.
    const { outputFiles } = await compile({
      to: file,
      script: `import ${JSON.stringify(join(boot, file))};`,
      options: { define, sourcemap: false },
    });
    const kind = file.endsWith('.css') ? 'style' : 'script';
    const built = outputFiles.find(({ path }) => path.endsWith('.css') === (kind === 'style'));
    // A function, because `replace` would read `$&` or `$1` in a plain replacement text as a
    // pattern, and bundled code may contain these.
    html = html.replace(tag, () => `<${kind}>${built?.text.trim()}</${kind}>`);
  }
  return html;
}

/** The texts of the screens: scripts, because a page opened from files can read nothing else. */
function texts(language: string): void {
  const pack = readFileSync(join(root, 'words', `${language}.json`), 'utf8');
  writeFileSync(
    join(dist, 'lang', `${language}.js`),
    `System.publish(${JSON.stringify(JSON.parse(pack))});`,
  );
}

async function page(): Promise<void> {
  const screens = SCREENS.filter((name) => existsSync(join(root, 'varnet', name, 'index.tsx')));
  const bundles = await Promise.all([
    configModule(),
    ...screens.map((name) => module(name, `./varnet/${name}`)),
  ]);
  const files = await content();
  const buildDate = String(Date.now());
  // An own file keeps its name from build to build, so the date in its query gives it a new
  // address: `js/a.js` becomes `js/a.js?1700000000000`.
  const fileOf = (name: string) => files[name] ?? `${OWN_CONTENT[name]}?${buildDate}`;
  const html = await inlined(readFileSync(join(boot, 'index.html'), 'utf8'), {
    BUNDLES: JSON.stringify(bundles),
    BUILD_DATE: JSON.stringify(buildDate),
    FIRST_CONTENT: JSON.stringify(firstContent().map(fileOf)),
  });
  // Hashes count for the exact text, so nothing may change a script or style after this.
  writeFileSync(join(dist, 'index.html'), sealed(html));
}

const step: BuildStep = async () => {
  pictures();
  sounds();
  mkdirSync(join(dist, 'lang'), { recursive: true });
  texts('zh');
  texts('en');
  await page();
};

export default step;
