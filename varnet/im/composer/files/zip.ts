import { importModule } from '../../../shared/page';
import { type EmptyFolder, type FolderItem, pathInFolder } from './items';
import type { ScratchFile } from './scratch-file';

type Library = typeof import('@zip.js/zip.js/lib/zip-core-writer.js');

/** Why a folder isn't packed when the library can't be had. */
export const NOT_STARTED = '未能成功启动压缩';

const READ_BYTES = 2 ** 18;
/** Written at once: thousands of small files make many more pieces than the disk likes. */
const WRITTEN_BYTES = 4 * 2 ** 20;

interface Packing {
  /** Asked between pieces. */
  isCancelled(): boolean;
  /** 0 to 100. */
  onPercent(percent: number): void;
}

/** The file's own stream gives many pieces without a pause, in which the page can't draw. */
function piecesOf(file: File): ReadableStream<Uint8Array<ArrayBuffer>> {
  let at = 0;
  return new ReadableStream({
    async pull(next) {
      if (at >= file.size) return next.close();
      const piece = file.slice(at, at + READ_BYTES);
      at += piece.size;
      next.enqueue(new Uint8Array(await piece.arrayBuffer()));
    },
  });
}

function writableOf(file: ScratchFile): WritableStream<Uint8Array<ArrayBuffer>> {
  let waiting: Uint8Array<ArrayBuffer>[] = [];
  let bytes = 0;
  const write = async (): Promise<void> => {
    const pieces = new Blob(waiting);
    waiting = [];
    bytes = 0;
    await file.write(new Uint8Array(await pieces.arrayBuffer()));
  };
  return new WritableStream({
    async write(piece) {
      waiting.push(piece);
      bytes += piece.length;
      if (bytes >= WRITTEN_BYTES) await write();
    },
    close: write,
  });
}

/** It comes with the first folder. */
const loadLibrary = (): Promise<Library> =>
  importModule('zip').then(
    (library) => library as Library,
    (error) => {
      console.warn(error);
      return Promise.reject(NOT_STARTED);
    },
  );

const nameIn = (item: File | EmptyFolder): string =>
  (pathInFolder(item) || item.name).replaceAll('\\', '/');

/**
 * Packs a folder. Files are read, compressed and written piece by piece: none has to fit into memory.
 * Nothing when it was cancelled; rejects when a file can't be read.
 */
export async function packFolder(
  { files, size }: FolderItem,
  file: ScratchFile,
  { isCancelled, onPercent }: Packing,
): Promise<Blob | undefined> {
  const { ZipWriter } = await loadLibrary();
  const cancelling = new AbortController();
  const archive = new ZipWriter(writableOf(file), {
    lastModDate: new Date(),
    msDosCompatible: true,
    signal: cancelling.signal,
    useWebWorkers: false,
  });
  let before = 0;
  const onprogress = async (read: number): Promise<void> => {
    onPercent(Math.min(100, ((before + read) / size) * 100));
    if (isCancelled()) cancelling.abort();
  };
  try {
    for (const item of files) {
      if (isCancelled()) return undefined;
      const name = nameIn(item);
      if ('isDir' in item) await archive.add(name, undefined, { directory: true });
      else await archive.add(name, piecesOf(item), { uncompressedSize: item.size, onprogress });
      before += item.size;
    }
  } catch (error) {
    if (cancelling.signal.aborted) return undefined;
    throw error;
  }
  if (isCancelled()) return undefined;
  await archive.close();
  return file.whole();
}
