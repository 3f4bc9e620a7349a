/** What the user offers for sending, from the moment that it is picked, dropped or pasted. */

declare global {
  interface File {
    /** The file's path in the folder that it came with, beginning with the folder's name. */
    pellinRelativePath?: string;
  }
}

/** A dropped or pasted file or folder that hasn't been read yet. */
export type EntryItem = FileSystemEntry & { isFileEntry: true };

/** A path from the host's own dialog or from the system's file manager. */
export interface PathItem {
  isPathEntry: true;
  name: string;
  size: 0;
  path: string;
}

/** Keeps an empty folder in the packed one. */
export interface EmptyFolder {
  isDir: true;
  /** The path in the folder, or the one on the disk. */
  path: string;
  pellinRelativePath: string;
  name: string;
  sizeErr: string;
  size: 0;
}

/** A folder to be packed. */
export interface FolderItem {
  isDirectory: true;
  name: string;
  size: number;
  files: readonly (File | EmptyFolder)[];
  /** Why the folder can't be sent. */
  sizeErr?: string;
  /** Whether the sizes of its files haven't been added up yet. */
  needSumDirSize?: boolean;
  zipIng?: boolean;
  /** 0 to 100. */
  zipPercent?: number;
  /** Why packing has failed. */
  zipErr?: string | null;
}

/** A file or folder that can't be sent. It stays in the list until the user removes it. */
export interface RefusedItem {
  name: string;
  size?: number;
  path?: string;
  sizeErr: string;
}

export type IntakeItem = File | EntryItem | PathItem | FolderItem | RefusedItem;

export const isFile = (item: unknown): item is File => item instanceof File;
export const isEntry = (item: IntakeItem): item is EntryItem => 'isFileEntry' in item;
export const isPath = (item: IntakeItem): item is PathItem => 'isPathEntry' in item;
export const isFolder = (item: IntakeItem): item is FolderItem =>
  'isDirectory' in item && !isEntry(item);

/** Begins with the name of the folder that was chosen. */
export const pathInFolder = (item: File | EmptyFolder): string =>
  ('webkitRelativePath' in item && item.webkitRelativePath) || item.pellinRelativePath || '';
