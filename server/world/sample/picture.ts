/*
 * Paints a landscape with sun, sky and three ranges of hills, and encodes it as a PNG. The height
 * of each ridge is worked out once for every column, and a function then gives the colour of any
 * pixel. The encoder calls that function row by row, compresses the result and frames it in
 * chunks.
 */
import { crc32, deflateSync } from 'node:zlib';

type Colour = [number, number, number];

/**
 * A chunk is the length, the name, the data and a checksum. The length counts the data alone,
 * while the checksum covers the name too. With no data, as in IEND, that makes 4 + 4 + 4 = 12
 * bytes.
 */
function chunk(name: string, data: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(name, 'latin1'), data]);
  const framed = Buffer.alloc(named.length + 8);
  framed.writeUInt32BE(data.length, 0);
  named.copy(framed, 4);
  framed.writeUInt32BE(crc32(named), named.length + 4);
  return framed;
}

function png(width: number, height: number, colourAt: (x: number, y: number) => Colour): Buffer {
  // One filter byte a row and three bytes a pixel: 640 pixels take 1921 bytes.
  const rows = Buffer.alloc(height * (width * 3 + 1));
  for (let y = 0, at = 0; y < height; y += 1) {
    at += 1; // each row begins with its filter, here none
    for (let x = 0; x < width; x += 1, at += 3) rows.set(colourAt(x, y), at);
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  head.set([8, 2], 8); // eight bits a channel, red green blue
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(rows, { level: 6 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

const mix = (from: Colour, to: Colour, part: number): Colour => [
  from[0] + (to[0] - from[0]) * part,
  from[1] + (to[1] - from[1]) * part,
  from[2] + (to[2] - from[2]) * part,
];

const SKY: [Colour, Colour] = [
  [94, 132, 196],
  [250, 205, 170],
];
const SUN: Colour = [255, 244, 220];
const HILLS: { base: number; swing: number; length: number; colour: Colour }[] = [
  { base: 0.62, swing: 0.05, length: 83, colour: [128, 130, 172] },
  { base: 0.72, swing: 0.07, length: 131, colour: [84, 98, 142] },
  { base: 0.85, swing: 0.05, length: 59, colour: [46, 62, 98] },
];

export const WIDTH = 640;
export const HEIGHT = 400;

/** The view from the last company outing. */
export function landscape(): Buffer {
  const ridge = HILLS.map(({ base, swing, length }) =>
    Array.from({ length: WIDTH }, (_, x) => {
      // The second wave is 2.7 times as quick and a third as strong, so the sum stays within ±4/3.
      // The first ridge so runs between about 221 and 275 of 400, counted from the top.
      const wave = Math.sin(x / length) + Math.sin(x / (length / 2.7) + 1) / 3;
      return (base + swing * wave) * HEIGHT;
    }),
  );
  return png(WIDTH, HEIGHT, (x, y) => {
    // The hills are listed from far to near, so the last one that covers the pixel is in front. -1
    // means sky.
    const hill = ridge.findLastIndex((heights) => y > (heights[x] ?? 0));
    if (hill >= 0) return HILLS[hill]?.colour ?? SUN;
    const sky = mix(SKY[0], SKY[1], y / (HEIGHT * 0.7));
    const toSun = Math.hypot(x - WIDTH * 0.7, y - HEIGHT * 0.45);
    // Up to 26 pixels from its centre the sun has its full colour, and from 86 on there is only
    // sky. The root lets the glow fade fast at first: at 41 pixels a quarter of the way already
    // gives half sky.
    return mix(SUN, sky, Math.min(1, Math.max(0, (toSun - 26) / 60)) ** 0.5);
  });
}
