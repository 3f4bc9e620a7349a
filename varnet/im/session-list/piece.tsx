import { classNames } from 'component-kit/class-names';
import { memo, useDeferredValue } from 'react';
import { Guard } from '../../shared/widgets/guard';
import type { SessionView } from '../store/views';
import { canReceive } from './drop';
import { SessionItem } from './item';
import { Badge } from './item/badge';
import { ROW_HEIGHT, type RowView } from './window';

interface RowProps {
  row: SessionView;
  isActive: boolean;
  /** Where Tab enters the list. */
  isEntry: boolean;
  /** Classes for an open menu or a message dragged over the row. */
  marks: string;
  view: RowView;
}

/**
 * Among thousands of rows only those in sight are drawn. The others keep what is looked for in the page:
 * whose place it is, whether it is open and what is unread there.
 */
const Row = memo(function Row({ row, isActive, isEntry, marks, view }: RowProps) {
  const isTop = Number(row.isTop) > 0;
  return (
    <li
      id={`session-${row.id}`}
      className={classNames(isActive && 'active', isTop && 'is-top', marks)}
      aria-current={isActive || undefined}
      tabIndex={isEntry ? 0 : undefined}
      data-sid={row.id}
      data-from={row.fromId}
      data-to={row.toUid}
    >
      {view === 'light' ? (
        <Badge row={row} />
      ) : (
        <Guard of={row}>
          <SessionItem row={row} isActive={isActive} isNotView={view === 'bare'} />
        </Guard>
      )}
    </li>
  );
});

interface PieceProps {
  rows: readonly SessionView[];
  /** How much to draw of each row; empty if all are out of sight. */
  views: readonly RowView[];
  /** Ids of the conversations that are open, where Tab enters, with an open menu, under a dragged message. */
  active?: string;
  entry?: string;
  marked?: string;
  over?: string;
  /** A message is dragged. */
  isReceiving: boolean;
}

const isSame = (one: unknown, other: unknown): boolean =>
  one === other ||
  (Array.isArray(one) &&
    Array.isArray(other) &&
    one.length === other.length &&
    one.every((item, at) => item === other[at]));

/** Some rows that are drawn anew together, and only when one of them has changed. */
export const ListPiece = memo(
  function ListPiece(props: PieceProps) {
    const { rows, views, active, entry, marked, over, isReceiving } = props;
    // The first rows don't wait for the thousands that nobody sees.
    const isFilled = useDeferredValue(true, views.length > 0);
    const marksOf = (row: SessionView): string =>
      classNames(
        row.id === marked && 'sl-hover',
        isReceiving && canReceive(row) && 'drop-before',
        row.id === over && 'drop-enter',
      );
    return (
      <ul style={{ height: rows.length * ROW_HEIGHT }}>
        {isFilled &&
          rows.map((row, place) => (
            <Row
              // biome-ignore lint/suspicious/noArrayIndexKey: a row that moves up moves no other in the page
              key={place}
              row={row}
              isActive={row.id === active}
              isEntry={row.id === entry}
              marks={marksOf(row)}
              view={views[place] ?? 'light'}
            />
          ))}
      </ul>
    );
  },
  (before, now) =>
    Object.entries(now).every(([name, value]) => isSame(value, Reflect.get(before, name))),
);
