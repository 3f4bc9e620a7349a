import { uniqBy } from 'lodash-es';
import { list, record, text } from '../../../shared/values/read';
import { USER_STATUS_CALLING } from './constants';
import type { MeetingPerson, Participant } from './state';

export function readPerson(value: unknown): MeetingPerson | null {
  const { uid, name, avatar_url } = record(value);
  const id = text(uid);
  return id ? { uid: id, name: text(name), avatar_url: text(avatar_url) } : null;
}

/**
 * Fields of a person that the messaging server tells. Who shares a screen isn't among them: only
 * the room's streams tell that.
 */
const TEXTS = [
  'name',
  'avatar_url',
  'avatar',
  'room_id',
  'stream_id',
  'status',
  'type',
  'dev_type',
  'mic',
  'camera',
  'inviter',
] as const;

function readParticipant(value: unknown): Participant[] {
  const given = record(value);
  const uid = text(given.uid);
  if (!uid) return [];
  // Missing and empty fields are left out, so that they don't erase what is known.
  const fields = TEXTS.flatMap((name) => {
    const found = text(given[name]);
    return found ? [[name, found]] : [];
  });
  const inviter = readPerson(given.inviter_info);
  return [{ uid, ...Object.fromEntries(fields), ...(inviter && { inviter_info: inviter }) }];
}

export const readParticipants = (value: unknown): Participant[] =>
  list(value).flatMap(readParticipant);

/**
 * Merges incoming people into the held list, field by field. A person in another room counts as
 * busy.
 */
export function mergeConferenceUsers(
  held: readonly Participant[],
  incoming: readonly Participant[],
  roomId?: string | null,
): Participant[] {
  const byUid = new Map(uniqBy(held, 'uid').map((user) => [user.uid, user]));
  for (const user of incoming) {
    const isElsewhere = Boolean(roomId) && user.room_id !== roomId;
    const status = isElsewhere ? { status: USER_STATUS_CALLING } : {};
    byUid.set(user.uid, { ...byUid.get(user.uid), ...user, ...status });
  }
  return [...byUid.values()];
}
