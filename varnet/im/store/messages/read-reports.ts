import { outcomeOf, promiseClass } from 'relvo';
import { loginText } from '../../../shared/page';
import type { Rec } from '../../../shared/values/read';
import { io } from '../io';

interface ReadMessage {
  /** Who sent it. */
  uid?: string;
  srv_msg_id?: string;
  msg_order?: string | number;
}

export interface ReadReport {
  sessionId?: string;
  sessionType?: string;
  msgUnreadList?: readonly ReadMessage[];
}

const newBatch = () => ({
  messages: [] as ReadMessage[],
  answer: promiseClass<Rec>(),
  timer: undefined as ReturnType<typeof setTimeout> | undefined,
});

/** Reports are collected until no message has come in sight for this long. */
const QUIET_MS = 2000;
const MOST_REPEATS = 3;

/**
 * Repeats a report that got lost as soon as the user is logged on. Nothing else would: a message is
 * seen for the first time only once, and its sender would take it for unread for ever.
 */
async function tell(uid: string, report: Rec): Promise<Rec> {
  for (let repeats = 0; ; repeats += 1) {
    const answer = await io().single.GoSetMsgReadStatus(report);
    const isHeard = ['done', 'refused'].includes(outcomeOf(answer));
    if (isHeard || repeats === MOST_REPEATS) return answer;
    await io().login.whenLoggedOn();
    if (uid !== loginText('uid')) return answer;
  }
}

/** Tells the server what the user has seen: it tells the senders, and the user's other devices. */
export function readReports() {
  const batches = new Map<string, ReturnType<typeof newBatch>>();

  /** Settles with the answer of the server to the whole batch. */
  function setReadStatus(report: ReadReport): Promise<Rec> | undefined {
    const { sessionId, sessionType, msgUnreadList = [] } = report;
    if (!sessionId || msgUnreadList.length === 0) return undefined;
    const uid = loginText('uid');
    const key = `${uid} ${sessionId}`;
    const batch = batches.get(key) ?? newBatch();
    batches.set(key, batch);
    batch.messages.push(...msgUnreadList);
    clearTimeout(batch.timer);
    batch.timer = setTimeout(async () => {
      batches.delete(key);
      // Another user has logged in meanwhile, who hasn't seen these messages.
      if (uid !== loginText('uid')) return batch.answer.resolve({});
      const { messages: msg_read_list } = batch;
      const told = { from_id: sessionId, conversation_type: sessionType, msg_read_list };
      batch.answer.resolve(await tell(uid, told));
    }, QUIET_MS);
    return batch.answer.promise;
  }

  return { setReadStatus };
}
