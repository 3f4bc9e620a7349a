import { classNames } from 'component-kit/class-names';
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { type MouseEvent, memo, type ReactNode, useRef, useState } from 'react';
import { foldAppId, foldGroupId } from '../../shared/records';
import { RightMenus } from '../../shared/right-menus';
import { store } from '../store';
import { activeRows } from './active';
import { SessionItem } from './item';
import { Badge } from './item/badge';
import { sessionMenu } from './item/menu';
import { openRow } from './open';
import type { SessionView } from './views';
import { useWindow } from './window';

interface PlaceProps {
  row: SessionView;
  isActive: boolean;
  /** Its menu is open. */
  isMarked: boolean;
  isDrawn: boolean;
  isNotView: boolean;
}

/**
 * A place of the list. Among thousands only those in sight are drawn; the others keep what is looked for
 * in the page: whose place it is, whether it is open and what is unread there.
 */
const Place = memo(function Place(props: PlaceProps) {
  const { row, isActive, isMarked, isDrawn, isNotView } = props;
  const isTop = Number(row.isTop) > 0;
  return (
    <li
      className={classNames(isActive && 'active', isTop && 'is-top', isMarked && 'sl-hover')}
      data-sid={row.id}
      data-from={row.fromId}
      data-to={row.toUid}
    >
      {isDrawn ? (
        <SessionItem row={row} isActive={isActive} isNotView={isNotView} />
      ) : (
        <Badge row={row} />
      )}
    </li>
  );
});

const idAt = ({ target }: Pick<MouseEvent, 'target'>): string | undefined =>
  target instanceof Element ? target.closest<HTMLElement>('[data-sid]')?.dataset.sid : undefined;

/** What the mouse and the keys do with the rows. */
function useRowEvents(rows: readonly SessionView[]) {
  const [marked, mark] = useState<string>();
  const pressed = useRef<string>(undefined);
  const rowOf = (id?: string) => rows.find((row) => row.id === id);

  function showMenu(row: SessionView, top: number, left: number): void {
    mark(row.id);
    const onHide = () => mark((now) => (now === row.id ? undefined : now));
    RightMenus.show({ top, left, list: sessionMenu(row), onHide });
  }

  return {
    marked,
    events: {
      // The list may move between the press and its end: who was pressed is opened.
      onMouseDown: useStable((event: MouseEvent) => {
        pressed.current = idAt(event);
      }),
      onClick: useStable((event: MouseEvent) => {
        const row = idAt(event) && rowOf(pressed.current);
        if (row) openRow(row);
      }),
      onContextMenu: useStable((event: MouseEvent) => {
        event.preventDefault();
        event.stopPropagation();
        const row = rowOf(idAt(event));
        if (!row || row.id === foldGroupId || row.id === foldAppId) return;
        showMenu(row, event.clientY, event.clientX);
      }),
      onKeyDown: useStable((event: React.KeyboardEvent) => {
        if (store.action.session.switchCurrentByKeyCode(event.keyCode)) event.preventDefault();
      }),
    },
  };
}

interface SessionListProps {
  rows: readonly SessionView[];
  className?: string;
  /** What stands in the list when it is empty, or behind its last row. */
  last?: ReactNode;
  /** What stands below the list. */
  children?: ReactNode;
}

export const SessionList = observer(function SessionList(props: SessionListProps) {
  const { rows, className, last, children } = props;
  const area = useRef<HTMLDivElement>(null);
  const { onScroll, isDrawn, isNotView } = useWindow(area);
  const { marked, events } = useRowEvents(rows);
  const active = activeRows();
  return (
    <div ref={area} className={classNames('im-session-list-scroll', className)} onScroll={onScroll}>
      <ul className="im-session-list" tabIndex={-1} {...events}>
        {rows.map((row, place) => (
          // By its place: keyed by its id, a row that moves up would move all others in the page.
          <Place
            // biome-ignore lint/suspicious/noArrayIndexKey: see above
            key={place}
            row={row}
            isActive={active.includes(row.id)}
            isMarked={row.id === marked}
            isDrawn={isDrawn(place)}
            isNotView={isNotView(place)}
          />
        ))}
        {last}
      </ul>
      {children}
    </div>
  );
});
