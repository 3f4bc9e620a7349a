import type { Conversation } from './messages';

/** Message ids with the user who put them there; a conversation has one stuck message at a time. */
export const stuckIn = new WeakMap<Conversation, Map<string, string>>();
