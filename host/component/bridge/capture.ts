/*
 * Takes a picture of a rectangle of a page and answers with it as a data address. Both operations
 * differ only in the window they pass to `_cropPage2URI`, which checks numbers, window and extent
 * in that order before it captures. Failures come back as an answer with code "-1", not as a
 * rejection.
 */
import type { Rectangle } from 'electron';
import type { HostResult } from '../../channel';
import { displayName } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { HostWindow } from '../../types';
import { fields } from '../util/read';
import { reason } from '../util/run-program';
import { operations, type Sent } from './operations';
import { windowOf } from './window-of';

/** Pictures of a part of a page. */
export function captureOperations(main: MainLogic) {
  return operations({
    cropMainPage2DataURL: (data: Sent<Rectangle>): Promise<HostResult<string>> =>
      _cropPage2URI(data, main.mainWindow),
    cropPage2DataURL: (data: Sent<Rectangle>, page): Promise<HostResult<string>> =>
      _cropPage2URI(data, windowOf(page)),
  });
}

async function _cropPage2URI(data: unknown, win?: HostWindow): Promise<HostResult<string>> {
  const { x, y, width, height } = fields(data);
  // Rounding comes before the check of the extent, so a width of 0.4 becomes 0 and is refused.
  const area = {
    x: wholePixel(x),
    y: wholePixel(y),
    width: wholePixel(width),
    height: wholePixel(height),
  };
  // One missing or unreadable number is enough to refuse the request.
  if (Object.values(area).some(Number.isNaN)) return failure('参数错误');
  if (!win) return failure(`${displayName}运行状态异常`);
  const nothing = failure('指定区域错误或超出了UI范围');
  // The platform takes an area without extent for the whole page.
  if (area.width <= 0 || area.height <= 0) return nothing;
  try {
    const image = await win.webContents.capturePage(area);
    // A capture can succeed and yet hold no pixels; that is answered like an area without extent.
    return image.isEmpty() ? nothing : { errCode: '0', errMsg: 'ok', data: image.toDataURL() };
  } catch (error) {
    return failure(`截取指定区域失败：${reason(error)}`);
  }
}

function failure(errMsg: string): HostResult<string> {
  return { errCode: '-1', errMsg };
}

/** Web apps may give numbers as text. */
function wholePixel(value: unknown): number {
  // `Number` would turn empty text, null and false into 0, a valid position, so these are made NaN
  // instead. "12.6" becomes 13.
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isNumber ? Math.round(Number(value)) : Number.NaN;
}
