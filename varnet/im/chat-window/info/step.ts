import type { StillCounts } from '../../../shared/latest';
import type { SessionRecord } from '../../../shared/types';

/** How to learn whom conversations of one type are with. */
export interface InfoStep {
  /** When the server last told it, in seconds; nothing where it has to be asked anyway. */
  toldAt(id: string): number | undefined;
  ask(session: Readonly<SessionRecord>, counts: StillCounts): Promise<void>;
  /** It was opened, and nothing had to be asked. */
  opened?(session: Readonly<SessionRecord>): void;
}
