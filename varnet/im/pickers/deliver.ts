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

/** What whoever asks for a delivery, and the delivery itself, tell each other. */
export interface Delivery {
  /** Some conversation has taken some message. */
  isSent: boolean;
  /** The user has left: what hasn't gone yet stays here. */
  isOver: boolean;
}

/**
 * Sends messages to conversations, to each in their order, and says which it couldn't open. The messages
 * themselves show there how they go, also without a link: nobody has to wait for that here.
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
