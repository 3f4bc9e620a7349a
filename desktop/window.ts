import { Emitter } from './emitter';
import { Curtain } from './engine/curtain';
import { isHeadless } from './engine/flags';
import type { Tab } from './engine/tab';
import type { Like } from './like';
import type { NativeImage } from './native-image';
import { Placement } from './placement';
import { screen } from './screen';
import { WebContents } from './web-contents';
import { WindowPlace } from './window-place';
import type { WindowOptions } from './window-traits';

const all = new Map<number, BrowserWindow>();
let focused: BrowserWindow | null = null;
let nextId = 1;

/** Room for title bars and frames, which a window that fills the screen still has. */
const FRAME = 48;

function fillsScreen(bounds: Electron.Rectangle): boolean {
  const { workArea } = screen.getDisplayMatching(bounds);
  return bounds.width > workArea.width - FRAME && bounds.height > workArea.height - FRAME;
}

/**
 * Emits "closed", and "stays" if a close was called off. The application's quitting depends on
 * both.
 */
export const windows = new Emitter();

/**
 * A window of the host. Its state lives here and changes at once, with the events fired before a call
 * returns; the browser's window follows.
 */
export class BrowserWindow
  extends WindowPlace<BrowserWindow>
  implements
    Like<BrowserWindow, Electron.BrowserWindow, 'webContents' | keyof WindowPlace<BrowserWindow>>
{
  readonly id = nextId++;
  readonly webContents: WebContents;
  readonly curtain = new Curtain(
    () => this.getBounds(),
    () => this.follow(),
  );
  #isVisible = false;
  #isMinimized = false;
  #isDestroyed = false;
  #isClosedByUser = false;
  #placement?: Placement;
  /**
   * False until the window is first shown. Until then, the browser's window isn't hidden, so that
   * its page can paint.
   */
  #wasShown = false;
  #wasPainted = false;
  #looks = 0;
  #lastLook?: Promise<unknown>;

  static getAllWindows(): BrowserWindow[] {
    return [...all.values()];
  }

  static getFocusedWindow(): BrowserWindow | null {
    return focused;
  }

  static fromId(id: number): BrowserWindow | null {
    return all.get(id) ?? null;
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null;
  }

  constructor(options: WindowOptions<BrowserWindow> = {}) {
    super(options);
    this.webContents = new WebContents(this);
    all.set(this.id, this);
    if (options.show !== false) this.show();
  }

  show(): void {
    this.#setVisible(true);
    this.focus();
  }

  showInactive(): void {
    this.#setVisible(true);
  }

  hide(): void {
    this.blur();
    this.#setVisible(false);
  }

  focus(): void {
    if (this.#isDestroyed || !this.#isVisible || this.#isMinimized || focused === this) return;
    focused?.blur();
    focused = this;
    this.follow();
    this.emit('focus', {});
  }

  blur(): void {
    if (focused !== this) return;
    focused = null;
    this.follow();
    this.emit('blur', {});
  }

  isVisible(): boolean {
    return this.#isVisible && !this.#isDestroyed;
  }

  isFocused(): boolean {
    return focused === this;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  /** Asks the host, then the page; either may call it off. */
  close(isByUser = false): void {
    if (this.#isDestroyed) return;
    this.#isClosedByUser = isByUser;
    if (this.isClosable() && !this.ask('close')) this.webContents.close();
    else windows.emit('stays');
  }

  /** A window that stays though its user closes it, and calls for him then, comes forward: he needn't have it in front. */
  closeByUser(): void {
    this.flashFrame(false);
    this.close(true);
    if (this.shown.isFlashing) this.focus();
  }

  /** The page objects to being closed. */
  noteObjection(): void {
    if (this.#isClosedByUser) this.focus();
    windows.emit('stays');
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.blur();
    this.#isDestroyed = true;
    all.delete(this.id);
    this.webContents.destroy();
    this.emit('closed');
    windows.emit('closed');
  }

  minimize(): void {
    if (this.#isMinimized) return;
    this.#isMinimized = true;
    this.blur();
    this.follow();
    this.emit('minimize');
  }

  restore(): void {
    if (this.#isMinimized) {
      this.#isMinimized = false;
      this.follow();
      this.emit('restore');
      this.focus();
    } else {
      this.unmaximize();
    }
  }

  isMinimized(): boolean {
    return this.#isMinimized;
  }

  loadURL(url: string, options?: Electron.LoadURLOptions): Promise<void> {
    return this.webContents.loadURL(url, options);
  }

  loadFile(path: string, options?: Electron.LoadFileOptions): Promise<void> {
    return this.webContents.loadFile(path, options);
  }

  /** The window has got its page. */
  appear(tab: Tab): void {
    this.#placement = new Placement(tab, this.curtain);
    this.follow();
    windows.emit('appeared', this, tab);
  }

  /**
   * Resolves when the window needs its page. On a screen that is when it first shows, since the engine
   * has no hidden windows; the host hears that it is ready before.
   */
  async wanted(): Promise<void> {
    if (isHeadless || this.#wasShown) return;
    setImmediate(() => this.notePainted());
    await new Promise((resolve) => this.once('show', resolve));
  }

  /** Takes over what the user has done to the window on the screen. */
  async look(hasFocus: boolean): Promise<void> {
    if (this.curtain.isDrawn) return;
    const turn = ++this.#looks;
    await this.#lastLook;
    // Of all calls that have waited, the last one looks.
    if (turn !== this.#looks) return;
    const reading = this.#placement?.read();
    this.#lastLook = reading?.catch(() => {});
    const seen = await reading;
    // If the window was still moving, a later call has looked at it again.
    if (!seen || this.#isDestroyed || turn !== this.#looks) return;
    const { state, ...bounds } = seen;
    if (state === 'minimized') {
      if (this.#isVisible) this.minimize();
      return;
    }
    // The desktop restores a window maximised if it was so before, even if the host wants it small
    // by now.
    const wasAway = !this.#isVisible || this.#isMinimized;
    const isAsItWent = wasAway && this.#placement?.wentMaximized;
    this.#setVisible(true);
    if (this.#isMinimized) this.restore();
    const wasMaximized = this.isMaximized();
    if (state !== 'maximized') this.unmaximize();
    else if (!isAsItWent) this.maximize();
    this.setFullScreen(state === 'fullscreen');
    // A window that was only restored maximised goes back to the host's size instead of keeping
    // this one.
    if (state === 'normal' && !(wasMaximized && fillsScreen(bounds))) {
      this.setBounds(this.isResizable() ? bounds : { x: bounds.x, y: bounds.y });
    }
    // Who brings a window back from the taskbar goes on there, though the page hasn't heard of it yet.
    if (hasFocus || wasAway) this.focus();
    else this.blur();
  }

  /** Resolves when the browser's window has the place and size that the host last gave it. */
  async inPlace(): Promise<void> {
    await this.#placement?.followed;
  }

  /** The page is complete, or won't be: the window is shown. */
  noteDrawn(): void {
    this.curtain.lift();
    this.notePainted();
  }

  /**
   * Its page answers nothing, and this is told again and again. Who writes in another window isn't disturbed: that
   * one says when he leaves it.
   */
  noteStuck(): void {
    if (!focused || focused === this) this.emit('unresponsive');
  }

  notePainted(): void {
    if (this.#wasPainted) return;
    this.#wasPainted = true;
    this.emit('ready-to-show');
  }

  /**
   * The browser shows the page's title and icon on the window, so the host's are set in the page.
   */
  override setTitle(title: string): void {
    super.setTitle(title);
    this.webContents.showTitle(title);
  }

  override setIcon(icon: NativeImage | string): void {
    super.setIcon(icon);
    if (this.shown.icon) this.webContents.showIcon(this.shown.icon);
  }

  noteTitle(title: string): void {
    this.setTitle(this.ask('page-title-updated', title, true) ? this.getTitle() : title);
  }

  reload(): void {
    this.webContents.reload();
  }

  #setVisible(flag: boolean): void {
    if (this.#isDestroyed || this.#isVisible === flag) return;
    this.#isVisible = flag;
    this.#wasShown ||= flag;
    // There is no tray: the taskbar alone brings the first window back.
    if (all.values().next().value !== this) this.curtain.list(flag);
    this.follow();
    this.emit(flag ? 'show' : 'hide');
  }

  protected follow(): void {
    this.#placement?.follow({
      bounds: this.getBounds(),
      // The engine has no transparent windows, so they are minimised instead.
      isAway:
        this.#isMinimized || (this.#wasShown && (!this.#isVisible || this.getOpacity() === 0)),
      isMaximized: this.isMaximized(),
      isFullScreen: this.isFullScreen(),
      isFocused: focused === this,
    });
  }
}
