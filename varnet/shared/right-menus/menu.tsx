import { classNames } from 'component-kit/class-names';
import { useStable } from 'component-kit/use-stable';
import {
  type MouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { getText } from '../lang';
import { type Place, placeMenu } from './place';

export interface RightMenuItem {
  title?: ReactNode;
  disable?: boolean;
  onClick?(event: MouseEvent): void;
}

export interface RightMenuOptions extends Place {
  /** Groups of entries. */
  list?: readonly (readonly RightMenuItem[])[];
  /** Shown in place of the list. */
  content?: ReactNode;
  /** Called for entries without an action of their own. */
  callback?(item: RightMenuItem, id?: unknown): void;
  id?: unknown;
  zIndex?: number;
  className?: string;
  /** Pixels that a menu which opens upwards stands lower. */
  topVDiff?: number;
  onShow?(): void;
  /** Called when the menu is hidden or replaced. */
  onHide?(): void;
  onContainerClick?(event: MouseEvent): void;
  onContainerMouseDown?(event: MouseEvent): void;
}

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/**
 * The entry that the arrow keys have reached. The focus stays where it was, so that an entry can still
 * paste into the editor behind the menu.
 */
function useArrowKeys(items: readonly RightMenuItem[], choose: (index: number) => void): number {
  const [active, setActive] = useState(-1);
  const press = useStable((event: KeyboardEvent) => {
    const step = STEPS[event.key];
    if (step && items.some((item) => !item.disable)) {
      let next = active < 0 && step < 0 ? 0 : active;
      do next = (next + step + items.length) % items.length;
      while (items[next]?.disable);
      setActive(next);
    } else if (event.key === 'Enter' && active >= 0) choose(active);
    else return;
    event.preventDefault();
    event.stopPropagation();
  });
  useEffect(() => {
    document.addEventListener('keydown', press, true);
    return () => document.removeEventListener('keydown', press, true);
  }, [press]);
  return active;
}

function place(box: HTMLElement, options: RightMenuOptions): void {
  const { clientWidth: width, clientHeight: height } = document.documentElement;
  const size = { width: box.offsetWidth, height: box.offsetHeight };
  const { top, left } = placeMenu(options, size, { width, height }, options.topVDiff);
  box.style.top = `${top}px`;
  box.style.left = `${left}px`;
}

/** The box with the entries, at its point of the page. */
export function Menu({ options }: { options: RightMenuOptions }) {
  const { list = [], content, callback, id, onShow } = options;
  const box = useRef<HTMLDivElement>(null);
  const items = content ? [] : list.flat();
  const active = useArrowKeys(items, (index) =>
    box.current?.querySelectorAll<HTMLElement>('.right-menus-item')[index]?.click(),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a menu is placed once, when it is drawn
  useLayoutEffect(() => {
    if (box.current) place(box.current, options);
    onShow?.();
  }, []);

  const choose = (item: RightMenuItem, event: MouseEvent) => {
    if (item.disable) return;
    if (item.onClick) item.onClick(event);
    else callback?.(item, id);
  };
  const entry = (item: RightMenuItem) => {
    const index = items.indexOf(item);
    return (
      // biome-ignore lint/a11y/useKeyWithClickEvents: the arrow keys and Enter are heard for all entries
      // biome-ignore lint/a11y/useFocusableInteractive: the focus stays behind the menu
      <div
        key={index}
        role="menuitem"
        aria-disabled={item.disable}
        className={classNames(
          'right-menus-item',
          item.disable && 'disable',
          index === active && 'active',
        )}
        onClick={(event) => choose(item, event)}
      >
        {item.title || '-'}
      </div>
    );
  };
  return (
    <div ref={box} className="panel-right-bar" role={content ? undefined : 'menu'}>
      {content ||
        list.map((group, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the groups of an open menu stay the same
          <div key={index} className="panel-menu-box">
            {group.map(entry)}
          </div>
        ))}
      {!content && items.length === 0 && (
        <p className="right-menus-none">{getText('rightMenus.none', '无效菜单')}</p>
      )}
    </div>
  );
}
