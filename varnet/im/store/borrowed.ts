import { computed } from 'mobx';
import ondrel from 'ondrel';
import { imState, mainState } from '../../shared/page';
import { getAliasById } from '../../shared/records';
import type { MessageBody, MessageSender } from '../../shared/types';

/** As one text, which stays the same while they change otherwise: rows that have looked into it aren't drawn again. */
const lines = (names: readonly (string | undefined)[]): string => `\n${names.join('\n')}\n`;

/** What people are called, and what the user calls them. */
const people = computed(() => {
  const { userInfo, aliasInfo } = mainState()?.userInfo ?? {};
  const names = [...(userInfo?.values() ?? [])].map(({ name }) => name);
  return lines([...names, ...[...(aliasInfo?.values() ?? [])].map(({ alias }) => alias)]);
});

/** Of some of them the list of conversations alone knows. */
const peers = computed(() => {
  const sessions = [...(imState()?.session.sessionInfo.values() ?? [])];
  const single = sessions.filter(({ type }) => type === ondrel.CONVERSATION_TYPE_SINGLE);
  return lines(single.map(({ title }) => title));
});

/**
 * Whether somebody whom nobody here knows yet writes under a name that another bears. Until the server has told who
 * he is he has none: a namesake waits as long.
 */
export function isBorrowed({ uid = '', n }: MessageSender): boolean {
  if (!uid || !n || getAliasById(uid) || mainState()?.userInfo.userInfo.has(uid)) return false;
  const isHis = imState()?.session.sessionInfo.get(uid)?.title === n;
  const line = lines([n]);
  return !isHis && (people.get().includes(line) || peers.get().includes(line));
}

/** What a line about a message is made of: in a group it names the writer, unless he has borrowed his name. */
export function lineParts(type: string | undefined, msg: MessageBody) {
  const isNameless = type === ondrel.CONVERSATION_TYPE_GROUP && msg.u && isBorrowed(msg.u);
  if (!isNameless) return { sessionType: type, msg };
  return { sessionType: undefined, msg: { ...msg, u: { ...msg.u, n: '' }, user: undefined } };
}
