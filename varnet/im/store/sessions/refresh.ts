import { bus } from '../../../shared/page';
import type { SessionQuery } from './sync';

const EVENT = 'updateOnlySessionData';
const DELAY = 50;

/** Fetches conversations that were read or changed on another device, each once for a quick series. */
export function refreshOnEvent(fetch: (query: SessionQuery) => Promise<void>): () => void {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();

  function refreshSoon(query: SessionQuery): void {
    const { sessionId: id } = query;
    clearTimeout(timers.get(id));
    const run = (): void => {
      timers.delete(id);
      void fetch(query);
    };
    timers.set(id, setTimeout(run, DELAY));
  }

  return () => {
    bus()?.off(EVENT);
    bus()?.on(EVENT, refreshSoon);
  };
}
