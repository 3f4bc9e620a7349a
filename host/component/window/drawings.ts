import type { MainLogic } from '../../main-logic';
import { parseUrl } from '../util/address';
import { onAnswers } from '../util/answers';

/** Here lie pictures that come with the server, and the emoji. */
const CONTENT = /^\/(?:fed|Emoticon)\//;

/**
 * Keeps drawings out of the main page, but for those of the server itself: a colleague can make one of 2 KB
 * that takes minutes to show, and nobody could do anything meanwhile. The engine goes by the type, whatever the name
 * says.
 */
export function refuseDrawings(main: MainLogic): void {
  onAnswers({
    pictures({ url, resourceType, webContentsId, responseHeaders = {} }) {
      const isInMain = webContentsId === main.mainWindow?.webContents.id;
      if (resourceType !== 'image' || !isInMain) return undefined;
      if (CONTENT.test(parseUrl(url)?.pathname ?? '')) return undefined;
      const [, types = []] =
        Object.entries(responseHeaders).find(([name]) => /^content-type$/i.test(name)) ?? [];
      return types.some((type) => /svg/i.test(type)) ? { cancel: true } : undefined;
    },
  });
}
