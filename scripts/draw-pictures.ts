import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { gif } from '../look/gif';
import { findBrowser } from './browser';

/**
 * Draws the pictures that must be PNG, GIF or ICO files: `npx tsx scripts/draw-pictures.ts`. What it
 * writes is committed, so that a build needs no browser.
 */
const root = join(dirname(fileURLToPath(import.meta.url)), '..');

const MARK =
  'M17 3a11 11 0 1 1-5.6 20.46V29H6V14A11 11 0 0 1 17 3Zm0 5.4a5.6 5.6 0 1 0 0 11.2 5.6 5.6 0 0 0 0-11.2Z';
const BLUE = '#195fbf';
const GREY = '#8a8f98';
const RED = '#d03000';

// A picture can't follow the page's scheme: these let enough of the surface through to suit both.
const BLANK = 'rgb(104 128 164 / 24%)';
const BLANK_ICON = '#7488a6';

const tile = (colour: string, inner = '') =>
  `<rect x="1" y="1" width="30" height="30" rx="7" fill="${colour}"/>
   <path transform="translate(5.2 4.6) scale(.68)" d="${MARK}" fill="#fff"/>${inner}`;

const badge = (text: string) =>
  `<circle cx="16" cy="16" r="15" fill="${RED}"/>
   <text x="16" y="23" text-anchor="middle" fill="#fff" font-family="sans-serif" font-weight="700"
     font-size="${text.length > 1 ? 17 : 21}">${text}</text>`;

const page = `<path d="M8 3h11l6 6v20H8z" fill="#fff" stroke="${GREY}"/>
  <path d="M19 3v6h6" fill="none" stroke="${GREY}"/>
  <path d="M12 15h9M12 19h9M12 23h6" stroke="${BLUE}" stroke-width="1.6"/>`;

const failing = `<circle cx="25" cy="25" r="6.5" fill="${RED}" stroke="#fff"/>
  <path d="M25 21.6v4M25 27.4v.9" stroke="#fff" stroke-width="1.8"/>`;

const unread = `<circle cx="24" cy="8" r="7" fill="${RED}" stroke="#fff" stroke-width="2"/>`;

/**
 * An icon of 48 px on a plain ground, for things without a picture of their own. `middle` is the
 * height of its centre.
 */
function blank(name: string, size: number, middle = 16): string {
  const file = join(root, 'node_modules/@fluentui/svg-icons/icons', `${name}.svg`);
  const shapes = /<svg[^>]*>(.*)<\/svg>/s.exec(readFileSync(file, 'utf8'))?.[1];
  const place = `translate(${16 - size / 2} ${middle - size / 2}) scale(${size / 48})`;
  return `<path d="M0 0h32v32H0z" fill="${BLANK}"/>
    <g fill="${BLANK_ICON}" transform="${place}">${shapes}</g>`;
}

/** For apps that name no contact: asks the user to turn to his administrator. */
const contact = `${blank('person_feedback_48_regular', 11, 13.5)}
  <text x="16" y="24" text-anchor="middle" fill="#4a5463" font-family="Noto Sans CJK SC"
    font-size="2.4">请联系企业管理员</text>`;

/** File, its content in a square of 32, and its size on disk. */
const pictures: [file: string, content: string, size: number][] = [
  ...Array.from({ length: 9 }, (_, index): [string, string, number] => [
    `host/assets/Badge_${index + 1}.png`,
    badge(`${index + 1}`),
    32,
  ]),
  ['host/assets/Badge_9plus.png', badge('9+'), 32],
  ['host/assets/dragfile.png', page, 64],
  ['host/apps/mac/trayTemplate.png', `<path d="${MARK}"/>`, 18],
  ['host/apps/mac/trayTemplate@2x.png', `<path d="${MARK}"/>`, 36],
  ['host/apps/mac/dock.png', tile(BLUE), 512],
  ['host/apps/mac/dock-err.png', tile(GREY, failing), 512],
  ['host/pages/mini-app/feedback_default.png', contact, 394],
  ['look/pictures/pellin.png', tile(BLUE), 256],
  ['look/pictures/favicon-badge.png', tile(BLUE, unread), 32],
  ['look/pictures/default-portrait.png', blank('person_48_filled', 19), 120],
  ['look/pictures/img-default.png', blank('image_48_regular', 10), 240],
  ['look/pictures/img-error.png', blank('image_off_48_regular', 10), 240],
];

async function draw(tab: Page, content: string, size: number): Promise<Buffer> {
  await tab.setViewportSize({ width: size, height: size });
  await tab.setContent(
    `<style>body { margin: 0 } svg { display: block }</style>
     <svg width="${size}" height="${size}" viewBox="0 0 32 32">${content}</svg>`,
  );
  return tab.screenshot({ omitBackground: true });
}

/** An icon file that holds one PNG for each size. */
function icon(images: { size: number; png: Buffer }[]): Buffer {
  const head = Buffer.alloc(6 + images.length * 16);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(images.length, 4);
  let start = head.length;
  for (const [index, { size, png }] of images.entries()) {
    const entry = 6 + index * 16;
    head.writeUInt8(size % 256, entry);
    head.writeUInt8(size % 256, entry + 1);
    head.writeUInt16LE(1, entry + 4);
    head.writeUInt16LE(32, entry + 6);
    head.writeUInt32LE(png.length, entry + 8);
    head.writeUInt32LE(start, entry + 12);
    start += png.length;
  }
  return Buffer.concat([head, ...images.map(({ png }) => png)]);
}

/** Three quarters of a ring, turning once a second; shown at half its size, which smooths its edge. */
function spinner(): Uint8Array {
  const frames = 25;
  return gif({
    size: 64,
    colour: [0x74, 0x88, 0xa6],
    frames,
    delay: 100 / frames,
    isDrawn(x, y, frame) {
      const [right, down] = [x - 31.5, y - 31.5];
      const turn = Math.atan2(down, right) / (2 * Math.PI) - frame / frames;
      const radius = Math.hypot(right, down);
      return radius > 23 && radius < 29 && (turn + 2) % 1 < 0.75;
    },
  });
}

function write(file: string, content: Uint8Array): void {
  const path = join(root, file);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
}

async function main(): Promise<void> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const tab = await browser.newPage();
  for (const [file, content, size] of pictures) write(file, await draw(tab, content, size));
  const logo = [];
  for (const size of [16, 32, 48, 256]) logo.push({ size, png: await draw(tab, tile(BLUE), size) });
  write('host/assets/logo.ico', icon(logo));
  write('look/pictures/load.gif', spinner());
  await browser.close();
}

await main();
