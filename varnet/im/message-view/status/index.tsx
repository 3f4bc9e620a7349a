import type { BubbleProps } from '../item';

export interface MessageStatusProps extends Pick<BubbleProps, 'data' | 'sessionData'> {
  /** Who has received the message, where its bubble shows them itself. */
  openCallUserModal?(): void;
}

/** Beside the user's own messages: who has read them, or what became of them. */
export function MessageStatus({ data }: MessageStatusProps) {
  return data.sendLoading ? <div className="msg-status-box">…</div> : null;
}
