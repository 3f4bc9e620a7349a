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
  /** Whether Tab enters the list at this row. */
  isEntry: boolean;
  /** Classes for an open menu or a message dragged over the row. */
  marks: string;
  view: RowView;
}

/**
 * A row of the list. Out of sight it only has its attributes and its badge, which other code looks
 * for in the page: there may be thousands.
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
  /**
   * Ids of special rows: the open conversation, where Tab enters, with an open menu, and under a
   * dragged message.
   */
  active?: string;
  entry?: string;
  marked?: string;
  over?: string;
  /** Whether a message is being dragged. */
  isReceiving: boolean;
}

const isSame = (one: unknown, other: unknown): boolean =>
  one === other ||
  (Array.isArray(one) &&
    Array.isArray(other) &&
    one.length === other.length &&
    one.every((item, at) => item === other[at]));

/** A part of the list, which is drawn again only when one of its rows has changed. */
export const ListPiece = memo(
  function ListPiece(props: PieceProps) {
    const { rows, views, active, entry, marked, over, isReceiving } = props;
    // Rows out of sight are drawn later, so that the first ones needn't wait for thousands.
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
