import type { SelectionEntry } from 'component-kit';
import ondrel from 'ondrel';
import { list, record, table, text } from '../../shared/values/read';

const { CONVERSATION_TYPE_SINGLE, CONVERSATION_TYPE_GROUP, CONVERSATION_TYPE_APP } = ondrel;

/**
 * The kind of a chosen entry: person, group, department. For recent chats it stands one level
 * deeper in the path.
 */
function itemTypeOf({ path }: SelectionEntry): string | undefined {
  const first = record(path?.[0]);
  return text(first.itemType) ?? text(record(list(first.path)[0]).itemType);
}

const CONVERSATIONS = table({
  user: CONVERSATION_TYPE_SINGLE,
  cloudUser: CONVERSATION_TYPE_SINGLE,
  // Members of a group are people, whose keys are theirs and not the group's.
  groupUser: CONVERSATION_TYPE_SINGLE,
  account: CONVERSATION_TYPE_SINGLE,
  group: CONVERSATION_TYPE_GROUP,
  cloudGroup: CONVERSATION_TYPE_GROUP,
  internalGroup: CONVERSATION_TYPE_GROUP,
  app: CONVERSATION_TYPE_APP,
});

/** The type of the conversation with what was chosen; a department has none. */
export const conversationTypeOf = (entry: SelectionEntry): string | undefined =>
  CONVERSATIONS[itemTypeOf(entry) ?? ''];

export const isDept = (entry: SelectionEntry): boolean =>
  ['dept', 'user-dept'].includes(itemTypeOf(entry) ?? '');

const PEOPLE = ['user', 'cloudUser', 'groupUser'];

/** Who is to join a group: people one by one, and whole departments. */
export const membersOf = (chosen: readonly SelectionEntry[]) => ({
  dids: chosen.filter(isDept).map(({ key }) => key),
  members: chosen.filter((entry) => PEOPLE.includes(itemTypeOf(entry) ?? '')).map(({ key }) => key),
});
