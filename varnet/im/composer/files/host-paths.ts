import type { FileDescription } from '../../../../host/channel';
import { getFile } from '../../../shared/host/named-files';
import zxFuns from '../../../shared/host/zx-funs';
import { emptyFolder, unreadable } from './folders';
import type { EmptyFolder, FolderItem, IntakeItem, PathItem, RefusedItem } from './items';
import { type ScratchFile, scratchFile } from './scratch-file';

/** Files and folders that are chosen in the host's own dialogs, or copied in the system's file manager. */

export const pathItem = (path: string): PathItem => ({
  isPathEntry: true,
  path,
  size: 0,
  name: path.split(/[\\/]/).pop() ?? '',
});

const chosen = (paths: unknown): PathItem[] =>
  Array.isArray(paths) ? paths.map((path) => pathItem(String(path))) : [];

export const chooseFileEntrys = async (): Promise<PathItem[]> => chosen(await zxFuns.chooseFiles());
export const chooseDirEntrys = async (): Promise<PathItem[]> => chosen(await zxFuns.chooseDirs());

const refused = ({ name, path, size, sizeErr = '' }: FileDescription): RefusedItem => ({
  name,
  path,
  size,
  sizeErr,
});

function fileOf({ name, data, kept: large }: FileDescription): File | undefined {
  try {
    // The bytes lie in the page's own memory, never in a shared one.
    const content = large ?? (data as Uint8Array<ArrayBuffer> | undefined);
    return content && getFile(content, name);
  } catch (error) {
    console.warn('getFileOrDirByPath', name, error);
    return undefined;
  }
}

/** Where the large files of a folder lie until it is packed. */
const kept = new WeakMap<IntakeItem, ScratchFile[]>();

export function forgetFiles(folder: FolderItem): void {
  for (const place of kept.get(folder) ?? []) void place.remove();
}

/** Nothing when it isn't there, or nobody waits for it any more. */
export async function getFileOrDirByPath(
  path: string,
  isCancelled: () => boolean,
): Promise<File | FolderItem | RefusedItem | undefined> {
  const places: ScratchFile[] = [];
  const found = await window.zxBridge?.getStatByPath?.(path, isCancelled, async () => {
    const place = await scratchFile();
    places.push(place);
    return place;
  });
  if (!found) return undefined;
  const { name, size, sizeErr, items = [] } = found;
  if (!found.isDir) return (!sizeErr && fileOf(found)) || refused(found);
  if (sizeErr) return { isDirectory: true, name, size, files: [], sizeErr };

  const above = path.slice(0, path.length - name.length);
  const files = items.flatMap((item): (File | EmptyFolder)[] => {
    const pellinRelativePath = item.path.slice(above.length);
    if (item.isDir) return [emptyFolder(item.name, pellinRelativePath, item.path)];
    const file = fileOf(item);
    return file ? [Object.assign(file, { pellinRelativePath })] : [];
  });
  const isWhole = files.length === items.length;
  const folder: FolderItem = { isDirectory: true, name, size, files };
  if (!isWhole) folder.sizeErr = unreadable();
  kept.set(folder, places);
  return folder;
}
