import { observer } from 'mobx-react';
import { useCallback, useEffect } from 'react';
import { kindOf } from '../../../shared/messages';
import { store } from '../../store';
import type { MessageItemHandle } from '../item';
import { MessageItem } from '../message-item';
import { withChange } from './changed';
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
  const data = withChange(message);
  return (
    <MessageItem
      // A picture of this device begins anew in the place of one of the server's.
      key={data.original && kindOf(data.type).hasPictures ? 'own' : 'sent'}
      ref={attach}
      data={{ ...data, showTime, hasLazyLoad: 1 }}
      sessionData={reading.conversation}
    />
  );
});
