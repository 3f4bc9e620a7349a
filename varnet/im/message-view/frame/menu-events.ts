import ondrel from 'ondrel';
import type { MouseEvent } from 'react';
import { kindOf, kinds, notPlatformSupport } from '../../../shared/messages';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import { isOnlyHere } from '../../store/messages/records';
import type { BubbleProps } from '../item';
import { ctxmenuHandler, mousedownHandler } from '../menu';

/** Only what the server has can be changed, and one message at a time. */
function isOpenable({ data, sessionData }: BubbleProps): boolean {
  const isCard = text(data.msg.r?.type) === kinds.appCard.type;
  return (
    !isOnlyHere(data) &&
    !store.state.message.multiMsgIds.has(sessionData?.id ?? '') &&
    !(isCard && notPlatformSupport(kinds.appCard.read(data.msg)))
  );
}

/** What the right mouse button and the menu key do with a message, where it has a menu. */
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
      if (isOpenable(props)) ctxmenuHandler(event, sessionData, data);
    },
  };
}
