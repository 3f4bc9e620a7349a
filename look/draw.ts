import { readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../scripts/browser';
import { gif } from './gif';

/**
 * Draws the pictures that must be PNG or GIF files. Run `npx tsx look/draw.ts` after a change here
 * or of an icon, and commit what it writes: a build needs no browser.
 */
const root = join(dirname(fileURLToPath(import.meta.url)), '..');

// A picture can't follow the page's scheme: these let enough of the surface through to suit both.
const BLANK = 'rgb(104 128 164 / 24%)';
const BLANK_ICON = '#7488a6';
const ACCENT = '#195fbf';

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
  {
    file: 'look/pictures/pellin.png',
    size: 256,
    shapes: ground(ACCENT, 22) + shapesOf('look/pictures/logo.svg', 76, '#ffffff'),
  },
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
for (const { file, size, shapes } of PICTURES) {
  writeFileSync(join(root, file), await draw(browser, size, shapes));
}
await browser.close();
