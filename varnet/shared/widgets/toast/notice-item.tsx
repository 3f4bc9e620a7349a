import { classNames } from 'component-kit/class-names';
import { type ReactNode, useEffect, useRef, useState } from 'react';

export type NoticeKey = number | string;

/** The closing animation, after which the notice is taken away. */
const CLOSING_MS = 300;

export interface NoticeItemProps {
  keys: NoticeKey;
  /** Seconds; without them the notice stays. */
  duration?: number;
  /** Asks the notice to close. */
  close?: boolean;
  children?: ReactNode;
  /** Called when the notice has closed. */
  onClose(key: NoticeKey): void;
}

export function NoticeItem({ keys, duration, close = false, children, onClose }: NoticeItemProps) {
  const [isOver, setOver] = useState(false);
  const isClosed = close || isOver;
  const report = useRef(onClose);
  report.current = onClose;

  useEffect(() => {
    if (!duration || isClosed) return;
    const timer = setTimeout(() => setOver(true), duration * 1000);
    return () => clearTimeout(timer);
  }, [duration, isClosed]);

  useEffect(() => {
    if (!isClosed) return;
    const timer = setTimeout(() => report.current(keys), CLOSING_MS);
    return () => clearTimeout(timer);
  }, [isClosed, keys]);

  return (
    <div className={classNames('message-notice-wrap', isClosed && 'message-notice-closed')}>
      {children}
    </div>
  );
}
