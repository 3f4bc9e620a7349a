import { BrowserWindow } from 'electron';
import type { HostWindow, Page } from '../../types';

/** The window that shows a page. */
export function windowOf(page?: Page): HostWindow | undefined {
  if (!page || page.isDestroyed()) return undefined;
  return (BrowserWindow.fromWebContents(page) as HostWindow | null) ?? undefined;
}

/** Does something with a page's window. Without one, or when it fails, the result is nothing. */
export function onWindow<Result>(
  page: Page | undefined,
  act: (win: HostWindow) => Result,
): Result | undefined {
  const win = windowOf(page);
  try {
    return win && act(win);
  } catch (error) {
    console.warn('A window refused an operation:', error);
    return undefined;
  }
}
