import { useEffect, useRef } from 'react';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { mentionedIn } from '../../../shared/messages/html/mentions';
import { store } from '../../store';
import type { BubbleProps } from '../item';

/** Asks who of the people that an own message mentions has read it, again when it mentions others, and after a break. */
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
  useReconnect(
    () =>
      sessionData &&
      void store.action.message.loadAtMsgReadUids({ data, sessionData, isCollection }, true),
    mentionedIn(data.msg).length > 0,
  );
}
