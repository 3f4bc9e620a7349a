/*
 * Draws one message as the bubble that bubbleOf picks from its body. Two fallbacks lie around it:
 * a placeholder when the bubble throws while rendering, and a bare line of text when the
 * placeholder throws too. All of them share one MessageItemParts through the context, and the
 * caller's ref receives that same object.
 */
import { type Ref, use, useImperativeHandle, useState } from 'react';
import { loginText } from '../../shared/page';
import { Guard } from '../../shared/widgets/guard';
import { bubbleOf } from './bubbles';
import { PlaceholderMessage, unknownText } from './bubbles/placeholder';
import {
  type BubbleProps,
  MessageItemContext,
  type MessageItemHandle,
  MessageItemParts,
  type MessageItemProps,
} from './item';

function Bubble(message: BubbleProps) {
  const Kind = bubbleOf(message.data.msg);
  return <Kind {...message} />;
}

/** Shown if a bubble throws: the message's summary, and only that if the frame throws too. */
function Instead(message: BubbleProps) {
  const item = use(MessageItemContext);
  const bare = (
    <p className="im-content-list-item msg-tips" ref={item?.setElement}>
      {unknownText()}
    </p>
  );
  return (
    <Guard of={message.data.msg} other={bare}>
      <PlaceholderMessage {...message} />
    </Guard>
  );
}

/** One message, wherever messages are shown: draws the bubble of its kind. */
export function MessageItem({
  ref,
  ...props
}: MessageItemProps & { ref?: Ref<MessageItemHandle> }) {
  const { data, isSelf } = props;
  // Made once per mounted item: a later change of hasLazyLoad doesn't reach it.
  const [parts] = useState(() => new MessageItemParts(Boolean(data.hasLazyLoad)));
  useImperativeHandle(ref, () => parts, [parts]);
  const { msg } = data;
  // A given isSelf wins, even false; only without one are the sender and the login compared.
  const message = { ...props, isSelf: isSelf ?? msg.u?.uid === loginText('uid') };
  return (
    <MessageItemContext value={parts}>
      <Guard of={msg} other={<Instead {...message} />}>
        <Bubble {...message} />
      </Guard>
    </MessageItemContext>
  );
}
