import './bubbles.css';
import { classNames } from 'component-kit/class-names';
import type { ComponentProps, ReactNode } from 'react';
import { MessageItemFrame, renderMarks } from '../frame';
import type { BubbleProps } from '../item';
import { QuoteBox } from '../quote/quote-box';
import { EmojiReplyBar, EmojiReplyButton } from '../reactions';
import { MessageStatus, type MessageStatusProps, Underway } from '../status';

interface BubbleParts {
  message: BubbleProps;
  /** The kind's look: "msg-bubble-body-text" for "text". */
  look: string;
  className?: string;
  /** Properties of the box that holds the content. */
  box?: ComponentProps<'div'> & { 'data-uid'?: string };
  /** Overrides for the status beside the message. */
  status?: Partial<MessageStatusProps>;
  /** The message may answer another, which then stands below it. */
  canQuote?: boolean;
  /** False where the message says itself whose it is. */
  showLogo?: boolean;
  children: ReactNode;
}

/** What the bubbles of all kinds have in common: the frame, the status beside the user's own, and a box. */
export function Bubble(parts: BubbleParts) {
  const { message, look, className, box, status, canQuote = false, showLogo, children } = parts;
  const { data, sessionData, isSelf, isCollection } = message;
  return (
    <MessageItemFrame {...message} showLogo={showLogo} needMsgMarks={!canQuote}>
      <div className={classNames('msg-bubble-body', `msg-bubble-body-${look}`, className)}>
        {isSelf && !isCollection && (
          <MessageStatus data={data} sessionData={sessionData} {...status} />
        )}
        <div {...box} className={classNames('msg-info', box?.className)}>
          {children}
          <EmojiReplyBar {...message} />
        </div>
        {!isSelf && data.change === 'recalling' && <Underway />}
        <EmojiReplyButton {...message} />
      </div>
      {canQuote && !isCollection && renderMarks(data)}
      {canQuote && <QuoteBox data={data} />}
    </MessageItemFrame>
  );
}
