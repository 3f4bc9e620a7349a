const STEPS: Record<string, (reached: number, count: number) => number> = {
  ArrowDown: (reached, count) => (reached + 1) % count,
  ArrowUp: (reached, count) => (reached <= 0 ? count : reached) - 1,
  Home: () => 0,
  End: (_reached, count) => count - 1,
};

type Key = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey'>;

/**
 * The row of a menu that a key leads to from the reached one (-1: none yet): by the arrows, Home and
 * End, or by the first letter of its text. Nothing for any other key.
 */
export function rowByKey<Row extends Element>(
  { key, altKey, ctrlKey, metaKey }: Key,
  rows: readonly Row[],
  reached: number,
): Row | undefined {
  const step = STEPS[key];
  if (step) return rows[step(reached, rows.length)];
  if (key.length !== 1 || key === ' ' || altKey || ctrlKey || metaKey) return undefined;
  const letter = key.toLowerCase();
  const startsWithIt = (row: Row) => row.textContent.trim().toLowerCase().startsWith(letter);
  return [...rows.slice(reached + 1), ...rows.slice(0, reached + 1)].find(startsWithIt);
}

/**
 * As the `onMouseMove` of a menu in which the keys have reached a row: the one under the pointer takes its place, so that
 * there is one for both.
 */
export function reachByPointer({ target }: { target: EventTarget }): void {
  const row = target instanceof Element && target.closest<HTMLElement>('[role=menuitem]');
  const reached = document.activeElement;
  if (!row || row === reached || !reached?.matches('[role=menuitem]')) return;
  if (!row.matches('.disable, .disabled')) row.focus({ preventScroll: true });
}
