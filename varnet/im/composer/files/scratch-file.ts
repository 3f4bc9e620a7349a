import type { FileKeeper } from '../../../../host/channel';

/**
 * A place for what is made here and may be large. The browser keeps some hundred megabytes of made data
 * in memory and loses what goes beyond, so that it lies in a file of the page's own until it was sent.
 */
export type ScratchFile = FileKeeper;

const FOLDER = 'to-send';
const DAY_MS = 24 * 60 * 60 * 1000;

const openFolder = async (): Promise<FileSystemDirectoryHandle> => {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle(FOLDER, { create: true });
};

/** What a page that has ended, or couldn't send, has left behind. Their names begin with their time. */
async function removeOld(folder: FileSystemDirectoryHandle): Promise<void> {
  // The types lack that a folder can be walked through.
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
      await file.abort().catch(() => {}); // closed already, mostly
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
