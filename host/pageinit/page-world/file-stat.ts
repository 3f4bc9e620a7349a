import { hostFiles as en } from '../../../words/en.json';
import { fill } from '../../../words/fill';
import { hostFiles as zh } from '../../../words/zh.json';
import {
  type FileDescription,
  type FileKeeper,
  type FolderEntry,
  MAX_DIR_ITEMS_COUNT,
  MAX_FILE_SIZE,
} from '../../channel';
import type { Send } from '../requester';

/** The host's answers about files, as the page asks for them. */
interface PageFiles {
  /** What the client speaks. */
  language(): Promise<unknown>;
  /** Nothing when the path doesn't exist. */
  stat(path: string): Promise<FolderEntry | undefined>;
  /** A folder that can't be listed gives an empty list. */
  list(folder: string): Promise<FolderEntry[]>;
  /** Fewer bytes than asked for at the file's end; null when it can't be read. */
  read(path: string, from: number, length: number): Promise<Uint8Array<ArrayBuffer> | null>;
  /** For files of more than one part. Without it they are read into memory. */
  keep?(): Promise<FileKeeper>;
}

/** `words` has the texts for files that can't be sent. */
interface Reading extends PageFiles {
  words: typeof zh;
}

type CancelTest = () => boolean;

const PART_SIZE = 4 * 2 ** 20;
/** Files read side by side. */
const READERS = 4;

export function pageFiles(send: Send): PageFiles {
  return {
    language: () => send('getLanguage'),
    stat: (path) => send('statPath', path) as Promise<FolderEntry | undefined>,
    list: async (folder) => ((await send('listFolder', folder)) ?? []) as FolderEntry[],
    read: (path, from, length) =>
      send('readFilePart', { path, from, length }) as Promise<Uint8Array<ArrayBuffer> | null>,
  };
}

/** Reads a file or a whole folder; nothing when it is missing or the user cancelled. */
export async function getStatByPath(
  files: PageFiles,
  path: string,
  isCancelled: CancelTest = () => false,
): Promise<FileDescription | undefined> {
  const found = await files.stat(path);
  if (!found || found.kind === 'other' || isCancelled()) return undefined;
  const keepers: FileKeeper[] = [];
  const { keep } = files;
  const remembered = async (make: () => Promise<FileKeeper>): Promise<FileKeeper> => {
    const keeper = await make();
    keepers.push(keeper);
    return keeper;
  };
  const words = (await files.language()) === 'en' ? en : zh;
  const own = { ...files, words, keep: keep && (() => remembered(keep)) };
  const read = found.kind === 'folder' ? readFolder : getFileJsonByPath;
  const description = await read(own, found, isCancelled);
  // If the files aren't sent, their copies are removed.
  if (description.sizeErr || isCancelled()) await Promise.all(keepers.map((one) => one.remove()));
  return description;
}

async function readFolder(
  files: Reading,
  { path, name }: FolderEntry,
  isCancelled: CancelTest,
): Promise<FileDescription> {
  const { words } = files;
  const folder = { isDir: true as const, path, name, size: 0, items: [] as FileDescription[] };
  const { entries, error } = await getDirFilePaths(files, path, isCancelled);
  const refuse = (sizeErr: string) => ({ ...folder, sizeErr });
  if (error) return refuse(fill(words.unreadableReason, [error]));
  if (entries.length > MAX_DIR_ITEMS_COUNT) {
    return refuse(fill(words.folderTooFull, [MAX_DIR_ITEMS_COUNT]));
  }

  let sizeErr = '';
  const isOver = () => sizeErr !== '' || isCancelled();
  let taken = 0;
  const readNext = async (): Promise<void> => {
    for (let entry = entries[taken]; entry; entry = entries[taken]) {
      if (isOver()) return;
      taken += 1;
      if (taken % 100 === 0) await pause();
      if (entry.kind === 'folder') {
        folder.items.push(emptyFolder(entry, words.emptyFolder));
        continue;
      }
      const file = await getFileJsonByPath(files, entry, isOver);
      if (!file.data && !file.kept) sizeErr ||= words.unreadableFolder;
      folder.size += file.size;
      if (folder.size > MAX_FILE_SIZE) sizeErr ||= words.folderTooLarge;
      if (!sizeErr) folder.items.push(file);
    }
  };
  await Promise.all(Array.from({ length: READERS }, readNext));
  return sizeErr ? refuse(sizeErr) : folder;
}

