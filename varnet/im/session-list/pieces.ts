import type { SessionView } from '../store/views';

export interface Piece {
  key: string;
  /** Place of its first row in the whole list. */
  start: number;
  rows: SessionView[];
}

const ROWS_IN_PIECE = 32;
/** The ends of ids differ most. */
const END = -6;

/** Whether a conversation begins a piece, wherever it stands; about one in so many does. */
function isFirst(id: string): boolean {
  let mixed = 0;
  for (const digit of id.slice(END)) mixed = (mixed * 31 + digit.charCodeAt(0)) % 65_521;
  return mixed % ROWS_IN_PIECE === 0;
}

/**
 * Cuts the list at certain conversations, not at certain places. A row that moves from the end to the top
 * thereby changes the piece that it leaves and the one that it joins, and none of the hundreds between.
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
