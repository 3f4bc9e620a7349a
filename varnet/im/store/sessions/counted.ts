import ondrel from 'ondrel';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { isLater, latest } from '../ids';
import { io } from '../io';

/**
 * The client gives up after this many tries in which somebody wrote between the count and the
 * newest message.
 */
const MOST_TRIES = 3;

/**
 * Asks for one conversation. For a chat of two, the server first counts the unread messages, and
 * then reads the newest one: if that came in between, it isn't counted, and the conversation is
 * asked for again.
 */
export async function askCounted(
  chat_id: string,
  knownId: () => string | undefined,
): Promise<{ answer: Rec; isCounted: boolean }> {
  let newest = '0';
  for (let tries = 1; ; tries += 1) {
    const known = latest(newest, knownId());
    const answer: Rec = await io().sessionList.GoSyncSession({ chat_id });
    const { conversation_type, msg } = record(answer.datas);
    newest = text(record(list(msg)[0]).srv_msg_id) || '0';
    const isSingle = text(conversation_type) === ondrel.CONVERSATION_TYPE_SINGLE;
    const isCounted = !isSingle || !isLater(newest, known);
    if (isCounted || tries === MOST_TRIES) return { answer, isCounted };
  }
}
