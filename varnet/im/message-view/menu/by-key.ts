import type { MouseEvent as ReactMouseEvent } from 'react';

const ITEM = '.im-content-list-item';

/** The message that the user clicked or selected in, then those in view, the lowest first. */
function candidates(list: Element): Element[] {
  const { top, bottom } = list.getBoundingClientRect();
  const isInView = (item: Element): boolean => {
    const box = item.getBoundingClientRect();
    return box.top < bottom && box.bottom > top;
  };
  const clicked = getSelection()?.anchorNode?.parentElement?.closest(ITEM);
  const items = [...list.querySelectorAll(ITEM)].filter(isInView).reverse();
  return clicked && items.includes(clicked) ? [clicked, ...items] : items;
}

const placeOf = (item: Element): DOMRect =>
  (item.querySelector('.msg-info') ?? item).getBoundingClientRect();

/** Below what the message says, as far as that is in view. */
function pointAt(item: Element, list: Element) {
  const content = placeOf(item);
  const { bottom } = list.getBoundingClientRect();
  return { clientX: content.left, clientY: Math.min(content.bottom, bottom) };
}

/** How much lower a menu stands that finds no room below: above the message, and not over it. */
export const aboveMessage = (item: Element, top: number): number =>
  Math.min(0, placeOf(item).top - top);

/** Messages are no stops of the keyboard: the menu key on their list opens the menu of one of them. */
export function openMenuByKey({ target, currentTarget: list, button }: ReactMouseEvent): void {
  const isByKey = button < 0;
  if (!isByKey || target !== list) return;
  for (const item of candidates(list)) {
    const point = pointAt(item, list);
    const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, ...point });
    const isTaken = !item.dispatchEvent(event);
    if (isTaken) return;
  }
}
