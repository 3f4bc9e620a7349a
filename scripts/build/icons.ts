import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import type { Plugin } from 'esbuild';
import svg2ttf from 'svg2ttf';
import { SVGIcons2SVGFontStream } from 'svgicons2svgfont';
import { root } from './bundle';

interface Icon {
  name: string;
  set: string;
  /** An icon of `@fluentui/svg-icons`, or one of our own pictures with its extension. */
  icon: string;
  /** What is drawn instead where the icon stands for something active. */
  active?: string;
  colour?: string;
}

const icons: Icon[] = JSON.parse(readFileSync(join(root, 'look/icons.json'), 'utf8'));

function drawing(icon: string): string {
  const file = icon.endsWith('.svg')
    ? join(root, 'look/pictures', icon)
    : join(root, 'node_modules/@fluentui/svg-icons/icons', `${icon}.svg`);
  return readFileSync(file, 'utf8');
}

function parts(icon: string): { box: string; shapes: string } {
  const found = /viewBox="([^"]+)"[^>]*>(.*)<\/svg>/s.exec(drawing(icon));
  if (!found?.[1] || !found[2]) throw new Error(`${icon} is no icon`);
  return { box: found[1], shapes: found[2] };
}

/** Style sheets choose between the two drawings by the variables, since they can't reach into a symbol. */
function shapes({ icon, active, colour }: Icon): string {
  const rest = parts(icon).shapes;
  if (!active) return colour ? `<g style="fill:var(--icon-colour,${colour})">${rest}</g>` : rest;
  return (
    `<g style="display:var(--icon-rest,inline)">${rest}</g>` +
    `<g style="display:var(--icon-active,none)">${parts(active).shapes}</g>`
  );
}

/** The symbols of one icon set, with the names as their ids. */
export function symbols(set: string): string {
  return icons
    .filter((icon) => icon.set === set)
    .map((icon) => {
      const { box } = parts(icon.icon);
      return `<symbol id="${icon.name}" viewBox="${box}">${shapes(icon)}</symbol>`;
    })
    .join('');
}

const CODE_POINTS: Record<string, number> = {
  search: 0xe628,
  'folder-open': 0xe6c2,
  folder: 0xe6c3,
  company: 0xe651,
  bag: 0xe6f2,
  group: 0xe6f3,
  stars: 0xe6f4,
  success: 0xe6fa,
  error: 0xe6fb,
  warning: 0xe6fc,
  'caret-down': 0xe653,
  check: 0xe655,
  minus: 0xe657,
  close: 0xe64a,
  loading: 0xe601,
  mobile: 0xe72b,
};

async function font(): Promise<Buffer> {
  const stream = new SVGIcons2SVGFontStream({
    fontName: 'kv-icon-font',
    fontHeight: 1000,
    descent: 140,
    normalize: true,
  });
  const svgFont = text(stream);
  for (const { name, icon } of icons.filter(({ set }) => set === 'kit-font')) {
    const code = CODE_POINTS[name];
    if (!code) throw new Error(`The icon font has no place for ${name}`);
    const glyph = Readable.from([drawing(icon)]);
    stream.write(
      Object.assign(glyph, { metadata: { name, unicode: [String.fromCodePoint(code)] } }),
    );
  }
  stream.end();
  // Without a fixed time the font, and with it the hash of the style sheet, would differ in each build.
  return Buffer.from(svg2ttf(await svgFont, { ts: 0 }).buffer);
}

async function fontSheet(): Promise<string> {
  const data = (await font()).toString('base64');
  const glyphs = Object.entries(CODE_POINTS).map(
    ([name, code]) => `.kv-icon-${name}::before{content:"\\${code.toString(16)}"}`,
  );
  return `@font-face{font-family:kv-icon-font;src:url(data:font/ttf;base64,${data}) format("truetype")}
.kv-icon{font-family:kv-icon-font;font-style:normal;font-weight:400;line-height:1}
${glyphs.join('\n')}`;
}

/** Gives `kv-icon-font.css`: the kit's icon font and the class of each glyph. */
export const iconFont: Plugin = {
  name: 'icon-font',
  setup(build) {
    build.onResolve({ filter: /^kv-icon-font\.css$/ }, ({ path }) => ({
      path,
      namespace: 'icon-font',
    }));
    build.onLoad({ filter: /./, namespace: 'icon-font' }, async () => ({
      contents: await fontSheet(),
      loader: 'css',
    }));
  },
};
