import { Emitter } from './emitter';
import type { Menu } from './menu';
import { type NativeImage, toImage } from './native-image';

type Members = Pick<
  Electron.Tray,
  'setToolTip' | 'setTitle' | 'getTitle' | 'getBounds' | 'destroy' | 'isDestroyed'
>;

/** The icon in the notification area. Chromium has none: it is state to read and events to fire. */
export class Tray extends Emitter implements Members {
  static readonly all = new Set<Tray>();

  image: NativeImage;
  toolTip = '';
  contextMenu: Menu | null = null;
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

  setContextMenu(menu: Menu | null): void {
    this.contextMenu = menu;
  }

  popUpContextMenu(menu?: Menu): void {
    (menu ?? this.contextMenu)?.popup();
  }

  destroy(): void {
    Tray.all.delete(this);
    this.removeAllListeners();
  }

  isDestroyed(): boolean {
    return !Tray.all.has(this);
  }
}
