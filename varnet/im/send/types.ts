import type { Person, QuoteDraft } from '../../shared/types';

export interface SendRequest {
  /** A conversation that the store knows: `openOrCreateSession` makes one. */
  sessionId: string;
  messageType: string;
  /** What the kind of message is made of, see its `build`. */
  value: unknown;
  at?: readonly Person[];
  quote?: QuoteDraft;
  /** What is uploaded with the message. */
  file?: File;
  /** Shown here only. */
  notToServer?: boolean;
  /**
   * The message had to be prepared first: if the user has scrolled back meanwhile, he stays there.
   */
  isLate?: boolean;
  /** Called before `sendMessages` returns when a rule forbids the message: the words stay the user's. */
  onRefused?(): void;
}

export interface FileRequest {
  sessionId: string;
  /** Pixels of a picture; measured if absent. */
  width?: number;
  height?: number;
  data_no_landing?: boolean;
  isLate?: boolean;
}

/** A message that stands in the conversation and has yet to be sent, or to be sent again. */
export interface Resend {
  sessionId: string;
  serverId: string;
  clientId: string;
  file?: File | null;
  /** Text with pictures. */
  isMixed?: boolean;
}
