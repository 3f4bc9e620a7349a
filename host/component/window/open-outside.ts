import { shell } from 'electron';
import type { MainLogic } from '../../main-logic';
import { parseUrl } from '../util/address';
import { reason } from '../util/run-program';
import { tellPage } from './tell-page';

/**
 * A page must not make the system open local files, run scripts, log in to a share or start its own
 * tools. Schemes of other programs stay open: web apps of the organisation start them.
 */
const refused = new Set([
  'file:',
  'smb:',
  'cifs:',
  'afp:',
  'nfs:',
  'dav:',
  'davs:',
  'ftp:',
  'sftp:',
  'search:',
  'search-ms:',
  'ms-msdt:',
  'ms-officecmd:',
  'ms-appinstaller:',
  'shell:',
  'hcp:',
  'applescript:',
  'x-man-page:',
  'help:',
  'ghelp:',
  'admin:',
  'javascript:',
  'vbscript:',
  'data:',
  'blob:',
  'filesystem:',
  'about:',
  'chrome:',
  'chrome-extension:',
  'devtools:',
  'view-source:',
]);

/** Links of web apps carry the user's login in their query. */
const withoutQuery = (link: string) => link.split(/[?#]/, 1)[0] ?? '';

/**
 * Hands a link to the system, which opens web addresses in the default browser. The user hears it in the
 * main window when the system can't.
 */
export async function openOutside(main: MainLogic, link: string): Promise<void> {
  const url = parseUrl(link);
  if (!url || refused.has(url.protocol)) {
    console.warn('This link is not opened:', withoutQuery(link));
    return;
  }
  await shell.openExternal(url.href).catch((error: unknown) => {
    console.warn('The system could not open', withoutQuery(link), reason(error));
    tellPage(main.mainWindow?.webContents, 'notOpened', withoutQuery(link));
  });
}
