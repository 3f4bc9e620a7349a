import ondrel from 'ondrel';
import type { MouseEvent } from 'react';
import { kindOf, kinds, notPlatformSupport } from '../../../shared/messages';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import { isOnlyHere } from '../../store/messages/records';
import type { BubbleProps } from '../item';
import { ctxmenuHandler, mousedownHandler } from '../menu';

/** Whether the message has a menu: it must be on the server, and the user isn't ticking messages. */
function isOpenable({ data, sessionData }: BubbleProps): boolean {
  const isCard = text(data.msg.r?.type) === kinds.appCard.type;
  return (
    !isOnlyHere(data) &&
    !store.state.message.multiMsgIds.has(sessionData?.id ?? '') &&
    !(isCard && notPlatformSupport(kinds.appCard.read(data.msg)))
  );
}

/** The events that open a message's menu, by mouse or menu key. */
export function menuEvents(props: BubbleProps) {
  const { data, sessionData, isCollection } = props;
  const { hasNoMenu } = kindOf(text(data.msg.r?.type));
  const isApps = sessionData?.type === ondrel.CONVERSATION_TYPE_APP;
  if (!sessionData?.id || !data.serverId || isCollection || isApps || hasNoMenu) return undefined;
  return {
    onMouseDown(event: MouseEvent) {
      if (isOpenable(props)) mousedownHandler(event);
    },
    onContextMenu(event: MouseEvent) {
      if (isOpenable(props)) ctxmenuHandler(event, sessionData, data.original ?? data);
    },
  };
}
