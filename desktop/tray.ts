import { Emitter } from './emitter';
import type { Like } from './like';
import type { Menu } from './menu';
import { type NativeImage, toImage } from './native-image';

/** The icon in the notification area. Chromium has none: it is state to read and events to fire. */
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
