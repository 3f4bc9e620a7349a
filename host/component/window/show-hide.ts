import { once } from 'node:events';
import { system } from '../../system';
import type { HostWindow } from '../../types';
import { keepInSight } from './close-to-hide';

/** `forceFocus` brings a window in front of other programs, and makes one flicker that is there already. */
export function plCustomizedShow(win: HostWindow, forceFocus = false): void {
  keepInSight(win);
  const wasMinimized = win.isMinimized();
  if (wasMinimized) win.restore();
  if (system.isMac) {
    // Without this the input method doesn't work after a return from the tray.
    win.hide();
    win.show();
  } else {
    if (system.isWindows && forceFocus && !wasMinimized) minimizeForFocus(win);
    // Showing a visible window would undo the edge snapping of Windows.
    if (!win.isVisible()) win.show();
  }
  win.focus();
  if (!win._lfsed) return;
  win._lfsed = false;
  win.setFullScreen(true);
}

function minimizeForFocus(win: HostWindow): void {
  const wasMaximized = win.isMaximized();
  win.minimize();
  if (wasMaximized) win.maximize();
}

export async function plCustomizedHide(win: HostWindow): Promise<void> {
  if (win.isFullScreen()) {
    win._lfsed = true;
    const left = once(win, 'leave-full-screen');
    win.setFullScreen(false);
    await left;
  }
  win.hide();
}
