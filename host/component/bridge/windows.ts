import type { MainLogic } from '../../main-logic';
import { fields, list } from '../util/read';
import { fitToZoom } from '../window/minimum';
import { operations, type Sent } from './operations';
import { isOurAddress } from './trust';
import { onWindow, windowOf } from './window-of';

/** What web apps may do with their own window. */
const windowMethods = new Set([
  'setClosable',
  'setSize',
  'getSize',
  'setPosition',
  'getPosition',
  'center',
  'minimize',
  'isMinimized',
  'maximize',
  'unmaximize',
  'isMaximized',
  'restore',
  'setFullScreen',
  'isFullScreen',
  'setTitle',
  'getTitle',
  'setAlwaysOnTop',
  'isAlwaysOnTop',
  'show',
  'hide',
  'isVisible',
  'focus',
  'isFocused',
  'flashFrame',
  'close',
]);

/** Operations on the window of the page that asks. */
export function windowOperations(main: MainLogic) {
  return operations({
    runWinMethod(data, page): unknown {
      const { key, args } = fields(data);
      if (typeof key !== 'string' || !windowMethods.has(key)) return undefined;
      return onWindow(page, (win) => {
        const method: unknown = Reflect.get(win, key);
        return typeof method === 'function' ? method.apply(win, list(args)) : undefined;
      });
    },

    setSize(data, page): void {
      const { width, height, animate } = fields(data);
      onWindow(page, (win) => win.setSize(Number(width), Number(height), animate === true));
    },

    isFullScreen: (_, page): boolean | undefined => onWindow(page, (win) => win.isFullScreen()),
    setFullScreen(data: Sent<boolean>, page): void {
      onWindow(page, (win) => win.setFullScreen(data === true));
    },

    isMaximized: (_, page): boolean | undefined => onWindow(page, (win) => win.isMaximized()),
    maximize(_, page): void {
      onWindow(page, (win) => win.maximize());
    },
    unmaximize(_, page): void {
      onWindow(page, (win) => win.unmaximize());
    },
    maximizeToggle(_, page): void {
      onWindow(page, (win) => (win.isMaximized() ? win.unmaximize() : win.maximize()));
    },
    minimize(_, page): void {
      onWindow(page, (win) => win.minimize());
    },

    close(_, page): void {
      onWindow(page, (win) => win.close());
    },
    isActive: (_, page): boolean | undefined => onWindow(page, (win) => win.isFocused()),
    isVisible: (_, page): boolean | undefined => onWindow(page, (win) => win.isVisible()),
    /** A stranger's page may ask for attention, but not take the keys from where the user is typing. */
    comeToFront(_, page): void {
      const isOurs = !page || isOurAddress(main, page.getURL());
      onWindow(page, (win) => {
        if (isOurs) win.plCustomizedShow();
        else if (!win.isFocused()) win.flashFrame(true);
      });
    },
    async hideWindow(_, page): Promise<void> {
      await onWindow(page, (win) => win.plCustomizedHide());
    },

    /** A global hotkey has no page: it means the main window. */
    async switchVisible(_, page): Promise<void> {
      const win = page ? windowOf(page) : main.mainWindow;
      if (win?.isFocused()) await win.plCustomizedHide();
      else win?.plCustomizedShow();
    },

    /**
     * The picture viewer calls this when it closes, so that the main window gets the focus, and
     * with it the mouse wheel.
     */
    showMainWinByDemand(): void {
      const win = main.mainWindow;
      if (win?.isVisible() && !win.isMinimized()) win.plCustomizedShow();
    },

    setZoomFactor(data: Sent<number>, page): void {
      if (!page || page.isDestroyed()) return;
      page.setZoomFactor(Number(data) || 1);
      fitToZoom(main, page);
    },
    getZoomFactor: (_, page): number => (!page || page.isDestroyed() ? 1 : page.getZoomFactor()),
    forceReload(_, page): void {
      page?.reloadIgnoringCache();
    },
    execPaste(_, page): void {
      page?.paste();
    },
    async getCacheSize(_, page): Promise<number> {
      return (await page?.session.getCacheSize()) ?? 0;
    },
    async clearCache(_, page): Promise<void> {
      await page?.session.clearCache();
    },
    /** For a page that can't open its database any more: the engine keeps damaged files for ever. */
    async dropPageDatabase(_, page): Promise<void> {
      await page?.session.clearStorageData({ origin: 'file://', storages: ['indexdb'] });
    },
  });
}
