import './frame.css';
import { classNames } from 'component-kit/class-names';
import ondrel from 'ondrel';
import { type ReactNode, use } from 'react';
import { kinds } from '../../../shared/messages';
import { text } from '../../../shared/read';
import { getAliasById } from '../../../shared/records';
import { dateFormat } from '../../../shared/shared-utils';
import { UserAvatar } from '../../../shared/user-avatar';
import { type BubbleProps, MessageItemContext } from '../item';

export interface MessageItemFrameProps extends BubbleProps {
  /** Draw the avatar and the sender's line. */
  showLogo?: boolean;
  /** Draw what is known about the message below it; else the bubble does, with `renderMarks`. */
  needMsgMarks?: boolean;
  /** The content is a notice in the middle, without a sender. */
  centerTips?: boolean;
  children: ReactNode;
}

const milliseconds = (time: unknown): number => Number(time) * 1000;

/** All that stands around the bubble of a message. */
export function MessageItemFrame(props: MessageItemFrameProps) {
  const { data, sessionData, isSelf, isCollection = false, showLogo = true, children } = props;
  const item = use(MessageItemContext);
  const { u, r } = data.msg;
  const isOwn = isSelf && !isCollection;
  const isNotice = props.centerTips || text(r?.type) === kinds.tip.type;
  const name = getAliasById(u?.uid) || u?.n;
  const className = classNames(
    'im-content-list-item',
    isOwn && 'is-self',
    data.showTime && 'is-showtime',
    sessionData?.type === ondrel.CONVERSATION_TYPE_SINGLE && 'is-single-item',
  );
  return (
    <div className={className} data-id={data.serverId} ref={item?.setElement}>
      {data.showTime && <time className="msg-time">{dateFormat(milliseconds(data.time), 2)}</time>}
      {isNotice ? (
        children
      ) : (
        <div className="msg-row">
          {showLogo && <UserAvatar uid={u?.uid} name={u?.n} avatar={u?.a} type="1" />}
          <div className="msg-bubble-box">
            {showLogo && (
              <div className="msg-sender">
                {!isOwn && <span title={name}>{name}</span>}
                <time>{dateFormat(milliseconds(data.time), 1)}</time>
              </div>
            )}
            {children}
          </div>
        </div>
      )}
    </div>
  );
}
