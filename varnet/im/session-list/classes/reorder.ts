import { useStable } from 'component-kit/use-stable';
import { clamp } from 'lodash-es';
import { type KeyboardEvent, type PointerEvent, useEffect, useState } from 'react';

interface Drag {
  place: number;
  /** Where the pointer was when the row stood at its place of now. */
  y: number;
}

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** Rows of one height that change places by their handles, with the pointer or the arrow keys. */
export function useReorder(
  count: number,
  rowHeight: number,
  onMove: (from: number, to: number) => void,
) {
  const [drag, setDrag] = useState<Drag>();
  const isDragging = drag !== undefined;

  const follow = useStable(({ clientY }: globalThis.PointerEvent) => {
    if (!drag) return;
    const rows = Math.round((clientY - drag.y) / rowHeight);
    const place = clamp(drag.place + rows, 0, count - 1);
    if (place === drag.place) return;
    onMove(drag.place, place);
    setDrag({ place, y: drag.y + (place - drag.place) * rowHeight });
  });

  useEffect(() => {
    if (!isDragging) return;
    const end = () => setDrag(undefined);
    // On the window, since the handle itself changes its place in the page.
    window.addEventListener('pointermove', follow);
    window.addEventListener('pointerup', end);
    window.addEventListener('pointercancel', end);
    return () => {
      window.removeEventListener('pointermove', follow);
      window.removeEventListener('pointerup', end);
      window.removeEventListener('pointercancel', end);
    };
  }, [isDragging, follow]);

  return {
    dragged: drag?.place,
    handle: (place: number) => ({
      onPointerDown: (event: PointerEvent) => {
        event.preventDefault();
        setDrag({ place, y: event.clientY });
      },
      onKeyDown: (event: KeyboardEvent) => {
        const step = STEPS[event.key];
        if (!step) return;
        event.preventDefault();
        const next = clamp(place + step, 0, count - 1);
        if (next !== place) onMove(place, next);
      },
    }),
  };
}
