import { computed } from 'mobx';
import ondrel from 'ondrel';
import { imState, mainState } from '../../shared/page';
import { getAliasById } from '../../shared/records';
import type { MessageBody, MessageSender } from '../../shared/types';

/**
 * The names as one text. It only changes with them, so that rows which have searched it aren't
 * drawn again for anything else.
 */
const lines = (names: readonly (string | undefined)[]): string => `\n${names.join('\n')}\n`;

/** People's names, and the user's aliases for them. */
const people = computed(() => {
  const { userInfo, aliasInfo } = mainState()?.userInfo ?? {};
  const names = [...(userInfo?.values() ?? [])].map(({ name }) => name);
  return lines([...names, ...[...(aliasInfo?.values() ?? [])].map(({ alias }) => alias)]);
});

/** The names of those with whom the user has a conversation; some are known from there alone. */
const peers = computed(() => {
  const sessions = [...(imState()?.session.sessionInfo.values() ?? [])];
  const single = sessions.filter(({ type }) => type === ondrel.CONVERSATION_TYPE_SINGLE);
  return lines(single.map(({ title }) => title));
});

/**
 * Whether an unknown sender uses a name that belongs to somebody known. Until the server has told
 * who he is, he is shown without a name, even if he is only a namesake.
 */
export function isBorrowed({ uid = '', n }: MessageSender): boolean {
  if (!uid || !n || getAliasById(uid) || mainState()?.userInfo.userInfo.has(uid)) return false;
  const isHis = imState()?.session.sessionInfo.get(uid)?.title === n;
  const line = lines([n]);
  return !isHis && (people.get().includes(line) || peers.get().includes(line));
}

/** The parts of a line about a message. In a group it names the writer, unless his name is borrowed. */
export function lineParts(type: string | undefined, msg: MessageBody) {
  const isNameless = type === ondrel.CONVERSATION_TYPE_GROUP && msg.u && isBorrowed(msg.u);
  if (!isNameless) return { sessionType: type, msg };
  return { sessionType: undefined, msg: { ...msg, u: { ...msg.u, n: '' }, user: undefined } };
}
