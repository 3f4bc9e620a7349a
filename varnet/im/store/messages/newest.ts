import type { MessageRecord, SessionRecord } from '../../../shared/types';
import { text } from '../../../shared/values/read';

/** What the list shows of a conversation once it has this newest message. */
export function rowWith({ serverId, msg, time }: MessageRecord): Partial<SessionRecord> {
  const updateTime = text(time);
  return {
    msg,
    maxServerId: serverId,
    ...(updateTime && { updateTime, sortWeight: Number(updateTime) }),
  };
}
