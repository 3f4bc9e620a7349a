import { isResSuccess } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { Latest } from '../../../shared/answers/latest';
import { wait } from '../../../shared/answers/wait';
import { firstItem } from '../../../shared/messages/items';
import { strongNotice } from '../../../shared/messages/kinds/strong-notice';
import { loginText } from '../../../shared/page';
import type { Rec } from '../../../shared/values/read';
import { record, text } from '../../../shared/values/read';
import { isLater } from '../ids';
import { io } from '../io';
import type { States } from '../states';
import { NEWEST } from './pull-ranges';
import type { MessagePulls } from './pulls';
import { messagesOf } from './received';
import { untilAnswered } from './until-answered';

/** What a receiver says to a strong notice. */
const ACCEPTED = 1;

/**
 * While the notice's conversation is open, the panel waits this long: the user may be reading the
 * notice there.
 */
const READING_MS = 3000;

interface Answers {
  callIds?: readonly string[];
  status?: number;
  /** The reason; may be empty. */
  content?: string;
}

interface NewNotice extends Rec {
  content: string;
  conversation: { type: string; targeted: string };
  to_users: readonly { uid: string; cid: string }[];
}

/** Messages that wait until each receiver has answered. */
export function strongNotices(
  { message: state, session }: Pick<States, 'message' | 'session'>,
  { fetchMessages }: Pick<MessagePulls, 'fetchMessages'>,
) {
  const change = changes();

  const users = new Latest(() => loginText('uid'));
  /** The same answer may come twice. The author waits for it. */
  const responseCall = (answer: Rec): Promise<Rec> =>
    untilAnswered(() => io().msg.GoResponseCall(answer), users.join());

  /**
   * Each answer changes the message, and what has changed is new to its reader: without this he would accept
   * it again and again.
   */
  const accepted = new Set<string>();
  async function accept(answer: { call_id: string; status: number; content: string }) {
    const key = `${loginText('uid')} ${answer.call_id}`;
    if (accepted.has(key)) return;
    accepted.add(key);
    if (!isResSuccess(await responseCall(answer))) accepted.delete(key);
  }

  /** Whether the notice is among the messages behind the one that was the last before. */
  function isThere({ content, to_users }: NewNotice, answer: Rec, last?: string): boolean {
    const uids = to_users.map(({ uid }) => uid);
    return messagesOf(answer).some(({ serverId, type, msg }) => {
      if (type !== strongNotice.type || msg.u?.uid !== loginText('uid')) return false;
      const { val, receivers } = strongNotice.read(msg);
      const isSame =
        val?.trim() === content.trim() && receivers.every(({ uid }) => uids.includes(uid));
      return isSame && isLater(serverId, last);
    });
  }

  return {
    getCallListOffline: (data?: Rec): Promise<Rec> => io().msg.GoGetCallListOffline(data),
    getCallListMissed: (data?: Rec): Promise<Rec> => io().msg.GoGetCallListMissed(data),
    getCallList: (data: { call_id: string }): Promise<Rec> => io().msg.GoGetCallList(data),
    /** If the answer gets lost, the conversation tells whether the notice is out: nobody is alerted twice. */
    createCall(notice: NewNotice): Promise<Rec> {
      const { type, targeted } = notice.conversation;
      let last: string | undefined;
      const ask = (): Promise<Rec> => {
        last = session.sessionInfo.get(targeted)?.maxServerId;
        return io().msg.GoCreateCall(notice);
      };
      return change(targeted, ask, {
        ask: async () => (await fetchMessages({ type, fromId: targeted, ...NEWEST })) ?? {},
        isDone: (answer) => isThere(notice, answer, last),
      });
    },
    responseCall,

    /** Removes the cards at once, whatever the server answers. */
    responseCalls({ callIds = [], status = ACCEPTED, content = '' }: Answers): void {
      if (callIds.length > 0) globalThis.__zxCallsPanel__?.removeCall({ callIds });
      const answer = status === ACCEPTED ? accept : responseCall;
      for (const call_id of callIds) void answer({ call_id, status, content });
    },

    /** Shows a notice that has arrived over the rest of the window, unless the user has seen it. */
    async addCallItem2Panel(id: string, sessionId: string, type: string): Promise<void> {
      if (session.current === sessionId) await wait(READING_MS);
      const notice = state.messageInfo.get(id);
      if (!notice || notice.isReadByUI) return;
      const { callId, createTime, txt } = firstItem(notice.msg, 'call');
      const { uid, n = '', a = '' } = notice.msg.u ?? {};
      const call_id = text(callId);
      if (!call_id || !uid) return;
      globalThis.__zxCallsPanel__?.addCall({
        call_id,
        uid,
        name: n,
        avatar: a,
        srv_msg_id: id,
        content: text(record(txt).v) ?? '',
        created_at: text(createTime) ?? '',
        conversation: { type, targeted: sessionId },
      });
    },
  };
}
