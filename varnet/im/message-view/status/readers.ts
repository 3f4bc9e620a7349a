import { sortBy } from 'lodash-es';
import { loginText, mainState } from '../../../shared/page';
import { store } from '../../store';
import type { MessageConversation, MessageData } from '../item';

/** Somebody who has received a message. */
export interface ReadListEntry {
  uid: string;
  /** The message mentions this person. */
  isAt?: boolean;
  /** The user specially follows this person. */
  isFollow?: boolean;
  name?: string;
  avatar?: string;
}

export interface Readers {
  readList: ReadListEntry[];
  unreadList: ReadListEntry[];
}

/** First the mentioned, then the followed, each in their own order; then everybody else as they come. */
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

/** Who has seen a message, and who hasn't; the user counts as neither. */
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
