import { setTimeout as wait } from 'node:timers/promises';
import { system } from '../../system';
import type { HostWindow } from '../../types';
import { tellPage } from './tell-page';

/** The platform needs this long to leave full screen, and to finish its other animations. */
const RESTORED_MS = 800;
const SETTLED_MS = 300;

export interface CloseToHide {
  /** How long the page may tidy up before the window hides. */
  closeToHideDelay?: number;
  closeUnmax?: boolean;
}

/** Windows that are about to hide, each with a mark of its latest closing. */
const hiding = new WeakMap<HostWindow, symbol>();

/** Keeps a window visible that was closed but is wanted again before it is hidden. */
export function keepInSight(win: HostWindow): void {
  hiding.delete(win);
}

/** The close button only hides the window, until the application quits. */
export function closeToHide(win: HostWindow, options: CloseToHide): void {
  win.on('close', (event) => {
    if (win._forceQuit) return;
    event.preventDefault();
    void hide(win, options);
  });
}

async function hide(
  win: HostWindow,
  { closeToHideDelay = 0, closeUnmax = false }: CloseToHide,
): Promise<void> {
  const own = Symbol('closing');
  hiding.set(win, own);
  const isOver = () => win.isDestroyed() || hiding.get(win) !== own;
  if (closeToHideDelay) {
    tellPage(win.webContents, 'windowCloseToHideBefore');
    await wait(closeToHideDelay);
    if (isOver()) return;
  }
  const isFullScreen = win.isFullScreen();
  if (isFullScreen) win.setFullScreen(false);
  const isRestored = closeUnmax && system.isWindows && win.isMaximized();
  if (isRestored) win.unmaximize();
  await wait(isFullScreen || isRestored ? RESTORED_MS : SETTLED_MS);
  if (!isOver()) win.hide();
}
