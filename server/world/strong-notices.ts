import type { Conversation, Message } from './messages';
import { perWorld } from './per-user';
import type { User } from './world';

export const ACCEPTED = '1';
export const REFUSED = '2';
export const NO_ANSWER = '3';

/** A notice that its receivers have to answer. */
export interface Notice {
  id: string;
  sender: User;
  content: string;
  conversation: Conversation;
  message: Message;
  /** User id -> answer; empty while there is none. */
  answers: Map<string, string>;
}

export const noticesOf = perWorld(() => new Map<string, Notice>());
