/*
 * Lets pages look at, open, reveal, drag, unpack and trash files on the user's disk. Most failures
 * are turned into plain answers such as false, null, undefined or a text, so a page seldom sees an
 * error. Folder listings and single lookups share describe, which gives both the same shape of
 * entry.
 */
import { existsSync, type Stats } from 'node:fs';
import { open, readdir, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { app, nativeImage, shell } from 'electron';
import type { FolderEntry } from '../../channel';
import { dragfileIconPath } from '../../config';
import type { MainLogic } from '../../main-logic';
import { isWebAddress } from '../util/address';
import { fields, list, text } from '../util/read';
import { reason } from '../util/run-program';
import { unzip } from '../util/unzip';
import { operations, type Sent } from './operations';

/** Operations on files of the user's disk. */
export function fileOperations(main: MainLogic) {
  // The icon is loaded at the first drag, not when the operations are created.
  const dragIcon = lazy(() => nativeImage.createFromPath(dragfileIconPath));
  // An empty path counts as missing, and so does a value that text turns into an empty string.
  const isThere = (path: unknown): boolean => text(path) !== '' && existsSync(text(path));

  return operations({
    pathExist: (data: Sent<string>): boolean => isThere(data),
    pathsExists: (data: Sent<string[]>): boolean[] => list(data).map(isThere),

    async openFile(data: Sent<string>): Promise<boolean> {
      // Tested first: for a missing file, the system would show an error box of its own.
      return isThere(data) && (await shell.openPath(text(data))) === '';
    },
    showFileInFolder(data: Sent<string>): boolean {
      if (!isThere(data)) return false;
      shell.showItemInFolder(text(data));
      return true;
    },
    async openUrl(data: Sent<string>): Promise<void> {
      // Other kinds of address are dropped silently, because openExternal would hand them to
      // whatever program is registered for them.
      if (isWebAddress(text(data))) await shell.openExternal(text(data));
    },
    async trashItem(data: Sent<string>): Promise<void> {
      // A failure is only logged; the page gets the same answer as after a success.
      await shell
        .trashItem(text(data))
        .catch((error: unknown) => console.warn('Not moved to the trash:', reason(error)));
    },

    getHomePath(): string {
      const home = app.getPath('home');
      main.allowSavingTo(home);
      return home;
    },

    async unzip(data: Sent<{ zipPath: string; targetPath: string }>): Promise<string> {
      const { zipPath, targetPath } = fields(data);
      // Success gives 'ok' and failure gives the reason as text, so callers must compare with 'ok'
      // and not test for truth.
      return unzip(text(zipPath), text(targetPath)).then(() => 'ok', reason);
    },

    dragFile(data: Sent<{ filePath: string }>, page): void {
      const file = text(fields(data).filePath);
      if (file) page?.startDrag({ file, icon: dragIcon() });
    },

    statPath: (data): Promise<FolderEntry | undefined> =>
      describe(text(data)).catch(() => undefined),

    async listFolder(data): Promise<FolderEntry[]> {
      const folder = text(data);
      // A folder that cannot be read gives an empty list, just like an empty folder.
      const names = await readdir(folder).catch(() => []);
      return Promise.all(
        names.map((name) => {
          const path = join(folder, name);
          // One bad entry must not sink the whole list. A link whose target is gone, for example,
          // makes stat fail, yet it is still listed with its error and size 0.
          return describe(path).catch(
            (error: unknown): FolderEntry => ({
              path,
              name,
              kind: 'other',
              size: 0,
              error: reason(error),
            }),
          );
        }),
      );
    },

    async readFilePart(data): Promise<Uint8Array | null> {
      const { path, from, length } = fields(data);
      return readPart(text(path), Number(from), Number(length)).catch(() => null);
    },
  });
}

async function describe(path: string): Promise<FolderEntry> {
  // Follows links, so a link to a folder is described as a folder.
  const found = await stat(path);
  return { path, name: basename(path), kind: kindOf(found), size: found.size };
}

function kindOf(found: Stats): FolderEntry['kind'] {
  if (found.isFile()) return 'file';
  return found.isDirectory() ? 'folder' : 'other';
}

async function readPart(path: string, from: number, length: number): Promise<Uint8Array> {
  const file = await open(path);
  // The buffer is made inside the try, so that a length it rejects, such as -1, still closes the
  // file.
  try {
    const part = new Uint8Array(length);
    const { bytesRead } = await file.read(part, 0, length, from);
    // Cuts off what was not filled: asking for 4 bytes from position 8 of a 10-byte file reads 2
    // and returns 2. From the end onwards the part is empty, not null.
    return part.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}

function lazy<Value>(make: () => Value): () => Value {
  let value: Value | undefined;
  return () => {
    // A result of null or undefined is not kept, so make would run again at the next call.
    value ??= make();
    return value;
  };
}
