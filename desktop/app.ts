import { CommandLine } from './command-line';
import { Emitter } from './emitter';
import { type Folder, folderOf, product, setFolder } from './folders';
import { type NativeImage, toImage } from './native-image';
import { system } from './system';

/** The dock of macOS: state that the host sets. */
class Dock {
  icon?: NativeImage;
  #badge = '';
  #bounces = 0;

  setIcon(image: NativeImage | string): void {
    this.icon = toImage(image);
  }

  setBadge(text: string): void {
    this.#badge = text;
  }

  getBadge(): string {
    return this.#badge;
  }

  bounce(_kind: 'critical' | 'informational' = 'informational'): number {
    return ++this.#bounces;
  }
}

class App extends Emitter {
  readonly commandLine = new CommandLine();
  readonly isPackaged = false;
  readonly #dock = new Dock();

  get dock(): Dock | undefined {
    return system.isMac ? this.#dock : undefined;
  }

  get name(): string {
    return product.name;
  }

  set name(name: string) {
    product.name = name;
  }

  getName(): string {
    return product.name;
  }

  getPath(name: Folder): string {
    return folderOf(name);
  }

  setPath(name: Folder, path: string): void {
    setFolder(name, path);
  }

  async whenReady(): Promise<void> {}
  quit(): void {}
  exit(code = 0): void {
    process.exit(code);
  }
  relaunch(): void {}
  requestSingleInstanceLock(): boolean {
    return true;
  }
}

export const app = new App();
