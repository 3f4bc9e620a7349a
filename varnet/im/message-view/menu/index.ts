import './menu.css';
import type { MouseEvent } from 'react';
import { clearOuterSelection } from '../../../shared/shared-utils';
import { RightMenus } from '../../../shared/widgets/right-menus';
import type { MessageConversation, MessageData } from '../item';
import { aboveMessage } from './by-key';
import { entriesOf } from './groups';
import type { Opened } from './subject';

interface MenuRequest extends Opened {
  top: number;
  left: number;
  /** Pixels that the menu stands lower where it opens upwards. */
  topVDiff?: number;
  onHide?(): void;
}

/** Answers whether there is something to show. */
export function showMsgMenu(request: MenuRequest): boolean {
  const { top, left, topVDiff, onHide, ...opened } = request;
  const list = entriesOf(opened);
  if (list.length === 0) return false;
  RightMenus.show({ top, left, topVDiff, list, onHide });
  return true;
}

const RIGHT = 2;
const MARK = 'on-context-menu';

/** Where the right button went down, until its menu is gone. */
let press: { item: Element; target: EventTarget } | undefined;

function release(item: Element): void {
  item.classList.remove(MARK);
  if (press?.item === item) press = undefined;
}

/** For the element of a message, beside `ctxmenuHandler`. */
export function mousedownHandler(event: MouseEvent): void {
  if (event.button !== RIGHT) return;
  // Keeps the selection.
  event.preventDefault();
  if (press) release(press.item);
  press = { item: event.currentTarget, target: event.target };
  event.currentTarget.classList.add(MARK);
}

/** Opens the menu of a message. A key that does so has pressed nothing in it. */
export function ctxmenuHandler(
  event: MouseEvent,
  session: MessageConversation,
  data: MessageData,
): void {
  event.preventDefault();
  const item = event.currentTarget;
  const target = press?.item === item ? press.target : undefined;
  clearOuterSelection(item);
  const isShown = showMsgMenu({
    data,
    session,
    item,
    pressed: target instanceof Element ? target : undefined,
    top: event.clientY,
    left: event.clientX,
    onHide: () => release(item),
    topVDiff: target ? undefined : aboveMessage(item, event.clientY),
  });
  if (isShown) item.classList.add(MARK);
  else release(item);
}
