/*
 * Translates between the conference server's ids and the users in the store, with the uid as the
 * link. A stream leads to its owner's pid, the pid to a uid through the client's info, and the uid
 * to the stored user. Nothing is cached, so each call sees the room as it is, and without a client
 * the room lookups give undefined.
 */
import { store } from '../../store';
import type { Participant } from '../../store/meetings';
import type { MediaSession } from './session';

export interface RoomPerson extends Participant {
  /** The id on the conference server. */
  pid: string;
}

/** Who is who: the conference server has ids of its own for the people in a room. */
export function people(session: MediaSession) {
  const getImUserInfoByUid = (uid: string): Participant | undefined =>
    store.state.conference.users.find((user) => user.uid === uid);

  const uidOf = (pid: string): string | undefined => {
    const info = session._client?.info;
    if (!info) return undefined;
    return [info.self, ...info.participants].find(({ id }) => id === pid)?.userId;
  };

  const getUserInfoByPid = (pid: string): RoomPerson | undefined => {
    const uid = uidOf(pid);
    // uid and pid come last, so somebody in the room whom the store doesn't know yet still gets
    // both.
    return uid ? { ...getImUserInfoByUid(uid), uid, pid } : undefined;
  };

  const getSelfInfo = (): RoomPerson | undefined => {
    const self = session._client?.info?.self;
    return self && { ...getImUserInfoByUid(self.userId), uid: self.userId, pid: self.id };
  };

  return {
    getImUserInfoByUid,
    uidOf,
    getUserInfoByPid,
    getSelfInfo,
    /** Who publishes this stream. */
    getUserInfoBySid(streamId: string): RoomPerson | undefined {
      const stream = session._client?.info?.remoteStreams.find(({ id }) => id === streamId);
      return stream && getUserInfoByPid(stream.origin);
    },
  };
}

export type People = ReturnType<typeof people>;
