import type { SelectionEntry } from 'component-kit';
import { codeOf, isResSuccess } from '../../shared/answers/answer';
import { getText } from '../../shared/lang';
import { listed } from '../../shared/lang/punctuation';
import type { Outgoing } from '../../shared/messages';
import { toast } from '../../shared/widgets/toast';
import { openOrCreateSession } from '../opener';
import { NO_CONTACT } from '../opener/request';
import { sendMessages } from '../send';
import { conversationTypeOf } from './chosen';

const TIP_SECONDS = 3;

interface Target {
  sessionId: string;
  type?: string;
  title?: string;
}

/** The conversation with what was chosen. */
export const targetOf = (entry: SelectionEntry): Target => ({
  sessionId: entry.key,
  title: entry.name,
  type: conversationTypeOf(entry) ?? '1',
});

/** What `deliver` and its caller tell each other while messages are sent. */
export interface Delivery {
  /** Set by `deliver` once a conversation has taken a message. */
  isSent: boolean;
  /**
   * Set by the caller when the user closes the dialog: messages that haven't been sent yet aren't
   * sent any more.
   */
  isOver: boolean;
}

/**
 * Sends messages to conversations, in their order, and tells the user which conversations couldn't
 * be opened. Doesn't wait for the server's answers: each message shows in its conversation how it
 * went.
 */
export async function deliver(
  targets: readonly Target[],
  messages: readonly Outgoing[],
  delivery: Delivery = { isSent: false, isOver: false },
): Promise<void> {
  const missed: string[] = [];
  const deliverTo = async ({ sessionId, type, title = sessionId }: Target): Promise<void> => {
    const request = { sessionId, type, data: { title }, openSession: false };
    const opened = await openOrCreateSession(request);
    if (delivery.isOver) return;
    if (!isResSuccess(opened)) {
      // Without an answer, the user was told or asked something already.
      if (opened && codeOf(opened) !== NO_CONTACT) missed.push(title);
      return;
    }
    for (const message of messages) {
      let isTaken = true;
      const onRefused = () => {
        isTaken = false;
      };
      void sendMessages({ sessionId, ...message, onRefused });
      delivery.isSent ||= isTaken;
    }
  };
  await Promise.all(targets.map(deliverTo));
  if (missed.length === 0) return;
  const content = getText('messageForward.missed', '未能发送给：{text}', { text: listed(missed) });
  toast.warning({ content, duration: TIP_SECONDS });
}
