import type { ReactNode } from 'react';

export interface MessageOptions {
  content?: ReactNode;
  /** Seconds; 0 and null keep the toast until it is closed. */
  duration?: number | null;
  onClose?: () => void;
  /** Seconds until it shows. */
  delay?: number;
}

export interface MessageCloser {
  /** With a true value the toast slides out and its `onClose` doesn't run. */
  (quiet?: boolean): void;
  /** Starts the toast's time anew. */
  refresh(): void;
}

const notice = (_options: MessageOptions): MessageCloser =>
  Object.assign(() => {}, { refresh: () => {} });

export const Message = {
  info: notice,
  success: notice,
  error: notice,
  warning: notice,
  none: notice,
};
