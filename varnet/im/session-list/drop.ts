/*
 * Lets a message that is being dragged be dropped on a row of the session list and, once
 * confirmed, sends it to that conversation. What is dragged is read from the main state and not
 * from the drag event; `rowAt`, given by the caller, tells which row an event belongs to. `over`
 * holds the id of the row that would take the message.
 */
import { useStable } from 'component-kit/use-stable';
import ondrel from 'ondrel';
import { type DragEvent, useState } from 'react';
import { getText } from '../../shared/lang';
import { mainState } from '../../shared/page';
import { foldGroupId } from '../../shared/records';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { sendMessages } from '../send';
import type { SessionView } from '../store/views';

const RECEIVERS: readonly string[] = [
  ondrel.CONVERSATION_TYPE_SINGLE,
  ondrel.CONVERSATION_TYPE_GROUP,
];

/** People and groups can be handed a message. */
export const canReceive = ({ id, type = '' }: SessionView): boolean =>
  RECEIVERS.includes(type) && id !== foldGroupId;

const isDragging = (): boolean => Boolean(mainState()?.mainInfo.dragMsgData);

async function forward(sessionId: string): Promise<void> {
  // By the time of the answer nothing is dragged any more.
  const message = mainState()?.mainInfo.dragMsgData;
  if (!message) return;
  const answer = await confirmDialog({
    title: getText('sessionList.forward.title', '转发消息'),
    content: getText('sessionList.forward.content', '确定转发消息到当前聊天会话中吗？'),
  });
  if (answer === 'enter') void sendMessages({ sessionId, ...message });
}

/** A message that is dragged onto a conversation is forwarded there. */
export function useDrop(rowAt: (event: DragEvent) => SessionView | undefined) {
  const [over, enter] = useState<string>();
  const receiverAt = (event: DragEvent): string | undefined => {
    const row = isDragging() ? rowAt(event) : undefined;
    // Undefined if no message is dragged, no row is hit or the row can't receive.
    return row && canReceive(row) ? row.id : undefined;
  };
  return {
    isDragging: isDragging(),
    over,
    events: {
      onDragOver: useStable((event: DragEvent) => {
        const id = receiverAt(event);
        // Browsers allow a drop only where dragover was cancelled, so other rows refuse it.
        if (id) event.preventDefault();
        enter(id);
      }),
      onDragLeave: useStable((event: DragEvent) => {
        const { currentTarget, relatedTarget } = event;
        // Leaving one child for another also fires dragleave. Only a target outside the list
        // clears the mark; null, as when the pointer leaves the window, counts as outside.
        if (!currentTarget.contains(relatedTarget as Node | null)) enter(undefined);
      }),
      onDrop: useStable((event: DragEvent) => {
        const id = receiverAt(event);
        // A drop isn't followed by dragleave, so the mark is cleared here, even if nothing can be
        // sent.
        enter(undefined);
        if (!id) return;
        event.preventDefault();
        void forward(id);
      }),
    },
  };
}
