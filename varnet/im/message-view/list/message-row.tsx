import { observer } from 'mobx-react';
import { useCallback, useEffect } from 'react';
import { store } from '../../store';
import type { MessageItemHandle } from '../item';
import { MessageItem } from '../message-item';
import type { Reading } from './reading';

interface MessageRowProps {
  id: string;
  showTime: boolean;
  reading: Reading;
}

/**
 * One message of the list. It observes its own record, so that a change doesn't redraw the whole
 * list.
 */
export const MessageRow = observer(function MessageRow({ id, showTime, reading }: MessageRowProps) {
  const message = store.state.message.messageInfo.get(id);
  const attach = useCallback(
    (item: MessageItemHandle | null) => reading.attach(id, item),
    [id, reading],
  );
  useEffect(() => {
    if (message) reading.look(!message.isReadByUI);
  }, [message, reading]);
  if (!message) return null;
  return (
    <MessageItem
      ref={attach}
      data={{ ...message, showTime, hasLazyLoad: 1 }}
      sessionData={reading.conversation}
    />
  );
});
