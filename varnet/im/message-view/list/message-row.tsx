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

/** A message of the list. It hears of its own record alone, and the list of none. */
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
