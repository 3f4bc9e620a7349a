import { type Ref, useImperativeHandle, useState } from 'react';
import { loginText } from '../../shared/page';
import { bubbleOf } from './bubbles';
import { BubbleGuard } from './bubbles/guard';
import {
  MessageItemContext,
  type MessageItemHandle,
  MessageItemParts,
  type MessageItemProps,
} from './item';

/** One message, wherever messages are shown: draws the bubble of its kind. */
export function MessageItem({
  ref,
  ...props
}: MessageItemProps & { ref?: Ref<MessageItemHandle> }) {
  const { data, isSelf } = props;
  const [parts] = useState(() => new MessageItemParts(Boolean(data.hasLazyLoad)));
  useImperativeHandle(ref, () => parts, [parts]);
  const { u } = data.msg;
  const Bubble = bubbleOf(data.msg);
  const message = { ...props, isSelf: isSelf ?? u?.uid === loginText('uid') };
  return (
    <MessageItemContext value={parts}>
      <BubbleGuard message={message}>
        <Bubble {...message} />
      </BubbleGuard>
    </MessageItemContext>
  );
}
