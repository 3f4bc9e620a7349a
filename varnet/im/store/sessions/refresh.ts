import { bus } from '../../../shared/page';
import { record, text } from '../../../shared/read';
import type { SessionQuery } from './sync';

const EVENT = 'updateOnlySessionData';
const DELAY = 50;

/** Fetches conversations that were read or changed on another device, each once for a quick series. */
export function refreshOnEvent(getOnlySession: (query: SessionQuery) => unknown): () => void {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();

  function refreshSoon(payload: unknown): void {
    const { sessionId, type } = record(payload);
    const id = text(sessionId);
    if (!id) return;
    clearTimeout(timers.get(id));
    const fetch = (): void => {
      timers.delete(id);
      void getOnlySession({ sessionId: id, type: text(type) });
    };
    timers.set(id, setTimeout(fetch, DELAY));
  }

  return () => {
    bus()?.off(EVENT);
    bus()?.on(EVENT, refreshSoon);
  };
}
