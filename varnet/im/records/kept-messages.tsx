import './results.css';
import { classNames } from 'component-kit/class-names';
import type { MessageBody } from '../../shared/types';
import { text } from '../../shared/values/read';
import { MessageItem } from '../message-view';
import { usePages } from '../message-view/use-pages';

/** A message that was taken out of its conversation. */
export interface KeptMessage {
  fromId?: string;
  /** Seconds. */
  time?: number | string;
  msg: MessageBody;
}

export const senderOf = ({ fromId, msg }: KeptMessage): string => fromId || text(msg.u?.uid) || '';

const timeOf = ({ time, msg }: KeptMessage): string => text(time || msg.r?.ts) ?? '';

interface KeptMessagesProps {
  messages: readonly KeptMessage[];
  /** Draws all at once, for paper. */
  isWhole?: boolean;
  className?: string;
}

/** Messages that are only read. */
export function KeptMessages({ messages, isWhole = false, className }: KeptMessagesProps) {
  const [count, end] = usePages();
  const shown = isWhole ? messages : messages.slice(0, count);
  return (
    <div className={classNames('record-results collection-msg-list', className)}>
      {shown.map((message, index) => {
        const before = shown[index - 1];
        const isSame = before && senderOf(before) === senderOf(message);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: the messages have nothing but their order
          <div key={index} className={classNames(isSame && 'is-same')}>
            <MessageItem
              data={{
                time: timeOf(message),
                fromId: senderOf(message),
                msg: message.msg,
                isCollectionMsg: true,
                showTime: false,
              }}
              isSelf={false}
              isCollection
            />
          </div>
        );
      })}
      {shown.length < messages.length && <div ref={end} />}
    </div>
  );
}
