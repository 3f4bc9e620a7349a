import { getText } from '../../../shared/lang';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';

interface PlainLineProps {
  message: BubbleProps;
  children: string;
}

/** A line in place of a message that can't be shown. It has no receipt and no reactions. */
export const PlainLine = ({ message, children }: PlainLineProps) => (
  <MessageItemFrame {...message}>
    <div className="msg-bubble-body msg-bubble-body-text">
      <div className="msg-info">
        <span className="msg-none">{children}</span>
      </div>
    </div>
  </MessageItemFrame>
);

export const unknownText = (): string =>
  getText('messagePageBody.default.text1', '暂不支持显示该类型的消息');

/** Stands for every kind that this client doesn't know. */
export const PlaceholderMessage = (props: BubbleProps) => (
  <PlainLine message={props}>{unknownText()}</PlainLine>
);
