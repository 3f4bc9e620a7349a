import './bubbles.css';
import { classNames } from 'component-kit/class-names';
import type { ComponentProps, ReactNode } from 'react';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';
import { MessageStatus } from '../status';

interface BubbleParts {
  message: BubbleProps;
  /** The kind's look: "msg-bubble-body-text" for "text". */
  look: string;
  className?: string;
  /** Of the box that holds the content. */
  box?: ComponentProps<'div'>;
  /** Below the bubble. */
  below?: ReactNode;
  children: ReactNode;
}

/** What the bubbles of all kinds have in common: the frame, the status beside the user's own, and a box. */
export function Bubble({ message, look, className, box, below, children }: BubbleParts) {
  const { data, sessionData, isSelf, isCollection } = message;
  return (
    <MessageItemFrame {...message}>
      <div className={classNames('msg-bubble-body', `msg-bubble-body-${look}`, className)}>
        {isSelf && !isCollection && <MessageStatus data={data} sessionData={sessionData} />}
        <div {...box} className={classNames('msg-info', box?.className)}>
          {children}
        </div>
      </div>
      {below}
    </MessageItemFrame>
  );
}
