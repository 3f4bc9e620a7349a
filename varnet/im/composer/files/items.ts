/** What the user offers for sending, from the moment that it is picked, dropped or pasted. */

declare global {
  interface File {
    /** Where it lies inside the folder that it came with, the folder's own name first. */
    pellinRelativePath?: string;
  }
}

/** What was dropped or pasted, file or folder, before anybody has read it. */
export type EntryItem = FileSystemEntry & { isFileEntry: true };

/** A path that the host's own dialog or the system's file manager has given. */
export interface PathItem {
  isPathEntry: true;
  name: string;
  size: 0;
  path: string;
}

/** Keeps an empty folder in the packed one. */
export interface EmptyFolder {
  isDir: true;
  /** The relative path too, or the one on the disk. */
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
  /** Why it can't be sent. */
  sizeErr?: string;
  /** Nobody has added up its files yet. */
  needSumDirSize?: boolean;
  zipIng?: boolean;
  /** 0 to 100. */
  zipPercent?: number;
  /** Why packing has failed. */
  zipErr?: string | null;
}

/** What can't be sent. It stays in the list until the user takes it out. */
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
