/*
 * Turns whatever was offered, be it a dropped entry, a path, a folder or a plain file, into
 * something that can be sent or into an item whose sizeErr says why not. The item goes through
 * read, which picks a helper by its kind, and the result is then held against the size limit.
 * isCancelled is handed down to the steps that may take long, so that work stops for an item
 * nobody has any more.
 */
import { wait } from '../../../shared/answers/wait';
import { getText } from '../../../shared/lang';
import { getFileByEntry } from './entries';
import { getDirByEntry } from './folders';
import { getFileOrDirByPath } from './host-paths';
import {
  type EntryItem,
  type FolderItem,
  type IntakeItem,
  isEntry,
  isFile,
  isFolder,
  isPath,
  type PathItem,
} from './items';
import { isSizeErr } from './limits';

/** Folders are shown to the browser as small files without a type: only reading tells them apart. */
const SUSPICIOUS_BYTES = 2048;
/** Asking for the size of a file may wait for the disk. */
const SIZES_AT_ONCE = 500;

type IsCancelled = () => boolean;

const unreadableFile = (): string => getText('sendFile.unreadableFile', '读取文件失败');
const strange = (): string => getText('sendFile.strange', '文件异常，无法发送');

const refuse = ({ name }: { name: string }, sizeErr: string, size?: number): IntakeItem => ({
  name,
  sizeErr,
  size,
});

async function readEntry(entry: EntryItem, isCancelled: IsCancelled): Promise<IntakeItem> {
  if (entry.isFile) return (await getFileByEntry(entry)) ?? refuse(entry, unreadableFile());
  if (!entry.isDirectory) return refuse(entry, strange());
  return getDirByEntry(entry, isCancelled);
}

const readPath = async (item: PathItem, isCancelled: IsCancelled): Promise<IntakeItem> =>
  (await getFileOrDirByPath(item.path, isCancelled)) ?? {
    name: item.name,
    path: item.path,
    sizeErr: unreadableFile(),
  };

async function sumSizes(folder: FolderItem, isCancelled: IsCancelled): Promise<IntakeItem> {
  let size = 0;
  // With 1200 files this pauses after those at index 0, 500 and 1000, and asks there whether to go
  // on. After a cancel the sum is only partial, though needSumDirSize is false.
  for (const [index, file] of folder.files.entries()) {
    size += file.size;
    if (index % SIZES_AT_ONCE > 0) continue;
    await wait();
    if (isCancelled()) break;
  }
  return { ...folder, size, needSumDirSize: false };
}

/**
 * Gives the same empty string for an empty file and for one that fails to read, which is why
 * proveReadable takes any text as proof.
 */
export async function readFileAsText(file: File): Promise<string> {
  try {
    return await file.text();
  } catch (error) {
    console.warn('readFileAsText.err', error);
    return '';
  }
}

async function proveReadable(file: File): Promise<IntakeItem> {
  const { size, type } = file;
  // A typed file, or an untyped one of 3000 bytes, passes unread; an untyped one of 500 bytes is
  // read first. Size 0 is read whatever the type.
  if (size > 0 && (type || size >= SUSPICIOUS_BYTES)) return file;
  if (await readFileAsText(file)) return file;
  return refuse(file, size > 0 ? strange() : getText('sendFile.empty', '不能发送空文件'), size);
}

const read = (item: IntakeItem, isCancelled: IsCancelled): Promise<IntakeItem> | IntakeItem => {
  if (isEntry(item)) return readEntry(item, isCancelled);
  if (isPath(item)) return readPath(item, isCancelled);
  if (isFolder(item)) return item.needSumDirSize ? sumSizes(item, isCancelled) : item;
  return isFile(item) ? proveReadable(item) : item;
};

/** Makes a file or a folder with its files of what was offered, or says why that can't be sent. */
export async function readItem(item: IntakeItem, isCancelled: IsCancelled): Promise<IntakeItem> {
  const found = await read(item, isCancelled);
  // A folder that is too large keeps its files beside the error, whereas a file is replaced by a
  // plain record, so that isFile no longer holds for it.
  if (isEntry(found) || !found.size || !isSizeErr(found.size, false)) return found;
  const sizeErr = getText('sendFile.max2', '超出最大传输2G的限制，无法发送');
  return isFolder(found) ? { ...found, sizeErr } : refuse(found, sizeErr);
}
