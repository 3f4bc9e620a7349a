import type { FileKeeper } from '../../../../host/channel';

/**
 * A temporary file for data made here. Browsers keep only some hundred megabytes of such data in
 * memory and lose the rest, so it lies in the page's own folder on the disk until it is sent.
 */
export type ScratchFile = FileKeeper;

const FOLDER = 'to-send';
const DAY_MS = 24 * 60 * 60 * 1000;

const openFolder = async (): Promise<FileSystemDirectoryHandle> => {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle(FOLDER, { create: true });
};

/** Removes files that earlier pages have left. Their names begin with the time. */
async function removeOld(folder: FileSystemDirectoryHandle): Promise<void> {
  // The types lack `keys()`.
  const names = (folder as unknown as { keys(): AsyncIterable<string> }).keys();
  for await (const name of names) {
    if (Date.now() - Number.parseInt(name, 10) > DAY_MS) await folder.removeEntry(name);
  }
}

async function onDisk(): Promise<ScratchFile> {
  const folder = await openFolder();
  await removeOld(folder).catch(() => {});
  const name = `${Date.now()}-${crypto.randomUUID()}`;
  const handle = await folder.getFileHandle(name, { create: true });
  const file = await handle.createWritable();
  return {
    write: (piece) => file.write(piece),
    async whole() {
      await file.close();
      return handle.getFile();
    },
    async remove() {
      await file.abort().catch(() => {}); // fails if the file is closed already, as it mostly is
      await folder.removeEntry(name).catch(() => {});
    },
  };
}

function inMemory(): ScratchFile {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  return {
    async write(piece) {
      pieces.push(piece);
    },
    whole: async () => new Blob(pieces),
    async remove() {
      pieces.length = 0;
    },
  };
}

export const scratchFile = (): Promise<ScratchFile> => onDisk().catch(inMemory);
