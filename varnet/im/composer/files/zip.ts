import { crc32 } from './crc32';
import { type EmptyFolder, type FolderItem, pathInFolder } from './items';
import type { ScratchFile } from './scratch-file';

/**
 * Packs folders. Files are read, compressed and written piece by piece: no folder has to fit into memory.
 */

const LOCAL_HEADER = 0x04034b50;
const DESCRIPTOR = 0x08074b50;
const CENTRAL_HEADER = 0x02014b50;
const END = 0x06054b50;

const VERSION = 20;
const UTF8 = 0x0800;
/** They are known only after a file was packed. */
const SIZES_BEHIND = 0x0008;
const DEFLATE = 8;
const STORED = 0;
const IS_FOLDER = 0x10;

/** Compressed at once: the page has to draw between two of them. */
const PIECE_BYTES = 2 ** 18;
/** Handed over at once. */
const PACKED_BYTES = 4 * 2 ** 20;

type Field = [value: number, bytes: 2 | 4];

/** Checksum, packed size and size. */
const NO_SIZES: Field[] = [
  [0, 4],
  [0, 4],
  [0, 4],
];

function fields(...values: Field[]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(values.reduce((sum, [, size]) => sum + size, 0));
  const view = new DataView(bytes.buffer);
  let at = 0;
  for (const [value, size] of values) {
    if (size === 2) view.setUint16(at, value, true);
    else view.setUint32(at, value, true);
    at += size;
  }
  return bytes;
}

/** Dates of archives are local ones. */
function dosTime(now: Date): Field[] {
  const time = (now.getHours() << 11) | (now.getMinutes() << 5) | (now.getSeconds() >> 1);
  const date = ((now.getFullYear() - 1980) << 9) | ((now.getMonth() + 1) << 5) | now.getDate();
  return [
    [time, 2],
    [date, 2],
  ];
}

/** What is written, handed over in pieces. */
class Output {
  size = 0;
  readonly #file: ScratchFile;
  #waiting: Uint8Array<ArrayBuffer>[] = [];
  #waitingBytes = 0;

  constructor(file: ScratchFile) {
    this.#file = file;
  }

  async write(...parts: Uint8Array<ArrayBuffer>[]): Promise<void> {
    for (const part of parts) {
      this.size += part.length;
      this.#waitingBytes += part.length;
    }
    this.#waiting.push(...parts);
    if (this.#waitingBytes >= PACKED_BYTES) await this.#hand();
  }

  async whole(): Promise<Blob> {
    await this.#hand();
    return this.#file.whole();
  }

  async #hand(): Promise<void> {
    const piece = new Uint8Array(this.#waitingBytes);
    let at = 0;
    for (const part of this.#waiting) {
      piece.set(part, at);
      at += part.length;
    }
    this.#waiting = [];
    this.#waitingBytes = 0;
    await this.#file.write(piece);
  }
}

interface Packing {
  /** Asked between pieces. */
  isCancelled(): boolean;
  /** 0 to 100. */
  onPercent(percent: number): void;
}

/** Reads a file into the archive. Answers its sizes and checksum, in the order of the headers. */
async function compress(
  file: File,
  output: Output,
  onRead: (bytes: number) => void,
  isCancelled: () => boolean,
): Promise<Field[]> {
  let checksum = 0;
  let size = 0;
  const pieces = new ReadableStream<Uint8Array<ArrayBuffer>>({
    async pull(next) {
      if (size >= file.size || isCancelled()) return next.close();
      const piece = file.slice(size, size + PIECE_BYTES);
      const bytes = new Uint8Array(await piece.arrayBuffer());
      checksum = crc32(bytes, checksum);
      size += bytes.length;
      onRead(bytes.length);
      next.enqueue(bytes);
    },
  });
  const packed = pieces.pipeThrough(new CompressionStream('deflate-raw'));
  const reader = packed.getReader();
  const start = output.size;
  for (let { done, value } = await reader.read(); !done; { done, value } = await reader.read()) {
    if (value) await output.write(value);
  }
  return [
    [checksum, 4],
    [output.size - start, 4],
    [size, 4],
  ];
}

const nameIn = (item: File | EmptyFolder): string => {
  const name = (pathInFolder(item) || item.name).replaceAll('\\', '/');
  return 'isDir' in item ? `${name}/` : name;
};

/** Nothing when it was cancelled; rejects when a file can't be read. */
export async function packFolder(
  { files, size }: FolderItem,
  file: ScratchFile,
  { isCancelled, onPercent }: Packing,
): Promise<Blob | undefined> {
  const output = new Output(file);
  const time = dosTime(new Date());
  const contents: Uint8Array<ArrayBuffer>[] = [];
  const encoder = new TextEncoder();
  let read = 0;
  const onRead = (bytes: number): void => {
    read += bytes;
    onPercent(Math.min(100, (read / size) * 100));
  };

  for (const item of files) {
    if (isCancelled()) return undefined;
    const name = encoder.encode(nameIn(item));
    const offset = output.size;
    const isFolder = 'isDir' in item;
    const method: Field[] = [
      [VERSION, 2],
      [isFolder ? UTF8 : UTF8 | SIZES_BEHIND, 2],
      [isFolder ? STORED : DEFLATE, 2],
      ...time,
    ];
    const header = fields([LOCAL_HEADER, 4], ...method, ...NO_SIZES, [name.length, 2], [0, 2]);
    await output.write(header, name);
    const sizes = isFolder ? NO_SIZES : await compress(item, output, onRead, isCancelled);
    if (!isFolder) await output.write(fields([DESCRIPTOR, 4], ...sizes));
    const place: Field[] = [
      [name.length, 2],
      [0, 2], // extra field
      [0, 2], // comment
      [0, 2], // disk
      [0, 2],
      [isFolder ? IS_FOLDER : 0, 4],
      [offset, 4],
    ];
    contents.push(fields([CENTRAL_HEADER, 4], [VERSION, 2], ...method, ...sizes, ...place), name);
  }
  if (isCancelled()) return undefined;

  const start = output.size;
  await output.write(...contents);
  const counts: Field[] = [
    [files.length, 2],
    [files.length, 2],
  ];
  const directory: Field[] = [
    [output.size - start, 4],
    [start, 4],
  ];
  await output.write(fields([END, 4], [0, 2], [0, 2], ...counts, ...directory, [0, 2]));
  return output.whole();
}
