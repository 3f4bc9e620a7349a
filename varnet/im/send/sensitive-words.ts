import type { Rec } from '../../shared/read';
import type { SensitiveConf, SessionRecord } from '../../shared/types';

export interface WrittenText {
  msgText: string;
  sessionData: SessionRecord;
  /** Milliseconds. */
  time: number;
  /** The client's id of the message. */
  sid: string;
  currLoginInfo: Rec;
}

/** The text as it may be sent. No word is looked for yet. */
export const filterSensitiveWords = ({ msgText }: WrittenText): string => msgText;

export interface Offence {
  uid: string;
  sensitiveConf: SensitiveConf;
  /** Whether the message held such a word. */
  saybad: boolean;
}

/** For how many seconds the user may not write. Nobody is muted yet. */
export const checkSensitivePunishment = (_offence: Offence): number => 0;
