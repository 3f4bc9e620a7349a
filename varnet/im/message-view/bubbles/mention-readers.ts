import { useEffect, useRef } from 'react';
import { store } from '../../store';
import type { BubbleProps } from '../item';

/** Asks who of the people that an own message mentions has read it, and again when it mentions others. */
export function useMentionReaders({ data, sessionData, isCollection }: BubbleProps): void {
  const shown = useRef<BubbleProps['data']>(undefined);
  useEffect(() => {
    const before = shown.current;
    shown.current = data;
    if (!sessionData) return;
    const { loadAtMsgReadUids, loadAtMsgReadUidsByPNProps } = store.action.message;
    const next = { data, sessionData, isCollection };
    if (before) loadAtMsgReadUidsByPNProps({ ...next, data: before }, next);
    else void loadAtMsgReadUids(next);
  }, [data, sessionData, isCollection]);
}
