import { decode as decodeJpeg } from 'jpeg-js';
import { PNG } from 'pngjs';

/** Raw pixels, four bytes each: red, green, blue, opacity. */
export interface Picture {
  width: number;
  height: number;
  data: Buffer;
}

const PNG_SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47]);
const JPEG_SIGNATURE = Buffer.from([0xff, 0xd8, 0xff]);
const ICON_SIGNATURE = Buffer.from([0, 0, 1, 0]);

const startsWith = (bytes: Buffer, signature: Buffer) =>
  bytes.subarray(0, signature.length).equals(signature);

/** Incomplete pictures are refused: the decoder would fill the missing part from our own memory. */
function decodePng(bytes: Buffer): Picture | undefined {
  return bytes.includes('IEND') ? PNG.sync.read(bytes) : undefined;
}

/** The largest picture of an icon file; only those stored as PNG are read. */
function largestOfIcon(bytes: Buffer): Buffer | undefined {
  const count = bytes.readUInt16LE(4);
  const entries = Array.from({ length: count }, (_, index) => {
    const entry = 6 + index * 16;
    const size = bytes.readUInt32LE(entry + 8);
    const start = bytes.readUInt32LE(entry + 12);
    return { width: bytes[entry] || 256, content: bytes.subarray(start, start + size) };
  });
  return entries
    .filter(({ content }) => startsWith(content, PNG_SIGNATURE))
    .sort((a, b) => b.width - a.width)[0]?.content;
}

/** The pixels of a PNG, JPEG or icon file; nothing for any other bytes, as in Electron. */
export function decodePicture(bytes: Buffer): Picture | undefined {
  try {
    if (startsWith(bytes, PNG_SIGNATURE)) return decodePng(bytes);
    if (startsWith(bytes, JPEG_SIGNATURE)) return decodeJpeg(bytes);
    const inner = startsWith(bytes, ICON_SIGNATURE) ? largestOfIcon(bytes) : undefined;
    return inner && decodePng(inner);
  } catch {
    return undefined;
  }
}

export function encodePng({ width, height, data }: Picture): Buffer {
  const png = new PNG({ width, height });
  data.copy(png.data);
  // Trying every filter for each line takes twice as long, and whoever copies a photo waits for it.
  return PNG.sync.write(png, { filterType: 2 });
}

/** Scales by averaging the source pixels that each new pixel covers. */
export function resizePicture(source: Picture, width: number, height: number): Picture {
  const data = Buffer.alloc(width * height * 4);
  const across = source.width / width;
  const down = source.height / height;
  for (let y = 0; y < height; y++) {
    const top = Math.floor(y * down);
    const bottom = Math.max(top + 1, Math.floor((y + 1) * down));
    for (let x = 0; x < width; x++) {
      const left = Math.floor(x * across);
      const right = Math.max(left + 1, Math.floor((x + 1) * across));
      averageInto(data, (y * width + x) * 4, source, { left, right, top, bottom });
    }
  }
  return { width, height, data };
}

interface Area {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

function averageInto(target: Buffer, at: number, source: Picture, area: Area): void {
  const sum = [0, 0, 0, 0];
  let weight = 0;
  for (let y = area.top; y < area.bottom; y++) {
    for (let x = area.left; x < area.right; x++) {
      const from = (y * source.width + x) * 4;
      const opacity = source.data[from + 3] ?? 0;
      for (let c = 0; c < 3; c++) sum[c] = (sum[c] ?? 0) + (source.data[from + c] ?? 0) * opacity;
      sum[3] = (sum[3] ?? 0) + opacity;
      weight++;
    }
  }
  const opacity = sum[3] ?? 0;
  for (let c = 0; c < 3; c++) target[at + c] = opacity ? Math.round((sum[c] ?? 0) / opacity) : 0;
  target[at + 3] = Math.round(opacity / weight);
}
