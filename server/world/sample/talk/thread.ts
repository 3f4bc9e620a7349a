import type { Moment } from '../clock';
import type { Piece } from '../pieces';

/** What became of a message after it was sent. */
interface Then {
  /** It answers the message so many lines above. */
  quotes?: number;
  /** The quote is the message itself, as older clients send it. */
  isOldQuote?: true;
  edited?: true;
  recalled?: true;
  /** Accounts that haven't read it; everybody else has. */
  unreadBy?: string[];
  /** Account of who marked it. */
  marked?: string;
  /** Emoji -> the accounts that answered with it. */
  reactions?: Record<string, string[]>;
}

export type Line = [when: Moment, account: string, says: string | Piece, then?: Then];

export interface Thread {
  /** A group, an application, or the account of the other person. */
  with: string;
  /** So many of the newest messages are unread by the sample account. */
  unread?: number;
  lines: Line[];
}
