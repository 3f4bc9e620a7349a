import { Button } from 'component-kit';
import type { MouseEvent } from 'react';
import { getText } from '../../shared/lang';
import type { MessageConversation, MessageData } from '../message-view';
import { ctxmenuHandler, mousedownHandler } from '../message-view/menu';
import type { RecordHit } from '../store/records';
import { goToMessage } from './go-to';

export interface HitProps {
  hit: RecordHit;
  session: MessageConversation;
}

export const messageOf = ({
  svr_msg_id,
  send_time,
  from_uid,
  msg_body,
}: RecordHit): MessageData => ({
  serverId: svr_msg_id,
  time: send_time,
  fromId: from_uid,
  msg: msg_body,
  isChatRecord: true,
});

/** What the right mouse button does with a message that was found. */
export const menuOf = ({ hit, session }: HitProps) => ({
  onMouseDown: mousedownHandler,
  onContextMenu: (event: MouseEvent) => ctxmenuHandler(event, session, messageOf(hit)),
});

export const ToContext = ({ hit, session }: HitProps) => (
  <Button
    size="small"
    className="to-context"
    onClick={(event) => {
      event.stopPropagation();
      goToMessage(session, hit.svr_msg_id);
    }}
  >
    {getText('records.context', '查看上下文')}
  </Button>
);
