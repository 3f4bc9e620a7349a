/*
 * Builds a menu whose rows take focus by script, not by the Tab key. Key presses bubble from the
 * focused row to the menu: the row handles Enter and Space, the menu moves the focus between rows.
 * `selectedKeys` only affects how direct children are drawn; the menu keeps no state of its own.
 */
import {
  cloneElement,
  type HTMLAttributes,
  isValidElement,
  type Key,
  type KeyboardEvent,
  type MouseEventHandler,
  type ReactNode,
} from 'react';
import { prefixMenu } from '../../config/prefix';
import { classNames } from '../../util/class-names';
import { reachByPointer, rowByKey } from '../../util/menu-keys';

export interface MenuItemProps {
  activ?: boolean;
  className?: string;
  onClick?: MouseEventHandler<HTMLDivElement>;
  onMouseOver?: MouseEventHandler<HTMLDivElement>;
  children?: ReactNode;
}

/** The row that the keyboard has reached is chosen like one under the pointer. */
function chooseByKey(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget } = event;
  // Keys pressed in something focusable inside the row, such as a link, keep their native effect;
  // handling them here too would click twice.
  if (target !== currentTarget || (key !== 'Enter' && key !== ' ')) return;
  event.preventDefault();
  // A link in the row gets the click itself, so that it is followed; the click then bubbles, and
  // the row's `onClick` runs as well.
  (currentTarget.querySelector('a') ?? currentTarget).click();
}

function Item({ activ, className, onClick, onMouseOver, children }: MenuItemProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithMouseEvents: entries open nothing on hover that a key can't reach
    <div
      className={classNames(
        `${prefixMenu}--item`,
        className,
        activ && `${prefixMenu}--item__activ`,
      )}
      role="menuitem"
      tabIndex={-1}
      onClick={onClick}
      onMouseOver={onMouseOver}
      onKeyDown={chooseByKey}
    >
      {children}
    </div>
  );
}

function Divider({ className, ...others }: HTMLAttributes<HTMLHRElement>) {
  return <hr {...others} className={classNames(`${prefixMenu}--divider`, className)} />;
}

function moveByKey(event: KeyboardEvent<HTMLElement>): void {
  // Read from the DOM at each key press, so rows nested in other elements count, too. Rows with a
  // disabled class are left out and can't be reached this way.
  const rows = [
    ...event.currentTarget.querySelectorAll<HTMLElement>(
      '[role=menuitem]:not(.disable, .disabled)',
    ),
  ];
  // This is -1 while no enabled row holds the focus, for instance when it is on the menu itself.
  const reached = rows.findIndex((row) => row.contains(document.activeElement));
  const row = rowByKey(event, rows, reached);
  if (!row) return;
  event.preventDefault();
  row.focus();
}

export interface MenuProps {
  className?: string;
  /** Keys of the entries to show as active. */
  selectedKeys?: readonly Key[];
  onClick?: MouseEventHandler<HTMLDivElement>;
  children?: ReactNode;
}

/** A plain list of entries: each has a click handler of its own. */
export function Menu({ className, selectedKeys = [], onClick, children }: MenuProps) {
  // React keeps element keys as strings, so a selected 2 has to become "2" to match.
  const selected = new Set(selectedKeys.map(String));
  // Only ever adds `activ`: an entry that sets it by itself stays active when it isn't selected. A
  // nested array is no element and passes through unmarked.
  const mark = (child: ReactNode) =>
    isValidElement<MenuItemProps>(child) && child.key !== null && selected.has(child.key)
      ? cloneElement(child, { activ: true })
      : child;
  return (
    <div
      className={classNames(prefixMenu, className)}
      role="menu"
      tabIndex={-1}
      onClick={onClick}
      onKeyDown={moveByKey}
      onMouseMove={reachByPointer}
    >
      {Array.isArray(children) ? children.map(mark) : mark(children)}
    </div>
  );
}
Menu.Item = Item;
Menu.Divider = Divider;
