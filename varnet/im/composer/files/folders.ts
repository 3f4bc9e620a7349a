import { getText } from '../../../shared/lang';
import { listed, withColon } from '../../../shared/lang/punctuation';
import { getFileByEntry, readFolder } from './entries';
import { type EmptyFolder, type FolderItem, pathInFolder } from './items';
import { folderTooFull, isDirFileCountErr, isSizeErr } from './limits';

type Content = File | EmptyFolder;

/** Unreadable files that are named; there may be thousands. */
const NAMED = 3;

/** With or without the drive and the first separator. */
const withoutRoot = (path: string): string => path.replace(/^[\\/]+/, '');

export const emptyFolder = (name: string, path: string, onDisk = path): EmptyFolder => ({
  isDir: true,
  name,
  size: 0,
  path: onDisk,
  pellinRelativePath: path,
  sizeErr: getText('sendFile.emptyFolder', '空目录'),
});

/** Everything below a folder, in the order in which it was read. */
class Unfolding {
  readonly files: Content[] = [];
  readonly unread: string[] = [];
  size = 0;
  readonly #isCancelled: () => boolean;

  constructor(isCancelled: () => boolean) {
    this.#isCancelled = isCancelled;
  }

  /** One more look makes no difference: the folder can't be sent. */
  get #isOver(): boolean {
    return this.#isCancelled() || this.isTooLarge || this.isTooFull || this.unread.length > NAMED;
  }

  get isTooLarge(): boolean {
    return isSizeErr(this.size, false);
  }

  get isTooFull(): boolean {
    return isDirFileCountErr(this.files.length, false);
  }

  async take(entry: FileSystemEntry): Promise<void> {
    if (this.#isOver) return;
    const path = withoutRoot(entry.fullPath);
    if (!entry.isDirectory) return this.#takeFile(entry, path);
    const entries = await readFolder(entry, this.#isCancelled);
    if (!entries) this.unread.push(path);
    else if (entries.length === 0) this.#add(emptyFolder(entry.name, path));
    else await Promise.all(entries.map((inner) => this.take(inner)));
  }

  async #takeFile(entry: FileSystemEntry, path: string): Promise<void> {
    const file = await getFileByEntry(entry);
    if (file) this.#add(Object.assign(file, { pellinRelativePath: path }));
    else this.unread.push(path);
  }

  #add(item: Content): void {
    if (this.#isOver) return;
    this.files.push(item);
    this.size += item.size;
  }
}

export const unreadable = (): string =>
  getText('sendFile.unreadable', '文件夹中存在无法读取的内容');

/** Why a folder can't be sent. A packed one that lacks a file would be taken for whole. */
function refusalOf({ isTooLarge, isTooFull, unread }: Unfolding): string | undefined {
  if (isTooLarge) return getText('sendFile.tooLarge', '超出最大传输2G的限制，无法发送。');
  if (isTooFull) return folderTooFull();
  if (unread.length === 0) return undefined;
  const names = listed(unread.slice(0, NAMED));
  return `${withColon(unreadable())}${names}${unread.length > NAMED ? '…' : ''}`;
}

/** Reads a dropped folder with all that lies in it. */
export async function getDirByEntry(
  entry: FileSystemEntry,
  isCancelled: () => boolean,
): Promise<FolderItem> {
  const found = new Unfolding(isCancelled);
  await found.take(entry);
  const sizeErr = refusalOf(found);
  return {
    isDirectory: true,
    name: folderName(found.files, entry.name),
    size: found.size,
    files: sizeErr ? [] : found.files,
    sizeErr,
  };
}

function folderName([first]: readonly Content[], otherwise = ''): string {
  const [name] = first ? withoutRoot(pathInFolder(first)).split(/[\\/]/) : [];
  return name || otherwise || getText('sendFile.folder', '文件夹');
}

/** The files that the page's own dialog gives for a folder. Their sizes are added up later. */
export const getDirBaseInfo = (files: readonly File[], name?: string): FolderItem => ({
  isDirectory: true,
  name: folderName(files, name),
  files,
  size: 0,
  needSumDirSize: files.length > 0,
});
