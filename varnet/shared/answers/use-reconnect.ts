import { useStable } from 'component-kit/use-stable';
import { useEffect } from 'react';
import { bus } from '../page';

const REBIRTH = 'pellinWebSocketRebirth';

/** Runs the newest `act` whenever the lost connection is back, as long as there is something to mend. */
export function useReconnect(act: () => void, isNeeded = true): void {
  const mend = useStable(act);
  useEffect(() => {
    if (!isNeeded) return;
    // The event brings nothing, and nothing is to be handed on.
    const onReconnect = () => mend();
    bus()?.on(REBIRTH, onReconnect);
    return () => bus()?.off(REBIRTH, onReconnect);
  }, [isNeeded, mend]);
}
