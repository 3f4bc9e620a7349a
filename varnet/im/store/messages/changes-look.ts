import { isResSuccess } from '../../../shared/answers/answer';
import type { Lookup } from '../../../shared/answers/changes';
import type { MessageBody } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { OLDER } from './pull-ranges';
import type { MessagePulls } from './pulls';
import { messagesOf } from './received';
import type { MessageRecords } from './records';
import type { MessagePlace } from './state';
import type { MessageWindows } from './windows';

interface LookParts {
  records: MessageRecords;
  windows: MessageWindows;
  pulls: Pick<MessagePulls, 'fetchMessages'>;
}

/** The server's code for a message that it doesn't have. */
const NOTHING_THERE = '99';

/** There is no body when the server didn't answer, or has no such message. */
export interface Found {
  answer: Rec;
  msg?: MessageBody;
}

/**
 * Fetches what a message says now, and shows it: for callers who don't know whether their change
 * has arrived.
 */
export const looking =
  ({ records, windows, pulls }: LookParts) =>
  async ({ sessionId, type, id }: MessagePlace): Promise<Found> => {
    const page = { type, fromId: sessionId, pullType: OLDER, start: id, limit: 1 };
    const answer = (await pulls.fetchMessages(page)) ?? {};
    if (!isResSuccess(answer)) return { answer };
    const found = messagesOf(answer).find(({ serverId }) => serverId === id);
    if (!found) return { answer: { res: { err_code: NOTHING_THERE, err_msg: '消息已不存在' } } };
    const { msg } = found;
    records.mergeMsgInfo(id, { type: found.type, msg });
    windows.updateSesMsg(sessionId, id, msg);
    return { answer, msg };
  };

export type LookAt = ReturnType<typeof looking>;

/** Whether a change is done, as the message tells. */
export const byMessage = (
  look: LookAt,
  place: MessagePlace,
  isDone: (msg: MessageBody) => boolean,
): Lookup => ({
  async ask() {
    const { answer, msg } = await look(place);
    return { ...answer, isDone: msg !== undefined && isDone(msg) };
  },
  isDone: (answer) => answer.isDone === true,
});
