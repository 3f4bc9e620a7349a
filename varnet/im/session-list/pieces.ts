import type { SessionView } from '../store/views';

export interface Piece {
  key: string;
  /** The index of the first row in the whole list. */
  start: number;
  rows: SessionView[];
}

const ROWS_IN_PIECE = 32;
/** Only the last characters count, where ids differ most. */
const END = -6;

/**
 * Whether a piece begins with this conversation. That depends on its id alone, and holds for one in
 * `ROWS_IN_PIECE`.
 */
function isFirst(id: string): boolean {
  let mixed = 0;
  for (const digit of id.slice(END)) mixed = (mixed * 31 + digit.charCodeAt(0)) % 65_521;
  return mixed % ROWS_IN_PIECE === 0;
}

/**
 * Cuts the list into pieces at certain conversations, not at certain indexes. A row that moves to
 * the top then changes only the piece that it leaves and the one that it joins.
 */
export function piecesOf(rows: readonly SessionView[]): Piece[] {
  const pieces: Piece[] = [];
  let last: Piece | undefined;
  for (const [start, row] of rows.entries()) {
    if (!last || isFirst(row.id)) {
      last = { key: last ? row.id : 'top', start, rows: [] };
      pieces.push(last);
    }
    last.rows.push(row);
  }
  return pieces;
}
