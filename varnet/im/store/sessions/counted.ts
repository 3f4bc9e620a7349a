import ondrel from 'ondrel';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { isLater, latest } from '../ids';
import { io } from '../io';

/** So often in a row somebody may write between the count and the newest message. */
const MOST_TRIES = 3;

/**
 * Asks for one conversation. Between two people the server tells how many messages wait, and then which is the
 * newest: one that comes in between isn't counted. It is known from then on, and the count is asked for again.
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
