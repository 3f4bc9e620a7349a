import { useStable } from 'component-kit/use-stable';
import { useEffect, useRef } from 'react';

const TEXT_FIELD = 'input, textarea, [contenteditable]';

/** Whether the user is busy in front of the app: in a dialog, or in a field that nothing covers. */
function isBusy(app: Element): boolean {
  const { activeElement: current } = document;
  const layer = current?.closest('[role=dialog], [role=menu]');
  if (layer) return !layer.contains(app);
  if (!current?.matches(TEXT_FIELD)) return false;
  const { x, y, width, height } = current.getBoundingClientRect();
  return current.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

/**
 * Gives an app the keys when the user opens it: no app may take them by itself. Answers what to call
 * whenever its frame has loaded a page.
 */
export function useAppKeys(app: HTMLElement | undefined, isInFront: boolean): () => void {
  const isWaiting = useRef(false);
  const hand = useStable(() => {
    if (!app) return;
    // A page of another site comes with a process of its own, which doesn't know that it has the focus.
    const hasThem = document.activeElement === app;
    if (hasThem) app.blur();
    if (hasThem || (isWaiting.current && !isBusy(app))) app.focus({ preventScroll: true });
    isWaiting.current = false;
  });
  useEffect(() => {
    isWaiting.current = isInFront;
    // One that was there already; else it is its first page that gets them.
    if (isInFront) hand();
  }, [isInFront, hand]);
  return hand;
}
