import { BrowserWindow } from 'electron';
import type { HostWindow } from '../../types';

/**
 * Call this if a page refuses to close while the client quits: the quit is off, and close buttons
 * only hide their windows again. True if there was a quit.
 */
export function callOffQuit(): boolean {
  const windows = BrowserWindow.getAllWindows() as HostWindow[];
  const wasQuitting = windows.some((win) => win._forceQuit);
  for (const win of windows) win._forceQuit = false;
  return wasQuitting;
}
