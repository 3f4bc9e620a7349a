import './bubbles.css';
import { classNames } from 'component-kit/class-names';
import type { ComponentProps, ReactNode } from 'react';
import { MessageItemFrame, renderMarks } from '../frame';
import type { BubbleProps } from '../item';
import { QuoteBox } from '../quote/quote-box';
import { MessageStatus } from '../status';

interface BubbleParts {
  message: BubbleProps;
  /** The kind's look: "msg-bubble-body-text" for "text". */
  look: string;
  className?: string;
  /** Of the box that holds the content. */
  box?: ComponentProps<'div'>;
  /** The message may answer another, which then stands below it. */
  canQuote?: boolean;
  children: ReactNode;
}

/** What the bubbles of all kinds have in common: the frame, the status beside the user's own, and a box. */
export function Bubble({ message, look, className, box, canQuote = false, children }: BubbleParts) {
  const { data, sessionData, isSelf, isCollection } = message;
  return (
    <MessageItemFrame {...message} needMsgMarks={!canQuote}>
      <div className={classNames('msg-bubble-body', `msg-bubble-body-${look}`, className)}>
        {isSelf && !isCollection && <MessageStatus data={data} sessionData={sessionData} />}
        <div {...box} className={classNames('msg-info', box?.className)}>
          {children}
        </div>
      </div>
      {canQuote && !isCollection && renderMarks(data)}
      {canQuote && <QuoteBox data={data} />}
    </MessageItemFrame>
  );
}
