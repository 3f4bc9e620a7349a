/*
 * Draws the conversations in pieces inside one scrolling area. `piecesOf` cuts the rows, `viewsOf`
 * says how much of each row in a piece to draw, and `ListPiece` draws them, while the listeners
 * for keys, mouse and dragging sit once on the common container. The active, marked and entry ids
 * are handed only to the piece that holds them, so a change of one leaves the props of the other
 * pieces equal and they aren't drawn again.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { type ReactNode, useMemo, useRef } from 'react';
import { getText } from '../../shared/lang';
import type { SessionView } from '../store/views';
import { activeRows } from './active';
import { useDrop } from './drop';
import { ListPiece } from './piece';
import { piecesOf } from './pieces';
import { idAt, useRowEvents } from './row-events';
import { useWindow } from './window';

interface SessionListProps {
  rows: readonly SessionView[];
  className?: string;
  /** What stands below the rows. */
  children?: ReactNode;
}

/** The id, if one of these rows has it. */
const idIn = (rows: readonly SessionView[], id?: string): string | undefined =>
  id !== undefined && rows.some((row) => row.id === id) ? id : undefined;

export const SessionList = observer(function SessionList(props: SessionListProps) {
  const { rows, className, children } = props;
  const area = useRef<HTMLDivElement>(null);
  const { onScroll, viewsOf } = useWindow(area);
  const { marked, events } = useRowEvents(rows);
  const drop = useDrop((event) => rows.find(({ id }) => id === idAt(event)));
  const pieces = useMemo(() => piecesOf(rows), [rows]);
  // The first of the active ids that is among these rows counts; the others are passed over.
  const active = activeRows().find((id) => idIn(rows, id));
  // Without an active row, Tab enters at the first one, so the list stays within reach of the
  // keys. An empty list has no entry.
  const entry = active ?? rows[0]?.id;
  return (
    <div ref={area} className={classNames('im-session-list-scroll', className)} onScroll={onScroll}>
      {/* biome-ignore lint/a11y/useSemanticElements: a field set belongs to a form */}
      <div
        className="im-session-list"
        role="group"
        aria-label={getText('sessionList.title', '聊天')}
        tabIndex={-1}
        {...events}
        {...drop.events}
      >
        {pieces.map((piece) => {
          // Empty for a piece out of sight, which also keeps `isReceiving` false there: the start
          // of a drag changes only the pieces in view.
          const views = viewsOf(piece);
          return (
            <ListPiece
              key={piece.key}
              rows={piece.rows}
              views={views}
              active={idIn(piece.rows, active)}
              entry={idIn(piece.rows, entry)}
              marked={idIn(piece.rows, marked)}
              isReceiving={drop.isDragging && views.length > 0}
              over={idIn(piece.rows, drop.over)}
            />
          );
        })}
      </div>
      {children}
    </div>
  );
});
