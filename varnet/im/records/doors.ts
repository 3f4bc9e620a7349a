import type { MessageBody, MessageRecord, SessionRecord } from '../../shared/types';

type Kept = Readonly<Pick<MessageRecord, 'msg'> & Partial<MessageRecord>>;

interface RecordDoors {
  /** Keeps messages as one favourite; answers whether the server has it. */
  addCollection?(request: {
    sessionData: Readonly<Pick<SessionRecord, 'id' | 'type'>>;
    msgsData: readonly Kept[];
  }): Promise<boolean | undefined>;
  /** Shows messages as a document that can be saved. */
  exportMessages?(request: {
    title: string;
    msgs: readonly { fromId?: string; time?: number | string; msg: MessageBody }[];
  }): void;
}

/** What keeps messages beside their conversation. Nothing leads to a part that isn't there. */
export const records: RecordDoors = {};
