/*
 * Opens web pages in windows of their own at the request of a page. The size is gathered from
 * address and request, checked by `setWinOptsSize`, and laid over the usual options of such
 * windows before `createBrowserWindow` makes one.
 */
import type { BrowserWindowConstructorOptions } from 'electron';
import { defWinOptions, subWinOptions } from '../../config';
import type { MainLogic } from '../../main-logic';
import { isWebAddress } from '../util/address';
import { fields, text } from '../util/read';
import { createBrowserWindow } from '../window';
import { operations, type Sent } from './operations';

interface WindowRequest {
  url: string;
  width?: number;
  height?: number;
  menuBarVisible?: boolean;
}

export function browserWindowOperations(main: MainLogic) {
  return operations({
    /** A window for a web page, whose address may name its size. */
    openBrowserWindow(data: Sent<WindowRequest>): boolean {
      const { url, width, height, menuBarVisible } = fields(data);
      const address = text(url);
      // Must come before `new URL`, which throws on text that isn't an address. The requester gets
      // false and no window opens.
      if (!isWebAddress(address)) return false;
      const { searchParams } = new URL(address);
      const size: BrowserWindowConstructorOptions = {};
      // The address outranks the request: with `pl_win_w=500` a `width` of 900 is ignored. This
      // holds for an unusable value too: `pl_win_w=abc` leaves the usual width, not 900.
      setWinOptsSize(size, 'width', searchParams.get('pl_win_w') ?? width);
      setWinOptsSize(size, 'height', searchParams.get('pl_win_h') ?? height);
      // `size` follows the usual options in order to override them; it holds only the values that
      // passed the check.
      const win = createBrowserWindow({ ...subWinOptions, ...size, main, url: address });
      win.setMenuBarVisibility(menuBarVisible === true);
      return true;
    },
  });
}

const minimumOf = { width: 'minWidth', height: 'minHeight' } as const;

/** A size below the usual minimum lowers the minimum too. */
export function setWinOptsSize(
  winOpts: BrowserWindowConstructorOptions,
  attr: 'width' | 'height',
  val: unknown,
): void {
  // Text is accepted as well. Undefined gives NaN, null and empty text give 0, and 0.4 rounds to
  // 0; all of these leave the options untouched.
  const size = Math.round(Number(val));
  // Any link can name a size.
  if (!Number.isFinite(size) || size <= 0) return;
  const minimum = minimumOf[attr];
  winOpts[attr] = size;
  // A minimum of 800 would hold a window of 500 at 800, so the minimum becomes 500 too. Where none
  // is set, 0 is assumed and nothing is lowered.
  if ((defWinOptions[minimum] ?? 0) > size) winOpts[minimum] = size;
}
