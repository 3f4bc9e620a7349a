// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { openMenuByKey } from './by-key';

/** Messages in a list that shows what lies from 0 to 400. Answers which of them opens its menu. */
function openedAmong(...places: [top: number, bottom: number][]) {
  const boxOf = (top: number, bottom: number) => () => new DOMRect(0, top, 300, bottom - top);
  const list = document.createElement('div');
  list.getBoundingClientRect = boxOf(0, 400);
  const opened: number[] = [];
  places.forEach(([top, bottom], index) => {
    const item = list.appendChild(document.createElement('div'));
    item.className = 'im-content-list-item';
    item.getBoundingClientRect = boxOf(top, bottom);
    item.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      opened.push(index);
    });
  });
  const preventDefault = vi.fn();
  openMenuByKey({ target: list, currentTarget: list, button: -1, preventDefault });
  expect(preventDefault).toHaveBeenCalledOnce();
  return opened;
}

test.each<[what: string, places: [number, number][], opened: number]>([
  [
    'the lowest',
    [
      [0, 100],
      [100, 200],
    ],
    1,
  ],
  [
    'not one whose edge shows',
    [
      [0, 100],
      [100, 380],
      [380, 480],
    ],
    1,
  ],
  [
    'a long one that fills the view',
    [
      [-900, 10],
      [10, 1000],
    ],
    1,
  ],
  [
    'what shows most, where nothing shows whole',
    [
      [-900, 180],
      [230, 900],
    ],
    0,
  ],
])('the menu key opens the menu of %s', (_what, places, opened) => {
  expect(openedAmong(...places)).toEqual([opened]);
});
