import { Emitter } from './emitter';
import type { Like } from './like';
import { type NativeImage, toImage } from './native-image';

export type WindowOptions<Window> = Omit<
  Electron.BrowserWindowConstructorOptions,
  'parent' | 'icon'
> & { parent?: Window };

/** What the user may do with the window. Each has a method to set it and one to read it. */
interface Abilities {
  resizable: boolean;
  maximizable: boolean;
  fullscreenable: boolean;
  closable: boolean;
}

/** What a window is like and what may be done to it, apart from where it is and what it shows. */
export abstract class WindowTraits<Window>
  extends Emitter
  implements
    Like<
      WindowTraits<Window>,
      Electron.BrowserWindow,
      'setOverlayIcon' | 'setIcon' | 'getParentWindow' | 'setParentWindow'
    >
{
  readonly options: WindowOptions<Window>;
  /** What the system would show of the window and the browser doesn't. */
  readonly shown = {
    overlay: null as NativeImage | null,
    overlayText: '',
    icon: null as NativeImage | null,
    hasButtons: true,
    isFlashing: false,
    ignoresMouse: false,
    skipsTaskbar: false,
    topLevel: 'normal',
  };

  readonly #can: Abilities;
  #parent: Window | null;
  #title: string;
  #opacity: number;
  #isAlwaysOnTop: boolean;
  #isMenuBarVisible = true;

  constructor(options: WindowOptions<Window>) {
    super();
    this.options = options;
    this.#can = {
      resizable: options.resizable ?? true,
      maximizable: options.maximizable ?? true,
      fullscreenable: options.fullscreenable ?? true,
      closable: options.closable ?? true,
    };
    this.#parent = options.parent ?? null;
    this.#title = options.title ?? '';
    this.#opacity = options.opacity ?? 1;
    this.#isAlwaysOnTop = options.alwaysOnTop ?? false;
    this.shown.skipsTaskbar = options.skipTaskbar ?? false;
  }

  /** Makes the browser's window do the same. */
  protected abstract follow(): void;

  setResizable(flag: boolean): void {
    this.#can.resizable = flag;
  }

  isResizable(): boolean {
    return this.#can.resizable;
  }

  setMaximizable(flag: boolean): void {
    this.#can.maximizable = flag;
  }

  isMaximizable(): boolean {
    return this.#can.maximizable;
  }

  setFullScreenable(flag: boolean): void {
    this.#can.fullscreenable = flag;
  }

  isFullScreenable(): boolean {
    return this.#can.fullscreenable;
  }

  setClosable(flag: boolean): void {
    this.#can.closable = flag;
  }

  isClosable(): boolean {
    return this.#can.closable;
  }

  setAlwaysOnTop(flag: boolean, level = 'floating'): void {
    this.#isAlwaysOnTop = flag;
    this.shown.topLevel = flag ? level : 'normal';
  }

  isAlwaysOnTop(): boolean {
    return this.#isAlwaysOnTop;
  }

  setOpacity(opacity: number): void {
    this.#opacity = Math.min(1, Math.max(0, opacity));
    this.follow();
  }

  getOpacity(): number {
    return this.#opacity;
  }

  setIgnoreMouseEvents(ignore: boolean): void {
    this.shown.ignoresMouse = ignore;
  }

  setOverlayIcon(overlay: NativeImage | null, description: string): void {
    this.shown.overlay = overlay;
    this.shown.overlayText = description;
  }

  flashFrame(flag: boolean): void {
    this.shown.isFlashing = flag;
  }

  setIcon(icon: NativeImage | string): void {
    this.shown.icon = toImage(icon);
  }

  setWindowButtonVisibility(visible: boolean): void {
    this.shown.hasButtons = visible;
  }

  getParentWindow(): Window | null {
    return this.#parent;
  }

  setParentWindow(parent: Window | null): void {
    this.#parent = parent;
  }

  setTitle(title: string): void {
    this.#title = title;
  }

  getTitle(): string {
    return this.#title;
  }

  setMenuBarVisibility(visible: boolean): void {
    this.#isMenuBarVisible = visible;
  }

  isMenuBarVisible(): boolean {
    return this.#isMenuBarVisible;
  }
}
