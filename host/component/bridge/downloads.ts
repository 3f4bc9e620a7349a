/*
 * Starts and cancels downloads and keeps each user's download folder and the records of finished
 * files. Transfers go through the main window's page and the table main.downingItems, while
 * folders and records live in the local settings. Ids and values from pages are converted before
 * they reach either.
 */
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import type { DownloadRecords } from '../setting';
import { startDownload } from '../util/download';
import { fields, idText, text } from '../util/read';
import { operations, type Sent } from './operations';

export function downloadOperations(main: MainLogic) {
  const { localSetting } = main;

  return operations({
    async downloadURL(data: Sent<string>): Promise<boolean> {
      // The main window's page carries the download whichever page asked; without it nothing
      // starts and the answer is false.
      const page = main.mainWindow?.webContents;
      if (!page || page.isDestroyed()) return false;
      await startDownload(page, text(data));
      return true;
    },
    cancelDownload(data: Sent<string>): boolean {
      const item = main.downingItems.get(idText(data));
      item?.cancel();
      return item !== undefined;
    },

    getDownloadPath(data: Sent<string>): string {
      const folder = localSetting.getDownloadPath(idText(data));
      // Handing out the folder also grants the right to save there, so a page should ask for it
      // before it saves.
      main.allowSavingTo(folder);
      return folder;
    },
    async chooseDownloadPath(data): Promise<string | false> {
      const uid = idText(data);
      const folder = await main.bridge.choosePath({
        title: words().host.chooser.downloads,
        defaultPath: localSetting.getDownloadPath(uid),
      });
      // Gives the folder only if one was chosen and the settings accepted it; otherwise the answer
      // is false.
      return folder && localSetting.setDownloadPath(folder, uid) && folder;
    },

    getDownloadInfos: (): DownloadRecords => localSetting.getDownloadInfos(),
    addDownloadInfo(data: Sent<DownloadRecords>): string[] {
      const records = Object.entries(fields(data));
      for (const [fid, record] of records) {
        const { path, size, ts } = fields(record);
        localSetting.addDownloadInfo(fid, { path: text(path), size: Number(size), ts: Number(ts) });
      }
      return records.map(([fid]) => fid);
    },
    delDownloadInfo(data: Sent<string | string[]>): void {
      // Takes one id or a list: 'a' becomes ['a'], and ['a', 'b'] stays as it is.
      localSetting.deleteDownloadInfo([data].flat().map(idText));
    },
  });
}
