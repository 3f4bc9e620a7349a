import type { PicHost } from '../../pageinit/pic-preview';
import { find } from '../dom';
import type { Picture } from './picture';
import type { Direction, Viewer } from './viewer';

/** By how much one turn of the wheel enlarges; touch pads send many small ones. */
const WHEEL = 1.2;
const TOUCH_PAD = 1.12;

const TURNS: Record<string, Direction> = {
  ArrowLeft: 'up',
  ArrowUp: 'up',
  ArrowRight: 'down',
  ArrowDown: 'down',
};

/** On release, so that a key held down turns one page only. */
export function followKeys(viewer: Viewer, close: () => void): void {
  document.addEventListener('keyup', ({ key, metaKey }) => {
    const direction = TURNS[key];
    if (metaKey) return;
    if (key === 'Escape') close();
    else if (direction) viewer.turnPage(direction);
  });
}

/** On macOS the wheel scrolls, and zooms with the Ctrl key. */
export function followWheel({ isWindows }: PicHost, picture: Picture): void {
  const text = find('.found-text');
  const step = isWindows ? WHEEL : TOUCH_PAD;
  document.addEventListener(
    'wheel',
    (event) => {
      const isInText = event.target instanceof Node && text.contains(event.target);
      if (isInText || !(isWindows || event.ctrlKey)) return;
      event.preventDefault();
      picture.zoom(event.deltaY < 0 ? step : 1 / step, event);
    },
    { passive: false },
  );
}
