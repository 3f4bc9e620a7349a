/*
 * Saves the asking page as a PDF at a path the user picks, and answers with that path, a
 * cancellation or the reason for the failure. The folder of the last choice is kept in memory,
 * shared by all pages that use the same operations object.
 */
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { app, dialog } from 'electron';
import { words } from '../../language';
import { fitName } from '../util/free-path';
import { text } from '../util/read';
import { reason } from '../util/run-program';
import { operations, type Sent } from './operations';
import { windowOf } from './window-of';

type PdfAnswer =
  { isOk: true; pdfPath: string } | { isOk: false; errMsg: string } | { isCancel: true };

export function printOperations() {
  let _pdfDefPath = '';

  return operations({
    async printToPDF(data: Sent<string>, page): Promise<PdfAnswer> {
      const win = windowOf(page);
      if (!page || !win) return { isOk: false, errMsg: '环境异常，无法导出PDF。' };
      const folder = _pdfDefPath || app.getPath('downloads');
      // A title such as "a/b" becomes "a_b", because join would take the slash for a subfolder.
      const name = text(data).replace(/[\\/]/g, '_') || 'temp';
      const { canceled, filePath } = await dialog.showSaveDialog(win, {
        title: words().export.pdf,
        defaultPath: join(folder, fitName(`${name}.pdf`)),
        filters: [{ name: 'PDF (*.pdf)', extensions: ['pdf'] }],
      });
      if (canceled || !filePath) return { isCancel: true };
      // Set before the write, so a failed export still moves the next default folder.
      _pdfDefPath = dirname(filePath);
      try {
        await writeFile(filePath, await page.printToPDF({ printBackground: true }));
        return { isOk: true, pdfPath: filePath };
      } catch (error) {
        return { isOk: false, errMsg: reason(error) };
      }
    },
  });
}
