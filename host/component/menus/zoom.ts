/*
 * Steps a window's zoom factor up or down by 12 percent or sets it to 1, and gives the web
 * contents hosted by that page the same factor.
 */
import { type BrowserWindow, webContents } from 'electron';

export type ZoomAction = 'in' | 'out' | 'reset';

const STEP = 1.12;
const MIN = 0.25;
const MAX = 5;

/** Zooms a window's page together with the page views embedded in it. */
export function setContextZoomFactor(action: ZoomAction, win?: BrowserWindow | null): void {
  if (!win || win.isDestroyed() || win.webContents.isDestroyed()) return;
  const page = win.webContents;
  const wanted = { in: page.getZoomFactor() * STEP, out: page.getZoomFactor() / STEP, reset: 1 };
  // At 4.8, `in` wants 5.376 and gets 5.
  const factor = Math.min(MAX, Math.max(MIN, wanted[action]));
  page.setZoomFactor(factor);
  for (const view of webContents.getAllWebContents()) {
    if (view.hostWebContents === page) view.setZoomFactor(factor);
  }
}
