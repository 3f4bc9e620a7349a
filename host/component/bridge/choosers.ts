/*
 * Shows the system's dialogs for picking files and folders and hands back the chosen paths. Every
 * pick here ends in choosePaths, reached through main.bridge, so a cancelled dialog comes back as
 * an empty list, or as false from choosePath. Picks through chooseFileOrDirs also share one
 * remembered start folder, which lives in memory only as long as this set of operations.
 */
import { dirname } from 'node:path';
import { app, dialog, type OpenDialogOptions } from 'electron';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import { fields, text, texts } from '../util/read';
import { operations, type Sent } from './operations';

type Property = NonNullable<OpenDialogOptions['properties']>[number];

const several: Property[] = [
  'multiSelections',
  'showHiddenFiles',
  'noResolveAliases',
  'treatPackageAsDirectory',
];

/** The system's choosers of files and folders, attached to the main window. */
export function chooserOperations(main: MainLogic) {
  let _fdDefPath = '';

  return operations({
    async choosePaths(data): Promise<string[]> {
      const { title, defaultPath, properties } = fields(data);
      // Without a start path the key is left out altogether, since spreading an empty string adds
      // nothing.
      const options: OpenDialogOptions = {
        title: text(title) || words().host.chooser.folder,
        buttonLabel: words().host.chooser.choose,
        properties: texts(properties) as Property[],
        ...(text(defaultPath) && { defaultPath: text(defaultPath) }),
      };
      try {
        const { canceled, filePaths } = await (main.mainWindow
          ? dialog.showOpenDialog(main.mainWindow, options)
          : dialog.showOpenDialog(options));
        return canceled ? [] : filePaths;
      } catch (error) {
        console.warn('The chooser could not be shown:', error);
        // To the caller a failed dialog looks like a cancelled one; only the log tells them apart.
        return [];
      }
    },

    async choosePath(
      data: Sent<{ title?: string; defaultPath?: string }>,
    ): Promise<string | false> {
      const { title, defaultPath } = fields(data);
      const [folder] = await main.bridge.choosePaths({
        title,
        defaultPath,
        properties: ['openDirectory', 'createDirectory'],
      });
      // An empty list leaves the folder undefined, so a cancel returns before any right to save is
      // granted.
      if (!folder) return false;
      main.allowSavingTo(folder);
      return folder;
    },

    async chooseFileOrDirs(data): Promise<string[]> {
      const { title, properties } = fields(data);
      const chosen = await main.bridge.choosePaths({
        title,
        defaultPath: _fdDefPath || app.getPath('desktop'),
        properties: [...texts(properties), ...several],
      });
      const last = chosen.at(-1);
      // Choosing /a/b/c.txt makes /a/b the next start folder, while a cancel keeps the old one.
      if (last) _fdDefPath = dirname(last);
      return chosen;
    },
    chooseFiles: (): Promise<string[]> =>
      main.bridge.chooseFileOrDirs({ title: words().host.chooser.files, properties: ['openFile'] }),
    chooseDirs: (): Promise<string[]> =>
      main.bridge.chooseFileOrDirs({
        title: words().host.chooser.folders,
        properties: ['openDirectory'],
      }),
  });
}
