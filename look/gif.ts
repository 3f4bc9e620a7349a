/** Writes a looping GIF of one colour on a transparent ground. */
interface Animation {
  size: number;
  colour: [red: number, green: number, blue: number];
  frames: number;
  /** Hundredths of a second. */
  delay: number;
  /**
   * Called for each pixel of each frame, x from the left and y from the top, both from 0; false
   * leaves the pixel transparent.
   */
  isDrawn(x: number, y: number, frame: number): boolean;
}

const CODE_SIZE = 2;
const CLEAR = 1 << CODE_SIZE;
const END = CLEAR + 1;
const MOST_CODES = 4096;

/**
 * Two bytes, the low one first: 300 becomes 44, 1. Holds values up to 65535.
 */
const word = (value: number) => [value & 255, value >> 8];

/** The format's own compression: codes for runs seen before, as wide as the table needs. */
function compress(pixels: number[]): number[] {
  const bytes: number[] = [];
  let bits = 0;
  let held = 0;
  let codes = new Map<string, number>();
  let next = END + 1;
  let width = CODE_SIZE + 1;
  // Packs codes from the lowest bit up; whole bytes leave at once, so fewer than 8 bits stay held.
  const put = (code: number) => {
    held |= code << bits;
    for (bits += width; bits >= 8; bits -= 8) {
      bytes.push(held & 255);
      held >>= 8;
    }
  };
  // A run of one pixel is never in the table: its digit is its code.
  const codeOf = (run: string) => codes.get(run) ?? Number(run);

  put(CLEAR);
  let run = '';
  for (const pixel of pixels) {
    const longer = run + pixel;
    if (longer.length === 1 || codes.has(longer)) {
      run = longer;
      continue;
    }
    put(codeOf(run));
    run = String(pixel);
    // The table is full at 12 bits: start afresh.
    if (next === MOST_CODES) {
      put(CLEAR);
      codes = new Map();
      next = END + 1;
      width = CODE_SIZE + 1;
      continue;
    }
    codes.set(longer, next);
    // Once code 8 is given out, 3 bits no longer suffice, so what follows is 4 bits wide.
    if (next === 1 << width) width += 1;
    next += 1;
  }
  put(codeOf(run));
  put(END);
  if (bits > 0) bytes.push(held & 255);
  return bytes;
}

/**
 * Cuts the data into blocks of at most 255 bytes, each after its length: 600 bytes give 255, 255
 * and 90. A zero ends them.
 */
function blocks(bytes: number[]): number[] {
  const all: number[] = [];
  for (let start = 0; start < bytes.length; start += 255) {
    const part = bytes.slice(start, start + 255);
    all.push(part.length, ...part);
  }
  return [...all, 0];
}

export function gif({ size, colour, frames, delay, isDrawn }: Animation): Uint8Array {
  const square = [...word(size), ...word(size)];
  const images = Array.from({ length: frames }, (_, frame) => {
    const pixels = Array.from({ length: size * size }, (_, place) =>
      isDrawn(place % size, Math.floor(place / size), frame) ? 1 : 0,
    );
    // The flags make colour 0 transparent and clear each frame before the next; else earlier
    // frames would show through.
    const control = [0x21, 0xf9, 4, 0b1001, ...word(delay), 0, 0];
    const image = [0x2c, 0, 0, 0, 0, ...square, 0, CODE_SIZE, ...blocks(compress(pixels))];
    return [...control, ...image];
  });
  const palette = [0, 0, 0, ...colour, 0, 0, 0, 0, 0, 0];
  const loop = [0x21, 0xff, 11, ...Buffer.from('NETSCAPE2.0'), 3, 1, 0, 0, 0];
  const head = [...Buffer.from('GIF89a'), ...square, 0b10000001, 0, 0, ...palette, ...loop];
  return Uint8Array.from([...head, ...images.flat(), 0x3b]);
}
