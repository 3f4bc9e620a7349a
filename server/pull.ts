import type { Call } from './handler';
import { type Fields, number, text } from './wire/fields';
import { between, type Conversation, type Message } from './world/messages';
import { readableSince } from './world/reading';

const OLDER = '2';
const LONGEST_PAGE = 500;

/** An id as a bound; clients write an open end as 0, as -1 or not at all. */
const bound = (value: unknown) => (/^[1-9]\d*$/.test(text(value)) ? text(value) : '');

/**
 * The page that a pull asks for, oldest message first: the newest messages of a range, or its oldest
 * ones. Both ends belong to the range, so a client that asks on always gets the message that it
 * names, and a page that holds nothing else is the last.
 */
export function pulledPage(
  { world, me }: Call,
  conversation: Conversation,
  input: Fields,
  isWanted: (message: Message) => boolean = () => true,
): Message[] {
  const isOlder = text(input.sync_type) === OLDER;
  const limit = Math.min(LONGEST_PAGE, Math.max(1, number(input.limit, 20)));
  const start = bound(input.srv_msg_id_start);
  const end = bound(input.srv_msg_id_end);
  // Clients that load older messages of a group name the newest one as `srv_msg_id_start`.
  const isFromStart = isOlder && start && !end;
  const range = isFromStart ? between(conversation, '', start) : between(conversation, start, end);
  const since = readableSince(world, me.uid, conversation);
  const found = range.filter((message) => message.time >= since && isWanted(message));
  return isOlder ? found.slice(-limit) : found.slice(0, limit);
}
