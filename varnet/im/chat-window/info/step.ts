import type { StillCounts } from '../../../shared/answers/latest';
import type { SessionRecord } from '../../../shared/types';

/** How to learn whom conversations of one type are with. */
export interface InfoStep {
  /** When the server last told it, in seconds; nothing where it has to be asked anyway. */
  toldAt(id: string): number | undefined;
  /** Calls `whenTold` for a person who is there. */
  ask(session: Readonly<SessionRecord>, counts: StillCounts, whenTold: () => void): Promise<void>;
}
