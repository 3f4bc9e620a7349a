import type { StillCounts } from '../../../shared/answers/latest';
import type { SessionRecord } from '../../../shared/types';

/** How to ask about the person, group or app of a conversation. */
export interface InfoStep {
  /** When the server last told it, in seconds; nothing where it has to be asked anyway. */
  toldAt(id: string): number | undefined;
  /** Asks the server. Calls `whenTold` for a person who exists. */
  ask(session: Readonly<SessionRecord>, counts: StillCounts, whenTold: () => void): Promise<void>;
}
