import type { MouseEvent as ReactMouseEvent } from 'react';

const ITEM = '.im-content-list-item';
/** With no more than this in view, nobody can read a word of a message. */
const EDGE = 16;

const placeOf = (item: Element): DOMRect =>
  (item.querySelector('.msg-info') ?? item).getBoundingClientRect();

/**
 * The messages whose menu the key may open, the likeliest first: the one that the user clicked or
 * selected in, as long as more than its edge shows, then those in full view from the lowest up, or
 * else what shows most.
 */
function candidates(list: Element): Element[] {
  const { top, bottom, height } = list.getBoundingClientRect();
  const shownOf = (item: Element): number => {
    const place = placeOf(item);
    return Math.min(place.bottom, bottom) - Math.max(place.top, top);
  };
  const isClear = (item: Element): boolean =>
    shownOf(item) > Math.min(placeOf(item).height - 1, height / 2);
  const items = [...list.querySelectorAll(ITEM)].filter((item) => shownOf(item) > EDGE).reverse();
  const clear = items.filter(isClear);
  const others = clear.length > 0 ? clear : items.sort((a, b) => shownOf(b) - shownOf(a));
  const clicked = getSelection()?.anchorNode?.parentElement?.closest(ITEM);
  return clicked && items.includes(clicked) ? [clicked, ...others] : others;
}

/** Below what the message says, as far as that is in view. */
function pointAt(item: Element, list: Element) {
  const content = placeOf(item);
  const { bottom } = list.getBoundingClientRect();
  return { clientX: content.left, clientY: Math.min(content.bottom, bottom) };
}

/** How much to shift a menu that has no room below: it then stands above the message, not over it. */
export const aboveMessage = (item: Element, top: number): number =>
  Math.min(0, placeOf(item).top - top);

type MenuKey = Pick<
  ReactMouseEvent,
  'target' | 'currentTarget' | 'button' | 'preventDefault' | 'stopPropagation'
>;

/**
 * Messages are no stops of the keyboard: the menu key on their list opens the menu of one of them. If `showFound`
 * brings one into view that the user has looked for, the key means that, although Tab may have led to a button in
 * another one. To be called before that other one hears the key.
 */
export function openMenuByKey(key: MenuKey, showFound?: () => Element | undefined): void {
  const { target, currentTarget: list, button } = key;
  const isByKey = button < 0;
  const found = isByKey ? showFound?.() : undefined;
  if (!isByKey || (target !== list && !found)) return;
  // The engine has a menu of its own, which would lie above.
  key.preventDefault();
  key.stopPropagation();
  const others = candidates(list);
  for (const item of found ? [found, ...others] : others) {
    const point = pointAt(item, list);
    const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...point });
    const isTaken = !item.dispatchEvent(event);
    if (isTaken) return;
  }
}
