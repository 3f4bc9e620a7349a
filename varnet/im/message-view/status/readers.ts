import { sortBy } from 'lodash-es';
import { loginText, mainState } from '../../../shared/page';
import { store } from '../../store';
import type { MessageConversation, MessageData } from '../item';

/** A person who has received the message. */
export interface ReadListEntry {
  uid: string;
  /** Whether the message mentions this person. */
  isAt?: boolean;
  /** Whether the user follows this person. */
  isFollow?: boolean;
  name?: string;
  avatar?: string;
}

export interface Readers {
  readList: ReadListEntry[];
  unreadList: ReadListEntry[];
}

/** The mentioned people first, then the followed ones, then all others, each in their own order. */
export function inOrderOfInterest(
  uids: readonly string[],
  mentioned: readonly string[],
  followed: readonly string[],
): ReadListEntry[] {
  const places = new Map([...new Set([...mentioned, ...followed])].map((uid, at) => [uid, at]));
  return sortBy(uids, (uid) => places.get(uid) ?? places.size).map((uid) => ({
    uid,
    isAt: mentioned.includes(uid),
    isFollow: followed.includes(uid),
  }));
}

/** Who has read a message and who hasn't, without the user himself. */
export async function findReaders(
  { serverId = '', msg }: MessageData,
  { id }: MessageConversation,
): Promise<Readers> {
  const { read, unread } = await store.action.message.getReadUids(id, serverId);
  const mentioned = (msg.at ?? msg.client_at ?? []).flatMap(({ uid }) => uid ?? []);
  const followed = [...(mainState()?.msgTrain.followUsers.keys() ?? [])];
  const own = loginText('uid');
  const sorted = (uids: string[]) =>
    inOrderOfInterest(
      uids.filter((uid) => uid !== own),
      mentioned,
      followed,
    );
  return { readList: sorted(read), unreadList: sorted(unread) };
}
