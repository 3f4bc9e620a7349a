// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { openMenuByKey } from './by-key';

/**
 * Messages in a list that shows what lies from 0 to 400. Answers which of them opens its menu after the user has
 * selected words in one.
 */
function openedAmong(places: [top: number, bottom: number][], selectedIn?: number) {
  // Jsdom lays nothing out, so the list and its items get their boxes by hand.
  const boxOf = (top: number, bottom: number) => () => new DOMRect(0, top, 300, bottom - top);
  const list = document.createElement('div');
  document.body.replaceChildren(list);
  list.getBoundingClientRect = boxOf(0, 400);
  const opened: number[] = [];
  places.forEach(([top, bottom], index) => {
    const item = list.appendChild(document.createElement('div'));
    item.className = 'im-content-list-item';
    item.textContent = 'words';
    item.getBoundingClientRect = boxOf(top, bottom);
    item.addEventListener('contextmenu', (event) => {
      // A cancelled event tells `openMenuByKey` that a menu has opened, and it stops there.
      // Otherwise it would go on to the next candidate.
      event.preventDefault();
      opened.push(index);
    });
  });
  // The selection is anchored in the item's text node, whose parent is the item. Null clears what
  // an earlier case selected.
  const words = selectedIn === undefined ? null : list.children[selectedIn]?.firstChild;
  getSelection()?.setPosition(words ?? null);
  const preventDefault = vi.fn();
  // A negative button marks the menu key, and the list itself as target means that no found
  // message is needed.
  const key = { target: list, currentTarget: list, button: -1, preventDefault };
  openMenuByKey({ ...key, stopPropagation: vi.fn() });
  expect(preventDefault).toHaveBeenCalledOnce();
  return opened;
}

// An item counts with more than 16 px in view, and as clear if it shows more than its height less
// one or half the list, whichever is smaller. From 380 to 480 only 20 px show: enough to count,
// but not to be clear. From 10 to 1000, 390 px show, more than half of 400. Where nothing is
// clear, 180 px win over 170 unless the selection lies in the other, and a selected item showing
// 10 px is passed over.
test.each<[what: string, places: [number, number][], opened: number, selectedIn?: number]>([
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
  [
    'the one with selected words, though its end is out of view',
    [
      [0, 100],
      [100, 350],
      [350, 420],
    ],
    2,
    2,
  ],
  [
    'the one with selected words, where nothing shows whole',
    [
      [-900, 180],
      [230, 900],
    ],
    1,
    1,
  ],
  [
    'another than the one with selected words when only the edge of that shows',
    [
      [-100, 10],
      [10, 110],
    ],
    1,
    0,
  ],
])('the menu key opens the menu of %s', (_what, places, opened, selectedIn) => {
  // Exactly one entry: the right message comes first, and no other is tried after it.
  expect(openedAmong(places, selectedIn)).toEqual([opened]);
});
