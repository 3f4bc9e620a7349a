import { isHeadless } from './engine/flags';
import type { Like } from './like';

/**
 * Chromium holds no keys outside its windows: on a screen every shortcut is refused. Without one, shortcuts are held
 * here and pressed through `press`; `takenElsewhere` are those that other programs hold.
 */
class GlobalShortcut implements Like<GlobalShortcut, Electron.GlobalShortcut> {
  readonly #bound = new Map<string, () => void>();
  readonly takenElsewhere = new Set<string>();

  register(accelerator: string, callback: () => void): boolean {
    if (!isHeadless || this.takenElsewhere.has(accelerator) || this.#bound.has(accelerator))
      return false;
    this.#bound.set(accelerator, callback);
    return true;
  }

  unregister(accelerator: string): void {
    this.#bound.delete(accelerator);
  }

  unregisterAll(): void {
    this.#bound.clear();
  }

  isRegistered(accelerator: string): boolean {
    return this.#bound.has(accelerator);
  }

  /** Presses the keys as a user would; false when nothing is bound to them. */
  press(accelerator: string): boolean {
    const callback = this.#bound.get(accelerator);
    callback?.();
    return callback !== undefined;
  }

  list(): string[] {
    return [...this.#bound.keys()];
  }
}

export const globalShortcut = new GlobalShortcut();
