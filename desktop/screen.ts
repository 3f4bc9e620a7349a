/*
 * Describes the displays and the pointer from plain fields, without asking the system. The fields
 * start with one display of 1440 by 900, whose work area is 40 lower, and the getters read
 * whatever they hold at the time.
 */
import { Emitter } from './emitter';

export interface Display {
  id: number;
  bounds: Electron.Rectangle;
  workArea: Electron.Rectangle;
  size: Electron.Size;
  workAreaSize: Electron.Size;
  scaleFactor: number;
}

/** A display of that size; the work area leaves room for a task bar. */
export function makeDisplay(id: number, bounds: Electron.Rectangle, workArea = bounds): Display {
  const { width, height } = bounds;
  const workAreaSize = { width: workArea.width, height: workArea.height };
  return { id, bounds, workArea, size: { width, height }, workAreaSize, scaleFactor: 1 };
}

const overlap = (a: Electron.Rectangle, b: Electron.Rectangle): number => {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  // Rectangles apart in both directions give two negative sides, whose product would pass for an
  // overlap.
  return width > 0 && height > 0 ? width * height : 0;
};

class Screen extends Emitter {
  pointer: Electron.Point = { x: 0, y: 0 };
  /**
   * The type demands a first display: it is the primary one, and reduce without a start value
   * throws on an empty list.
   */
  displays: [Display, ...Display[]] = [
    makeDisplay(
      1,
      { x: 0, y: 0, width: 1440, height: 900 },
      { x: 0, y: 0, width: 1440, height: 860 },
    ),
  ];

  getCursorScreenPoint(): Electron.Point {
    return { ...this.pointer };
  }

  getPrimaryDisplay(): Display {
    return this.displays[0];
  }

  getAllDisplays(): Display[] {
    return [...this.displays];
  }

  getDisplayMatching(area: Electron.Rectangle): Display {
    // Only a larger overlap wins, so a tie, or an area off every display, gives the earliest one.
    return this.displays.reduce((best, display) =>
      overlap(display.bounds, area) > overlap(best.bounds, area) ? display : best,
    );
  }
}

export const screen = new Screen();