async function getFileJsonByPath(
  files: Reading,
  entry: FolderEntry,
  isCancelled: CancelTest,
): Promise<FileDescription> {
  const { path, name, size } = entry;
  const file = { isFile: true as const, path, name, size };
  if (size > MAX_FILE_SIZE) {
    return { ...file, data: new Uint8Array(), sizeErr: files.words.tooLarge };
  }
  try {
    const parts = partsOf(files, entry, isCancelled);
    const isLarge = size > PART_SIZE;
    if (files.keep && isLarge) return { ...file, kept: await keepAside(files.keep, parts) };
    const data = await join(parts, size);
    return size ? { ...file, data } : { ...file, data, sizeErr: files.words.empty };
  } catch (error) {
    // The file may be locked, or there is no room for the page's copy.
    if (!isCancelled()) console.warn('This file can’t be read:', name, error);
    return { ...file, sizeErr: files.words.unreadable };
  }
}

/** Reads a file in parts. Even an empty file is read once, to see whether it can be read. */
async function* partsOf(
  files: PageFiles,
  { path, size }: FolderEntry,
  isCancelled: CancelTest,
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  let at = 0;
  do {
    const part = isCancelled() ? null : await files.read(path, at, Math.min(PART_SIZE, size - at));
    if (!part) throw new Error(`No bytes from ${at} on`);
    yield part;
    // The file has become shorter since its size was read: it ends here.
    if (part.length === 0) return;
    at += part.length;
  } while (at < size);
}

async function join(
  parts: AsyncIterable<Uint8Array<ArrayBuffer>>,
  size: number,
): Promise<Uint8Array> {
  const whole = new Uint8Array(size);
  let length = 0;
  for await (const part of parts) {
    whole.set(part, length);
    length += part.length;
  }
  return length < size ? whole.slice(0, length) : whole;
}

async function keepAside(
  keep: () => Promise<FileKeeper>,
  parts: AsyncIterable<Uint8Array<ArrayBuffer>>,
): Promise<Blob> {
  const keeper = await keep();
  for await (const part of parts) await keeper.write(part);
  return keeper.whole();
}

interface Listing {
  /** Every file below the folder and every empty folder. */
  entries: FolderEntry[];
  error?: string;
}

async function getDirFilePaths(
  files: PageFiles,
  folder: string,
  isCancelled: CancelTest,
): Promise<Listing> {
  const listing: Listing = { entries: [] };
  let looked = 0;
  const isOver = () =>
    listing.error !== undefined || listing.entries.length > MAX_DIR_ITEMS_COUNT || isCancelled();

  /** True when the folder held anything that counts. */
  const flatPaths = async (path: string): Promise<boolean> => {
    const before = listing.entries.length;
    for (const entry of await files.list(path)) {
      if (isOver()) break;
      looked += 1;
      if (looked % 300 === 0) await pause();
      if (entry.error) listing.error = entry.error;
      else if (entry.kind === 'file') listing.entries.push(entry);
      else if (entry.kind === 'folder' && !(await flatPaths(entry.path)) && !isOver()) {
        listing.entries.push(entry);
      }
    }
    return listing.entries.length > before;
  };

  await flatPaths(folder);
  return listing;
}

function emptyFolder({ path, name }: FolderEntry, sizeErr: string): FileDescription {
  return { isDir: true, path, name, sizeErr, size: 0 };
}

/** Gives the page time for its own work. */
function pause(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 5));
}
