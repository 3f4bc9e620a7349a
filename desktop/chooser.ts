import { statSync } from 'node:fs';
import { basename, dirname, isAbsolute, join } from 'node:path';
import type { Question } from './dialog';
import { folderOf } from './folders';
import { words } from './language';

/** What a chooser of files has to know, whoever shows it. */
export interface Wish {
  kind: 'file' | 'folder' | 'save';
  title: string;
  /** What the button says that ends it. */
  action: string;
  isSeveral: boolean;
  showsHidden: boolean;
  filters: Electron.FileFilter[];
  /** The folder that shows first, and the name that is suggested or chosen there. */
  folder: string;
  name: string;
}

export const isFolder = (path: string): boolean =>
  statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;

/**
 * The folder, or else the nearest one above it that exists: a new user has no folder for downloads
 * yet.
 */
function nearest(folder: string): string {
  const above = dirname(folder);
  return isFolder(folder) || above === folder ? folder : nearest(above);
}

export function readWish({ kind, options }: Exclude<Question, { kind: 'message' }>): Wish {
  const { title, buttonLabel, defaultPath = '', filters = [] } = options;
  const properties: string[] = options.properties ?? [];
  const isOfFolders = properties.includes('openDirectory') && !properties.includes('openFile');
  const start = isAbsolute(defaultPath) ? defaultPath : join(folderOf('downloads'), defaultPath);
  const isInside = kind === 'open' && isFolder(start);
  const { button, host } = words();
  const { saveAs, folders, files, choose } = host.chooser;
  const usual = { save: saveAs, folder: folders, file: files };
  const wanted = kind === 'save' ? 'save' : isOfFolders ? 'folder' : 'file';
  return {
    kind: wanted,
    title: title || usual[wanted],
    action: buttonLabel || (kind === 'save' ? button.save : choose),
    isSeveral: properties.includes('multiSelections'),
    showsHidden: properties.includes('showHiddenFiles'),
    filters,
    folder: nearest(isInside ? start : dirname(start)),
    name: isInside ? '' : basename(start),
  };
}
