import { kinds } from '../../../shared/messages';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';
import { MessageStatus } from '../status';

export function TextMessage(props: BubbleProps) {
  const { data, sessionData, isSelf, isCollection } = props;
  return (
    <MessageItemFrame {...props}>
      <div className="msg-bubble-body msg-bubble-body-text">
        {isSelf && !isCollection && <MessageStatus data={data} sessionData={sessionData} />}
        <div className="msg-info">
          <div className="msg-copy-el">{kinds.text.read(data.msg)}</div>
        </div>
      </div>
    </MessageItemFrame>
  );
}
