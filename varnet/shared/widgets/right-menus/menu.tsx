import { classNames } from 'component-kit/class-names';
import { useFocusInside } from 'component-kit/focus';
import { front } from 'component-kit/front';
import { rowByKey } from 'component-kit/menu-keys';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import {
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { getText } from '../../lang';
import { lastInputWasKey } from '../last-input';
import { type Place, placeMenu } from './place';

export interface RightMenuItem {
  title?: ReactNode;
  /** May change while the menu is open, where it reads something observable. */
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

const rowsOf = (box: HTMLElement | null) => [
  ...(box?.querySelectorAll<HTMLElement>('.right-menus-item') ?? []),
];

/** An entry may hold a link, which its click follows. */
const press = (row?: HTMLElement) => (row?.querySelector('a') ?? row)?.click();

/** The entry that the keys or the pointer have reached, one for both. */
function useReached(box: RefObject<HTMLElement | null>, isList: boolean, hide: () => void) {
  const [reached, reach] = useState(-1);
  const onKey = useStable((event: KeyboardEvent) => {
    const { key, isComposing } = event;
    // It is an input method's, or something was opened from here.
    if (isComposing || (box.current && !front.isFree(box.current))) return;
    const isLeaving = key === 'Escape' || (isList && key === 'Tab');
    if (!isLeaving && !isList) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (isLeaving) return hide();
    const all = rowsOf(box.current);
    // A key that is still held down from opening the menu chooses nothing.
    if (key === 'Enter' || key === ' ') return event.repeat ? undefined : press(all[reached]);
    const rows = all.filter((row) => !row.classList.contains('disable'));
    const next = rowByKey(event, rows, rows.indexOf(all[reached] as HTMLElement));
    if (!next) return;
    reach(all.indexOf(next));
    next.scrollIntoView({ block: 'nearest' });
  });
  useEffect(() => {
    // Before the page's own listeners, whichever element has the focus.
    window.addEventListener('keydown', onKey, true);
    return () => window.removeEventListener('keydown', onKey, true);
  }, [onKey]);
  return { reached, reach };
}

function place(box: HTMLElement, options: RightMenuOptions): void {
  const { clientWidth: width, clientHeight: height } = document.documentElement;
  const size = { width: box.offsetWidth, height: box.offsetHeight };
  const { top, left } = placeMenu(options, size, { width, height }, options.topVDiff);
  box.style.top = `${top}px`;
  box.style.left = `${left}px`;
}

interface MenuProps {
  options: RightMenuOptions;
  hide: () => void;
}

/** The box with the entries, at its point of the page. */
export const Menu = observer(function Menu({ options, hide }: MenuProps) {
  const { list = [], content, callback, id, onShow } = options;
  const box = useRef<HTMLDivElement>(null);
  const items = content ? [] : list.flat();
  const { reached, reach } = useReached(box, !content, hide);
  useFocusInside(box, true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a menu is placed once, when it is drawn
  useLayoutEffect(() => {
    if (box.current) place(box.current, options);
    if (lastInputWasKey()) reach(items.findIndex(({ disable }) => !disable));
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
      // biome-ignore lint/a11y/useFocusableInteractive: the menu has the focus for all entries
      <div
        key={index}
        role="menuitem"
        aria-disabled={item.disable}
        className={classNames(
          'right-menus-item',
          item.disable && 'disable',
          index === reached && 'active',
        )}
        onMouseMove={() => index !== reached && reach(item.disable ? -1 : index)}
        onMouseLeave={() => reach(-1)}
        onClick={(event) => choose(item, event)}
      >
        {item.title || '-'}
      </div>
    );
  };
  return (
    <div ref={box} className="panel-right-bar" role={content ? undefined : 'menu'} tabIndex={-1}>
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
});
