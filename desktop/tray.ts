import { Emitter } from './emitter';
import type { Like } from './like';
import type { Menu } from './menu';
import { type NativeImage, toImage } from './native-image';
import { BrowserWindow } from './window';

/**
 * The icon in the notification area. Chromium has none: it is state to read and events to fire. Its text, which is the
 * number of unread messages, stands before the main window's title instead.
 */
export class Tray
  extends Emitter
  implements Like<Tray, Electron.Tray, 'setImage' | 'popUpContextMenu'>
{
  static readonly all = new Set<Tray>();

  image: NativeImage;
  toolTip = '';
  bounds: Electron.Rectangle = { x: 1200, y: 776, width: 24, height: 24 };
  #title = '';

  constructor(image: NativeImage | string) {
    super();
    this.image = toImage(image);
    Tray.all.add(this);
  }

  setImage(image: NativeImage | string): void {
    this.image = toImage(image);
  }

  setToolTip(text: string): void {
    this.toolTip = text;
  }

  setTitle(title: string): void {
    this.#title = title;
    const [main] = BrowserWindow.getAllWindows().filter(({ shown }) => !shown.skipsTaskbar);
    main?.webContents.showCount(title);
  }

  getTitle(): string {
    return this.#title;
  }

  getBounds(): Electron.Rectangle {
    return { ...this.bounds };
  }

  popUpContextMenu(menu: Menu): void {
    menu.popup();
  }

  destroy(): void {
    Tray.all.delete(this);
    this.removeAllListeners();
  }

  isDestroyed(): boolean {
    return !Tray.all.has(this);
  }
}
