import type { FileDescription } from '../../../../host/channel';
import zxFuns from '../../../shared/zx-funs';
import { emptyFolder, unreadable } from './folders';
import type { EmptyFolder, FolderItem, PathItem, RefusedItem } from './items';
import { getFile } from './names';

/** Files and folders that are chosen in the host's own dialogs, or copied in the system's file manager. */

export const pathItem = (path: string): PathItem => ({
  ...{ isPathEntry: true, path, size: 0 },
  name: path.split(/[\\/]/).pop() ?? '',
});

const chosen = (paths: unknown): PathItem[] =>
  Array.isArray(paths) ? paths.map((path) => pathItem(String(path))) : [];

export const chooseFileEntrys = async (): Promise<PathItem[]> => chosen(await zxFuns.chooseFiles());
export const chooseDirEntrys = async (): Promise<PathItem[]> => chosen(await zxFuns.chooseDirs());

const refused = ({ name, path, size, sizeErr = '' }: FileDescription): RefusedItem => ({
  ...{ name, path, size, sizeErr },
});

function fileOf({ name, data }: FileDescription): File | undefined {
  try {
    // The host hands over bytes of its own memory, never a shared one.
    return data && getFile(data as Uint8Array<ArrayBuffer>, name);
  } catch (error) {
    console.warn('getFileOrDirByPath', name, error);
    return undefined;
  }
}

/** Nothing when it isn't there, or nobody waits for it any more. */
export async function getFileOrDirByPath(
  path: string,
  isCancelled: () => boolean,
): Promise<File | FolderItem | RefusedItem | undefined> {
  const found = await window.zxBridge?.getStatByPath?.(path, isCancelled);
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
  return { isDirectory: true, name, size, files, sizeErr: isWhole ? undefined : unreadable() };
}
