import { type KeyboardEvent, useCallback, useState } from 'react';

const STEPS: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -8,
  PageDown: 8,
};

interface Cursor {
  /** The number of the row that the keyboard has reached; -1: none. */
  reached: number;
  /** Moves for an arrow key; answers whether it was one. */
  move: (event: KeyboardEvent) => boolean;
  /** Moves the cursor to a row that the mouse has pressed. */
  put: (id: string) => void;
}

/**
 * Leads the keyboard over those rows of a list at which it may stop. It stays with its row when others
 * come in above. Before the first key it stands at the first one, or nowhere; a press of the mouse takes
 * it along, unseen until the next key.
 */
export function useCursor(
  ids: readonly string[],
  stops: readonly number[],
  beginsAtFirst: boolean,
): Cursor {
  const [at, setAt] = useState<{ id?: string; isSeen: boolean }>({ isSeen: true });
  const place = at.id === undefined ? -1 : ids.indexOf(at.id);
  const first = beginsAtFirst ? (stops[0] ?? -1) : -1;
  const current = stops.includes(place) ? place : first;
  const move = ({ key }: KeyboardEvent): boolean => {
    const step = STEPS[key];
    if (step === undefined) return false;
    const next = Math.max(0, Math.min(stops.indexOf(current) + step, stops.length - 1));
    setAt({ id: ids[stops[next] ?? -1], isSeen: true });
    return true;
  };
  const put = useCallback((id: string): void => setAt({ id, isSeen: false }), []);
  return { reached: at.isSeen ? current : -1, move, put };
}
