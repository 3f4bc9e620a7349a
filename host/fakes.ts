import { EventEmitter } from 'node:events';
import { vi } from 'vitest';
import type { MainLogic } from './main-logic';
import type { HostWindow, Page } from './types';

/** Stand-ins for tests: what a test doesn't give is missing, and fails loudly when it is used. */
export function fakeMain(parts: object): MainLogic {
  return parts as MainLogic;
}

interface FakePage extends Page {
  send: Page['send'] & ReturnType<typeof vi.fn>;
  url: string;
  isGone: boolean;
  zoom: number;
}

export function fakePage(url = 'file:///out/dist/index.html'): FakePage {
  const page = Object.assign(new EventEmitter(), {
    url,
    isGone: false,
    zoom: 1,
    send: vi.fn(),
    // The getters read `page` when called, so a test may change `url`, `isGone` or `zoom` at any
    // time.
    getURL: () => page.url,
    isDestroyed: () => page.isGone,
    getZoomFactor: () => page.zoom,
  });
  return page as unknown as FakePage;
}

/** A window that keeps its state as the platform's do. */
export class FakeWindow extends EventEmitter {
  readonly webContents: FakePage;
  _plInitialUrl: string;
  size = [0, 0];
  minimum = [0, 0];
  can = { resize: false, maximize: true, fullScreen: true };
  isMax = false;
  isFull = false;
  isGone = false;
  plCustomizedShow = vi.fn();
  plCustomizedHide = vi.fn(async () => {});

  constructor(url?: string) {
    super();
    this.webContents = fakePage(url);
    // Copied once: a later change of the page's `url` doesn't move it.
    this._plInitialUrl = this.webContents.url;
  }

  asWindow(): HostWindow {
    return this as unknown as HostWindow;
  }

  isDestroyed = () => this.isGone;
  isMaximized = () => this.isMax;
  /**
   * Leaves `size` alone, so `getBounds` still gives the size last set.
   */
  maximize = () => {
    this.isMax = true;
  };
  unmaximize = () => {
    this.isMax = false;
  };
  isFullScreen = () => this.isFull;
  /**
   * Emits no event: code that waits for `leave-full-screen` goes on only when the test emits it.
   */
  setFullScreen = (flag: boolean) => {
    this.isFull = flag;
  };
  setSize = (...size: number[]) => {
    this.size = size;
  };
  getBounds = () => ({ x: 0, y: 0, width: this.size[0] ?? 0, height: this.size[1] ?? 0 });
  /**
   * A position is ignored; `getBounds` reports 0, 0 whatever was set.
   */
  setBounds = ({ width, height }: Record<'width' | 'height', number>) => {
    this.size = [width, height];
  };
  setMinimumSize = (...size: number[]) => {
    this.minimum = size;
  };
  center = vi.fn();
  setResizable = (flag: boolean) => {
    this.can.resize = flag;
  };
  setMaximizable = (flag: boolean) => {
    this.can.maximize = flag;
  };
  setFullScreenable = (flag: boolean) => {
    this.can.fullScreen = flag;
  };
}
