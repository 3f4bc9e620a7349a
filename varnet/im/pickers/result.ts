/*
 * Turns the entries chosen in a picker into the answer its caller expects. The request type
 * selects the form, and small converters build each person, department or conversation. An unknown
 * type gets the entries back untouched.
 */
import type { SelectionEntry } from 'component-kit';
import type { Rec } from '../../shared/values/read';
import { conversationTypeOf, isDept } from './chosen';

const personOf = ({ key, name, avatar, account }: SelectionEntry) => ({
  emplId: key,
  name,
  avatar: avatar ?? '',
  account,
});

const departmentOf = ({ key, name, path }: SelectionEntry) => ({
  name,
  departmentId: key,
  userCount: path?.[0]?.childrenNumber ?? 0,
});

function conversationOf(entry: SelectionEntry): Rec[] {
  const { key, name, avatar, account } = entry;
  if (isDept(entry)) return [{ id: key, name, type: 'dept' }];
  const type = conversationTypeOf(entry);
  // An entry without a conversation type yields an empty array, which flatMap drops.
  return type ? [{ chatId: key, title: name, avatarUrl: avatar, type, account }] : [];
}

const peopleOf = (chosen: readonly SelectionEntry[]) =>
  chosen.filter((entry) => conversationTypeOf(entry) === '1').map(personOf);

/** What was chosen, in the form that the caller asked for. */
export function resultOf(type: string, chosen: readonly SelectionEntry[]): Rec {
  if (type === 'user') return { users: peopleOf(chosen) };
  if (type === 'userAndDept') {
    return { users: peopleOf(chosen), departments: chosen.filter(isDept).map(departmentOf) };
  }
  if (type !== 'conversation') return { selectedList: chosen };
  const conversations = chosen.flatMap(conversationOf);
  // The first conversation's fields are also laid out at the top level, for callers that read a
  // single choice.
  return { ...conversations[0], conversations };
}
