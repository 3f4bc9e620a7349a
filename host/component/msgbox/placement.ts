import type { Display, Point, Rectangle, Size } from 'electron';

export const BOX_WIDTH = 300;
const ROW = 63;
const MAX_ROWS = 5;
const ONE_ROW_HEIGHT = 140;
/** With more rows the list scrolls. */
const FULL_HEIGHT = 390;
/** Keeps the box off the corner of the screen. */
const MARGIN = 10;

export function boxHeight(rows: number): number {
  return rows > MAX_ROWS ? FULL_HEIGHT : ONE_ROW_HEIGHT + (rows - 1) * ROW;
}

/** Beside the taskbar, which lies where the work area of the display leaves room for it. */
export function boxPlace(anchor: Point, box: Size, { size, workArea }: Display): Point {
  const across = anchor.x - Math.floor(box.width / 2);
  const isBelow = size.height - anchor.y < box.height;
  const along = isBelow ? size.height - box.height - MARGIN : anchor.y - Math.floor(box.height / 2);

  if (workArea.x !== 0 && workArea.y === 0) return { x: size.width - workArea.width, y: along };
  if (workArea.x === 0 && workArea.y !== 0) return { x: across, y: workArea.y };
  const isRight = workArea.x === 0 && workArea.y === 0 && workArea.height === size.height;
  return isRight
    ? { x: workArea.width - box.width, y: along }
    : { x: across, y: workArea.height - box.height };
}

export function holds(area: Rectangle, { x, y }: Point, margin = 0): boolean {
  return (
    x >= area.x + margin &&
    x <= area.x + area.width - margin &&
    y >= area.y + margin &&
    y <= area.y + area.height - margin
  );
}
