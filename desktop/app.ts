import { spawn } from 'node:child_process';
import { productName, version } from '../package.json';
import { CommandLine } from './command-line';
import { Emitter } from './emitter';
import { browser } from './engine/browser';
import { type Folder, folderOf, setFolder } from './folders';
import type { Like } from './like';
import { opensAtLogin, setOpenAtLogin } from './login-item';
import { onQuitRole } from './menu';
import { type NativeImage, toImage } from './native-image';
import { holdInstance, releaseInstance, type Visit } from './single-instance';
import { system } from './system';
import { BrowserWindow, windows } from './window';

/** The dock of macOS: state that the host sets. */
class Dock {
  icon?: NativeImage;
  bounces: string[] = [];
  #badge = '';

  setIcon(image: NativeImage | string): void {
    this.icon = toImage(image);
  }

  setBadge(text: string): void {
    this.#badge = text;
  }

  getBadge(): string {
    return this.#badge;
  }

  bounce(kind: 'critical' | 'informational' = 'informational'): number {
    return this.bounces.push(kind);
  }
}

/** The application: its life, its folders, and what the system knows of it. */
class App
  extends Emitter
  implements Like<App, Electron.App, 'commandLine' | 'dock' | 'getLoginItemSettings'>
{
  readonly commandLine = new CommandLine(process.argv);
  readonly schemes = new Set<string>();
  userModelId = '';
  emojiPanelsShown = 0;
  readonly #dock = new Dock();
  #ready?: Promise<void>;
  #isReady = false;
  #isQuitting = false;
  #isExiting = false;
  #isOver = false;
  #starts: string[][] = [];

  /**
   * Starts the client again, and waits until it ends, so that for whoever started this process the
   * client just goes on.
   */
  startAgain = (program: string, args: string[]): Promise<number> =>
    new Promise((resolve) => {
      const next = spawn(program, args, { stdio: 'inherit' });
      // The terminal sends Ctrl+C to the new process, too.
      process.removeAllListeners('SIGINT').on('SIGINT', () => {});
      for (const signal of ['SIGTERM', 'SIGHUP'] as const) {
        process.removeAllListeners(signal).on(signal, () => next.kill(signal));
      }
      next.once('exit', (code) => resolve(code ?? 0));
    });

  constructor() {
    super();
    windows.on('closed', () => this.#windowClosed());
    // A window that stays open stops a running quit.
    windows.on('stays', () => {
      this.#isQuitting = false;
    });
  }

  get dock(): Dock | undefined {
    return system.isMac ? this.#dock : undefined;
  }

  get userAgentFallback(): string {
    return browser.agent;
  }

  set userAgentFallback(agent: string) {
    browser.agent = agent;
  }

  getName = () => productName;
  getVersion = () => version;
  getPath = (name: Folder) => folderOf(name);
  /** Node reads it from the environment, as the system's other programs do. */
  getSystemLocale = () => Intl.DateTimeFormat().resolvedOptions().locale;

  setPath(name: Folder, path: string): void {
    setFolder(name, path);
  }

  /** Ready after the program's first steps have run, since they may still add start switches. */
  whenReady(): Promise<void> {
    this.#ready ??= new Promise((resolve) => {
      setImmediate(() => {
        browser.switches = this.commandLine.toArguments();
        this.#isReady = true;
        this.emit('will-finish-launching');
        this.emit('ready', {}, {});
        resolve();
      });
    });
    return this.#ready;
  }

  isReady(): boolean {
    return this.#isReady;
  }

  /** Asks every window to close; one that stays open stops it. */
  quit(): void {
    if (this.#isQuitting || this.#isOver || this.ask('before-quit')) return;
    this.#isQuitting = true;
    this.#closeNext();
  }

  /** Ends at once, without asking any window. */
  exit(code = 0): void {
    this.#isExiting = true;
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
    this.#end(code);
  }

  relaunch({ args, execPath = process.execPath }: Electron.RelaunchOptions = {}): void {
    this.#starts.push([execPath, ...(args ?? [...process.execArgv, ...process.argv.slice(1)])]);
  }

  requestSingleInstanceLock(additionalData?: Record<string, unknown>): boolean {
    const visit = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
    return holdInstance(visit, (other: Visit) =>
      this.emit('second-instance', {}, other.argv, other.workingDirectory, other.additionalData),
    );
  }

  isDefaultProtocolClient(scheme: string): boolean {
    return this.schemes.has(scheme);
  }

  setAsDefaultProtocolClient(scheme: string): boolean {
    this.schemes.add(scheme);
    return true;
  }

  setAppUserModelId(id: string): void {
    this.userModelId = id;
  }

  isEmojiPanelSupported(): boolean {
    return !system.isLinux;
  }

  showEmojiPanel(): void {
    this.emojiPanelsShown += 1;
  }

  setLoginItemSettings({ openAtLogin = false }: Electron.Settings): void {
    setOpenAtLogin(openAtLogin);
  }

  getLoginItemSettings(): { openAtLogin: boolean } {
    return { openAtLogin: opensAtLogin() };
  }

  /**
   * Windows close from the newest to the oldest: if a page stops the quit, the windows that opened
   * it are still there.
   */
  #closeNext(): void {
    const newest = BrowserWindow.getAllWindows().at(-1);
    if (newest) newest.close();
    else this.#leave();
  }

  #windowClosed(): void {
    if (this.#isExiting || this.#isOver) return;
    if (this.#isQuitting) this.#closeNext();
    else if (BrowserWindow.getAllWindows().length === 0 && !this.emit('window-all-closed'))
      this.quit();
  }

  #leave(): void {
    if (this.ask('will-quit')) this.#isQuitting = false;
    else this.#end(0);
  }

  async #end(code: number): Promise<void> {
    if (this.#isOver) return;
    this.#isOver = true;
    this.emit('quit', {}, code);
    await browser.quit();
    releaseInstance();
    const next = this.#starts.map(([program = '', ...args]) => this.startAgain(program, args));
    const codes = await Promise.all(next);
    process.exit(codes[0] ?? code);
  }
}

export const app = new App();

onQuitRole(() => app.quit());

browser.on('crashed', () => {
  console.error('The browser behind the windows has ended');
  app.exit(1);
});
