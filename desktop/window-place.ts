import type { Like } from './like';
import { screen } from './screen';
import { type WindowOptions, WindowTraits } from './window-traits';

/**
 * Where a window is and how large. All of it changes at once, and the host hears of a new size before the
 * call that made it returns.
 */
export abstract class WindowPlace<Window>
  extends WindowTraits<Window>
  implements Like<WindowPlace<Window>, Electron.BrowserWindow, keyof WindowTraits<Window>>
{
  #bounds: Electron.Rectangle;
  #minimum: Electron.Size;
  #isMaximized = false;
  #isFullScreen = false;

  constructor(options: WindowOptions<Window>) {
    super(options);
    const { width = 800, height = 600, minWidth = 0, minHeight = 0 } = options;
    this.#minimum = { width: minWidth, height: minHeight };
    const size = { width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
    this.#bounds = { x: 0, y: 0, ...size };
    const { x, y } = this.#centred();
    this.#bounds = { x: options.x ?? x, y: options.y ?? y, ...size };
  }

  abstract showInactive(): void;

  maximize(): void {
    this.showInactive();
    if (this.#isMaximized) return;
    this.#isMaximized = true;
    this.emit('maximize');
    this.#resized();
  }

  unmaximize(): void {
    if (!this.#isMaximized) return;
    this.#isMaximized = false;
    this.emit('unmaximize');
    this.#resized();
  }

  isMaximized(): boolean {
    return this.#isMaximized;
  }

  setFullScreen(flag: boolean): void {
    if (this.#isFullScreen === flag) return;
    this.#isFullScreen = flag;
    this.#resized();
    // As in Electron, the event comes only after the call has returned.
    setImmediate(() => this.emit(flag ? 'enter-full-screen' : 'leave-full-screen'));
  }

  isFullScreen(): boolean {
    return this.#isFullScreen;
  }

  getBounds(): Electron.Rectangle {
    const { bounds, workArea } = screen.getDisplayMatching(this.#bounds);
    if (this.#isFullScreen) return { ...bounds };
    return { ...(this.#isMaximized ? workArea : this.#bounds) };
  }

  setBounds(change: Partial<Electron.Rectangle>): void {
    const before = this.#bounds;
    const after = { ...before, ...change };
    after.width = Math.max(after.width, this.#minimum.width);
    after.height = Math.max(after.height, this.#minimum.height);
    this.#bounds = after;
    this.follow();
    if (after.x !== before.x || after.y !== before.y) this.emit('move');
    if (after.width !== before.width || after.height !== before.height) this.#resized();
  }

  getSize(): number[] {
    const { width, height } = this.getBounds();
    return [width, height];
  }

  setSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }

  getMinimumSize(): number[] {
    return [this.#minimum.width, this.#minimum.height];
  }

  setMinimumSize(width: number, height: number): void {
    this.#minimum = { width, height };
    this.setBounds({});
  }

  getPosition(): number[] {
    const { x, y } = this.getBounds();
    return [x, y];
  }

  setPosition(x: number, y: number): void {
    this.setBounds({ x, y });
  }

  center(): void {
    this.setBounds(this.#centred());
  }

  #resized(): void {
    this.follow();
    this.emit('resize');
  }

  #centred(): Electron.Point {
    const { x, y, width, height } = screen.getDisplayMatching(this.#bounds).workArea;
    return {
      x: Math.round(x + (width - this.#bounds.width) / 2),
      y: Math.round(y + (height - this.#bounds.height) / 2),
    };
  }
}
