import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../scripts/browser';
import { gif } from './gif';

/**
 * Draws the pictures that must be PNG or ICO files. Run `npx tsx look/draw.ts` after a change here
 * or of an icon, and commit what it writes: a build needs no browser.
 */
const root = join(dirname(fileURLToPath(import.meta.url)), '..');

// A picture can't follow the page's scheme: these let enough of the surface through to suit both.
const BLANK = 'rgb(104 128 164 / 24%)';
const BLANK_ICON = '#7488a6';
const ACCENT = '#195fbf';
const ATTENTION = '#e03200';

interface Picture {
  file: string;
  size: number;
  /** Shapes in a square of 100 by 100. */
  shapes: string;
}

function shapesOf(file: string, size: number, colour: string): string {
  const [, box = '', shapes = ''] =
    /viewBox="0 0 (\d+) \d+"[^>]*>(.*)<\/svg>/s.exec(readFileSync(join(root, file), 'utf8')) ?? [];
  const place = `translate(${50 - size / 2} ${50 - size / 2}) scale(${size / Number(box)})`;
  return `<g fill="${colour}" transform="${place}">${shapes}</g>`;
}

const icon = (name: string, size: number, colour = BLANK_ICON) =>
  shapesOf(`node_modules/@fluentui/svg-icons/icons/${name}.svg`, size, colour);
const ground = (colour: string, radius = 0) =>
  `<rect width="100" height="100" rx="${radius}" fill="${colour}"/>`;

const product = ground(ACCENT, 22) + shapesOf('look/pictures/logo.svg', 76, '#ffffff');

const badge = (text: string, fontSize: number) =>
  `<circle cx="50" cy="50" r="50" fill="${ATTENTION}"/><text x="50" y="51" fill="#fff" font-family="Segoe UI, Noto Sans, sans-serif" font-weight="700" font-size="${fontSize}" text-anchor="middle" dominant-baseline="central">${text}</text>`;

const PICTURES: Picture[] = [
  {
    file: 'look/pictures/default-portrait.png',
    size: 120,
    shapes: ground(BLANK) + icon('person_48_filled', 60),
  },
  {
    file: 'look/pictures/img-default.png',
    size: 240,
    shapes: ground(BLANK) + icon('image_48_regular', 30),
  },
  {
    file: 'look/pictures/img-error.png',
    size: 240,
    shapes: ground(BLANK) + icon('image_off_48_regular', 30),
  },
  {
    file: 'look/pictures/app.png',
    size: 96,
    shapes: ground(BLANK) + icon('app_generic_48_filled', 60),
  },
  {
    file: 'look/pictures/folded.png',
    size: 96,
    shapes: ground(BLANK) + icon('archive_48_filled', 56),
  },
  { file: 'look/pictures/pellin.png', size: 256, shapes: product },
  {
    file: 'host/assets/dragfile.png',
    size: 64,
    shapes: icon('document_48_filled', 96),
  },
  ...Array.from({ length: 9 }, (_, index) => ({
    file: `host/assets/Badge_${index + 1}.png`,
    size: 32,
    shapes: badge(String(index + 1), 76),
  })),
  { file: 'host/assets/Badge_9plus.png', size: 32, shapes: badge('9+', 62) },
];

async function draw(browser: Browser, size: number, shapes: string): Promise<Buffer> {
  const page = await browser.newPage({ viewport: { width: size, height: size } });
  await page.setContent(
    `<body style="margin:0;background:transparent"><svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" style="display:block">${shapes}</svg>`,
  );
  const picture = await page.screenshot({ omitBackground: true });
  await page.close();
  return picture;
}

/** An ICO file is a list of PNG files behind a table of their sizes and places. */
function ico(pictures: { size: number; png: Buffer }[]): Buffer {
  const head = Buffer.alloc(6 + 16 * pictures.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(pictures.length, 4);
  let place = head.length;
  for (const [index, { size, png }] of pictures.entries()) {
    const row = 6 + 16 * index;
    head.writeUInt8(size % 256, row);
    head.writeUInt8(size % 256, row + 1);
    head.writeUInt16LE(1, row + 4);
    head.writeUInt16LE(32, row + 6);
    head.writeUInt32LE(png.length, row + 8);
    head.writeUInt32LE(place, row + 12);
    place += png.length;
  }
  return Buffer.concat([head, ...pictures.map(({ png }) => png)]);
}

/** Three quarters of a ring, turning once a second; shown at half its size, which smooths its edge. */
const FRAMES = 25;
const spinner = gif({
  size: 64,
  colour: [0x74, 0x88, 0xa6],
  frames: FRAMES,
  delay: 100 / FRAMES,
  isDrawn(x, y, frame) {
    const [right, down] = [x - 31.5, y - 31.5];
    const turn = Math.atan2(down, right) / (2 * Math.PI) - frame / FRAMES;
    const radius = Math.hypot(right, down);
    return radius > 23 && radius < 29 && (turn + 2) % 1 < 0.75;
  },
});
writeFileSync(join(root, 'look/pictures/load.gif'), spinner);

const browser = await chromium.launch({ executablePath: findBrowser() });
mkdirSync(join(root, 'host/assets'), { recursive: true });
for (const { file, size, shapes } of PICTURES) {
  writeFileSync(join(root, file), await draw(browser, size, shapes));
}
const sizes = [16, 24, 32, 48, 256];
const icons = await Promise.all(
  sizes.map(async (size) => ({ size, png: await draw(browser, size, product) })),
);
writeFileSync(join(root, 'host/assets/logo.ico'), ico(icons));
await browser.close();
