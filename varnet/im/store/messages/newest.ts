import type { MessageRecord, SessionRecord } from '../../../shared/types';
import { text } from '../../../shared/values/read';

/** The fields of a conversation whose newest message this is. */
export function rowWith({ serverId, msg, time }: MessageRecord): Partial<SessionRecord> {
  const updateTime = text(time);
  return {
    msg,
    maxServerId: serverId,
    ...(updateTime && { updateTime, sortWeight: Number(updateTime) }),
  };
}
