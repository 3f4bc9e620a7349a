import { front, takesText } from 'component-kit/front';
import { useStable } from 'component-kit/use-stable';
import { useEffect, useRef } from 'react';
import { isShown } from '../../widgets/in-view';

/** Whether the user is busy elsewhere: in what lies in front of the app, or in a field that he sees. */
export function isBusy(app: Element): boolean {
  const { activeElement: current } = document;
  return !front.isFree(app) || (current !== null && takesText(current) && isShown(current));
}

/**
 * Gives an app the keys when the user opens it: no app may take them by itself. Answers what to call
 * whenever its frame has loaded a page.
 */
export function useAppKeys(app: HTMLElement | undefined, isInFront: boolean): () => void {
  const isWaiting = useRef(false);
  const hand = useStable(() => {
    if (!app) return;
    // A page from another site runs in a new process, which doesn't know that its frame has the
    // focus.
    const hasThem = document.activeElement === app;
    if (hasThem) app.blur();
    if (hasThem || (isWaiting.current && !isBusy(app))) app.focus({ preventScroll: true });
    isWaiting.current = false;
  });
  useEffect(() => {
    isWaiting.current = isInFront;
    // An app that already runs gets the focus now, a new one with its first page.
    if (isInFront) hand();
  }, [isInFront, hand]);
  return hand;
}
