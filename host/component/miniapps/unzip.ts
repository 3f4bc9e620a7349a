import { isUtf8 } from 'node:buffer';
import { mkdirSync, writeFileSync } from 'node:fs';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { setImmediate as breathe } from 'node:timers/promises';
import { promisify } from 'node:util';
import { inflateRaw, inflateRawSync } from 'node:zlib';
import { type Entry, fromBufferPromise, type ZipFile } from 'yauzl';
import { isInside } from './folders';

/** An archive is read whole, and a small one can unpack to a full disk, which the user's messages need too. */
const LARGEST_ARCHIVE = 512 * 1024 ** 2;
const LARGEST_CONTENT = 1024 ** 3;

/** Files up to this size are unpacked and written synchronously, which takes less time. */
const SMALL = 128 * 1024;
/** After this long, the host gets time for other work. */
const BREATH_MS = 8;

interface Archive {
  bytes: Buffer;
  zip: ZipFile;
}

/** Unpacks an archive over what the folder holds, unless anything of it would land elsewhere. */
export async function unzipToDir(path: string, folder: string): Promise<void> {
  if ((await stat(path)).size > LARGEST_ARCHIVE) throw new Error(`too large:${path}`);
  const bytes = await readFile(path);
  // Names are read and tested here, since the library's errors say less about a bad one.
  const zip = await fromBufferPromise(bytes, { decodeStrings: false });
  const known = new Set<string>();
  let size = 0;
  let lastBreath = performance.now();
  for await (const entry of zip.eachEntry()) {
    const name = nameOf(entry);
    const place = resolve(join(folder, name));
    if (place !== resolve(folder) && !isInside(folder, place)) {
      throw new Error(`unsafe filename:${name}`);
    }
    size += entry.uncompressedSize;
    if (size > LARGEST_CONTENT) throw new Error(`too large:${name}`);

    const isFolder = name.endsWith('/');
    const parent = isFolder ? place : dirname(place);
    if (!known.has(parent)) mkdirSync(parent, { recursive: true });
    known.add(parent);
    if (!isFolder) await write(place, await read({ bytes, zip }, entry));
    if (performance.now() - lastBreath < BREATH_MS) continue;
    await breathe();
    lastBreath = performance.now();
  }
}

/** Some have backslashes between folders, which mean the same everywhere. */
const nameOf = (entry: Entry): string => decode(entry).replaceAll('\\', '/');

const SAYS_UTF8 = 0x800;

/**
 * Many archives don't say how their names are written, and Chinese systems have a way of their own. Some
 * words in it, "图片" among them, could be UTF-8 too: of letters that no Chinese name has.
 */
function decode({ fileNameRaw, generalPurposeBitFlag }: Entry): string {
  const text = fileNameRaw.toString('utf8');
  if (generalPurposeBitFlag & SAYS_UTF8) return text;
  const isMeant = isUtf8(fileNameRaw) && !/[\x80-\u07ff]/.test(text);
  return isMeant ? text : new TextDecoder('gb18030').decode(fileNameRaw);
}

async function read({ bytes, zip }: Archive, entry: Entry): Promise<Buffer> {
  const { compressedSize, uncompressedSize, compressionMethod } = entry;
  if (!entry.canDecodeFileData()) throw new Error(`unknown compression:${nameOf(entry)}`);
  const { fileDataStart: start } = await zip.readLocalFileHeaderPromise(entry, { minimal: true });
  const data = bytes.subarray(start, start + compressedSize);
  if (compressionMethod === 0) return data;
  // Stops if the data turn out larger than the archive says.
  const limit = { maxOutputLength: Math.max(1, uncompressedSize) };
  return uncompressedSize > SMALL
    ? promisify<Buffer, object, Buffer>(inflateRaw)(data, limit)
    : inflateRawSync(data, limit);
}

async function write(path: string, content: Buffer): Promise<void> {
  if (content.length > SMALL) await writeFile(path, content);
  else writeFileSync(path, content);
}
