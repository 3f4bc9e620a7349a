import { castArray } from 'lodash-es';
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { getCurrTs } from '../../../shared/shared-utils';
import type { Rec } from '../../../shared/values/read';
import { io } from '../io';

export interface RecordSearch {
  sessionId: string;
  sessionType?: string;
  offset?: number;
  size?: number;
  /** Type codes; absent for all types. */
  msgType?: string | readonly string[] | null;
  /** The message from which to go on. */
  msgId?: string;
  dir?: 'up' | 'down';
  keyword?: string;
  /** User ids, joined by commas. */
  fromUid?: string;
  /** Seconds. */
  startTime?: number | null;
  finishTime?: number | null;
  /** For callers who show no pictures of the senders. */
  dontReqAvatarUrl?: boolean;
}

const UNREACHED = -2;

/** Finds messages of a conversation on the server. Always answers. */
export async function search(options: RecordSearch): Promise<Rec> {
  const { sessionId, sessionType = ondrel.CONVERSATION_TYPE_SINGLE } = options;
  const { offset = 0, size = 1, keyword = '', dir = 'down', msgId, fromUid } = options;
  const isSingle = sessionType === ondrel.CONVERSATION_TYPE_SINGLE;
  const request = {
    size,
    from: offset,
    keyword: keyword.trim(),
    svr_msg_id: msgId,
    up: String(dir === 'up'),
    msg_type: castArray(options.msgType ?? []).join(),
    search_all_url: true,
    ...(fromUid && { from_uid: fromUid }),
    start_time: options.startTime || 0,
    finish_time: options.finishTime || getCurrTs(),
    ...(options.dontReqAvatarUrl && { dontReqAvatarUrl: true }),
  };
  try {
    const { GoSearchSingleMsg, GoSearchGroupMsg } = io().search;
    return await (isSingle
      ? GoSearchSingleMsg({ ...request, to_uid: sessionId })
      : GoSearchGroupMsg({ ...request, gid: sessionId }));
  } catch (error) {
    console.warn(error);
    return { err_code: UNREACHED, err_msg: getText('records.unreached', '网络或服务端异常') };
  }
}
