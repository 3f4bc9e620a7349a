import './panel-menu.css';
import { classNames } from 'component-kit/class-names';
import { holdEsc } from 'component-kit/esc';
import { useFocusInside } from 'component-kit/focus';
import { reachByPointer, rowByKey } from 'component-kit/menu-keys';
import { onPageEvent } from 'component-kit/outside';
import { useStable } from 'component-kit/use-stable';
import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { lastInputWasKey } from '../last-input';

/** An entry; fields of the caller's own come back to its `callback`. */
export interface PanelMenuItem {
  text?: ReactNode;
  className?: string;
  /** False leaves the entry out. */
  visible?: unknown;
  [field: string]: unknown;
}

export interface PanelMenuHandle {
  close(): void;
}

export type PanelMenuProps = {
  callback?(item: PanelMenuItem): void;
  className?: string;
  arrow?: boolean;
  style?: CSSProperties;
  /** Which edge of the menu stands at the `top` of its style. */
  direction?: 'top' | 'bottom';
  /** The block that the caller made for this menu. It is taken off the page with the menu. */
  root?: Element | null;
  ref?: Ref<PanelMenuHandle>;
} & (
  | { group?: false; list?: readonly PanelMenuItem[] }
  | { group: true; list?: readonly (readonly PanelMenuItem[])[] }
);

/** Closes the menu at the next click anywhere, at Esc or Tab, or when it is told to. */
function useClosing(root: PanelMenuProps['root']) {
  const box = useRef<HTMLDivElement>(null);
  const stops = useRef<(() => void)[]>([]);
  // `root` is removed without unmounting the menu, so this state gives the focus back.
  const [isOpen, setOpen] = useState(true);
  useFocusInside(box, isOpen, lastInputWasKey() ? '[role=menuitem]' : undefined);
  const close = useStable(() => {
    setOpen(false);
    for (const stop of stops.current.splice(0)) stop();
    root?.remove();
  });
  useEffect(() => {
    const onClick = (event: Event) => {
      event.preventDefault();
      // A click on an entry first goes to its caller, and closes the menu on its way up.
      if (!box.current || !event.composedPath().includes(box.current)) close();
    };
    stops.current = [onPageEvent('click', onClick), holdEsc(close, 'Dropdown')];
    return () => {
      for (const stop of stops.current.splice(0)) stop();
    };
  }, [close]);
  return { box, close };
}

const KEYS_THAT_CLOSE = ['Escape', 'Tab'];

function moveByKey(event: KeyboardEvent<HTMLElement>, close: () => void): void {
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=menuitem]')];
  const next = rowByKey(event, rows, rows.indexOf(document.activeElement as HTMLElement));
  if (KEYS_THAT_CLOSE.includes(event.key)) close();
  else if (next) next.focus();
  else return;
  event.preventDefault();
  event.stopPropagation();
}

/** A menu for one use, which a caller mounts in a block of its own. */
export function PanelMenu(props: PanelMenuProps) {
  const { callback, className, arrow = false, style, direction = 'top', root, ref } = props;
  const { box, close } = useClosing(root);
  useImperativeHandle(ref, () => ({ close }), [close]);
  useLayoutEffect(() => {
    if (direction === 'bottom' && box.current) {
      box.current.style.marginTop = `${-box.current.offsetHeight}px`;
    }
  }, [direction, box]);

  const groups = props.group ? (props.list ?? []) : [props.list ?? []];
  return (
    <div
      ref={box}
      className={classNames('panel-meun-list-box', className, arrow && 'panel-meun-list-box-arrow')}
      style={style}
      role="menu"
      tabIndex={-1}
      onClick={close}
      onKeyDown={(event) => moveByKey(event, close)}
      onMouseMove={reachByPointer}
    >
      <div className="panel-meun-wrapper">
        {groups.map((items, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the menu is drawn for one use
          <ul key={index} className="panel-meun-list" role="none">
            {items
              .filter((item) => item.visible !== false)
              .map((item, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: as above
                <li key={at} className={item.className} role="none">
                  <button type="button" role="menuitem" onClick={() => callback?.(item)}>
                    {item.text}
                  </button>
                </li>
              ))}
          </ul>
        ))}
      </div>
    </div>
  );
}
