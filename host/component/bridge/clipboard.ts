/*
 * Carries pictures and file paths between the system's clipboard and the client. A copied picture
 * is saved as a PNG in a folder that the user picks through the bridge's choosePath. Copied files
 * are looked up in the raw macOS format first, then in the Windows one, which yields one path at
 * most.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { clipboard } from 'electron';
import { fill } from '../../../words/fill';
import { displayName } from '../../config';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import { copyImg } from '../util/copy-img';
import { dateFormat } from '../util/date-format';
import { text } from '../util/read';
import { operations, type Sent } from './operations';

export function clipboardOperations(main: MainLogic) {
  return operations({
    copyImgToClipboard: (data: Sent<string>): Promise<boolean> => copyImg(text(data)),

    async saveClipboardImage(): Promise<boolean> {
      // Read before the chooser opens, so that whatever is copied meanwhile does not change the
      // saved picture.
      const image = clipboard.readImage();
      if (image.isEmpty()) return false;
      const folder = await main.bridge.choosePath();
      if (!folder) return false;
      const { screenshot } = words().host.chooser;
      const name = `${fill(screenshot, [displayName, dateFormat('yyyyMMddhhmmss')])}.png`;
      return writeFile(join(folder, name), image.toPNG()).then(
        () => true,
        () => false,
      );
    },

    getClipboardPaths(): string[] {
      const macNames = clipboard.readBuffer('NSFilenamesPboardType').toString();
      if (macNames) return readPropertyList(macNames);
      // The buffer holds UTF-16 text, and its NUL characters must go or they would end up in the
      // path.
      const windowsName = clipboard
        .readBuffer('FileNameW')
        .toString('utf16le')
        .replaceAll('\0', '');
      return windowsName ? [windowsName] : [];
    },
  });
}

const entities: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>' };

/**
 * Each entity is decoded in a single pass, so the text "a&amp;lt;b" gives "a&lt;b" and is not
 * decoded a second time to "a<b".
 */
function readPropertyList(xml: string): string[] {
  return [...xml.matchAll(/<string>([^<]*)<\/string>/g)].map(([, name = '']) =>
    name.replace(/&(amp|lt|gt);/g, (entity) => entities[entity] ?? entity),
  );
}
