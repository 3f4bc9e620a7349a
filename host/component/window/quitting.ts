import { BrowserWindow } from 'electron';
import type { HostWindow } from '../../types';

/** A page that stays open ends a quit: close buttons only hide their windows again. True when one ran. */
export function callOffQuit(): boolean {
  const windows = BrowserWindow.getAllWindows() as HostWindow[];
  const wasQuitting = windows.some((win) => win._forceQuit);
  for (const win of windows) win._forceQuit = false;
  return wasQuitting;
}
