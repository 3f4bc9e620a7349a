/*
 * Turns a message into one line with messageFormat and draws it centred if it is a tip, otherwise
 * as a PlainLine. The line is decoded first, since React would show entities in a string
 * literally.
 */
import { decodeHTML, kinds, messageFormat } from '../../../shared/messages';
import { loginText } from '../../../shared/page';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';
import { PlainLine } from './placeholder';

/** One line that says what the message is. */
export function SummaryMessage(props: BubbleProps) {
  const { msg } = props.data;
  const { type, text } = messageFormat({ msg, userInfo: { uid: loginText('uid') } });
  const line = decodeHTML(text);
  if (type === kinds.tip.type) {
    return (
      <MessageItemFrame {...props} centerTips>
        <div className="msg-tips">{line}</div>
      </MessageItemFrame>
    );
  }
  return <PlainLine message={props}>{line}</PlainLine>;
}
