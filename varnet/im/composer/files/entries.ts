import type { EntryItem } from './items';

const READ_MS = 30_000;
/** The reader of a folder never gives more at once. */
const BATCH = 100;

const isFileEntry = (entry: FileSystemEntry): entry is FileSystemFileEntry => entry.isFile;
const isFolderEntry = (entry: FileSystemEntry): entry is FileSystemDirectoryEntry =>
  entry.isDirectory;

const marked = (entry: FileSystemEntry): EntryItem =>
  Object.assign(entry, { isFileEntry: true as const });

/** Call it before anything is awaited: what was dropped or pasted is gone after the event. */
export function getEntryListByTransItems(items: Iterable<DataTransferItem>): (EntryItem | File)[] {
  return [...items].flatMap((item) => {
    try {
      const entry = item.webkitGetAsEntry();
      const taken = entry ? marked(entry) : item.getAsFile();
      return taken ? [taken] : [];
    } catch (error) {
      console.warn('getEntryListByTransItems', error);
      return [];
    }
  });
}

/** Nothing when it can't be read. */
export function getFileByEntry(entry: FileSystemEntry): Promise<File | undefined> {
  return new Promise((resolve) => {
    if (!isFileEntry(entry)) return resolve(undefined);
    const fail = (reason: unknown) => {
      console.warn('getFileByEntry.err', entry.fullPath, reason);
      resolve(undefined);
    };
    const timer = setTimeout(fail, READ_MS, 'entry.file() timeout');
    const end = (go: () => void) => {
      clearTimeout(timer);
      go();
    };
    try {
      entry.file(
        (file) => end(() => resolve(file)),
        (error) => end(() => fail(error)),
      );
    } catch (error) {
      end(() => fail(error));
    }
  });
}

/** What lies in a folder; nothing when it can't be read. */
export async function readFolder(
  entry: FileSystemEntry,
  isCancelled: () => boolean,
): Promise<FileSystemEntry[] | undefined> {
  if (!isFolderEntry(entry)) return undefined;
  const found: FileSystemEntry[] = [];
  try {
    const reader = entry.createReader();
    const next = () =>
      new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject));
    for (let batch = await next(); ; batch = await next()) {
      found.push(...batch);
      if (batch.length < BATCH || isCancelled()) return found;
    }
  } catch (error) {
    console.warn('unfoldDirectory.err:', entry.fullPath, error);
    return undefined;
  }
}
