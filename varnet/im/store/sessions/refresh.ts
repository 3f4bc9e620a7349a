import { isResSuccess } from '../../../shared/answer';
import { bus } from '../../../shared/page';
import type { Rec } from '../../../shared/read';
import { NO_SESSION, type SessionQuery } from './sync';

const EVENT = 'updateOnlySessionData';
const DELAY = 50;

/**
 * Fetches conversations that were read or changed on another device, each once for a quick series.
 * `onGone` hears of those that were removed there.
 */
export function refreshOnEvent(
  getOnlySession: (query: SessionQuery) => Promise<Rec>,
  onGone: (id: string) => void,
): () => void {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();

  function refreshSoon({ sessionId: id, type }: SessionQuery): void {
    clearTimeout(timers.get(id));
    const fetch = async (): Promise<void> => {
      timers.delete(id);
      const answer = await getOnlySession({ sessionId: id, type });
      if (isResSuccess(answer, NO_SESSION)) onGone(id);
    };
    timers.set(
      id,
      setTimeout(() => void fetch(), DELAY),
    );
  }

  return () => {
    bus()?.off(EVENT);
    bus()?.on(EVENT, refreshSoon);
  };
}
