import { screen } from 'electron';
import { mainWinMinSize } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { HostWindow, Page } from '../../types';

/** Some systems draw the title bar outside of the place and size that they are told. */
export const FRAME = 40;

/** The main window's least size. What is drawn larger needs more room, as far as the screen has it. */
export function minimumOf(win: HostWindow): { width: number; height: number } {
  const zoom = win.webContents.getZoomFactor();
  const { workAreaSize } = screen.getDisplayMatching(win.getBounds());
  return {
    width: Math.min(Math.round(mainWinMinSize.width * zoom), workAreaSize.width),
    height: Math.min(Math.round(mainWinMinSize.height * zoom), workAreaSize.height - FRAME),
  };
}

/**
 * Adapts the main window's minimum size after its page was zoomed. The login page's window keeps
 * its size.
 */
export function fitToZoom(main: MainLogic, page: Page): void {
  const win = main.mainWindow;
  if (!win || win.webContents !== page || main._currImUid === null) return;
  const { width, height } = minimumOf(win);
  // Read before the change: on some systems the window grows at once, maybe beyond the screen.
  const now = win.getBounds();
  win.setMinimumSize(width, height);
  if (win.isMaximized() || win.isFullScreen()) return;
  if (now.width >= width && now.height >= height) return;
  const { workArea } = screen.getDisplayMatching(now);
  const size = { width: Math.max(width, now.width), height: Math.max(height, now.height) };
  win.setBounds({
    ...size,
    x: Math.max(workArea.x, Math.min(now.x, workArea.x + workArea.width - size.width)),
    y: Math.min(
      Math.max(now.y, workArea.y),
      workArea.y + Math.max(FRAME, workArea.height - size.height),
    ),
  });
}
