/*
 * Draws one marked message with who marked it and when, and the tools that fit it. Removing goes
 * through a confirmation and then to the caller's `onRemove`; locating and opening the person's
 * card go out as events on the bus. A mark whose message is damaged still gets its foot, so it can
 * be located and, with the right to do so, removed.
 */
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { bus, loginText } from '../../../shared/page';
import { im, main } from '../../../shared/page/event-names';
import { nameOf } from '../../../shared/records';
import { dateFormat } from '../../../shared/shared-utils';
import type { SessionRecord } from '../../../shared/types';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { leads } from '../../members/roles';
import { MessageItem } from '../../message-view';
import { forwardMessage } from '../../pickers';
import { store } from '../../store';
import type { Mark } from './marks';

const APP_MESSAGE = ondrel.MESSAGE_TYPE_ATTACHMENT;

/** Whoever has set a mark takes it off again, and those who lead a group all marks. */
function mayRemove({ operator }: Mark, { id, type }: SessionRecord): boolean {
  // Comes first because it holds in every type of conversation; leading counts in groups alone.
  if (operator === loginText('uid')) return true;
  const isGroup = type === ondrel.CONVERSATION_TYPE_GROUP;
  return isGroup && leads(store.state.group.groupInfo.get(id)?.permissions);
}

/**
 * Closing the dialog with any answer but 'enter' leaves the mark in place.
 */
async function askToRemove(remove: () => void): Promise<void> {
  const content = getText('pinMsgs.removeHint', '标记消息将从所有会话成员的列表中移除');
  const title = getText('pinMsgs.remove', '取消标记');
  const answer = await confirmDialog({ title, content, btnType: 'danger' });
  if (answer === 'enter') remove();
}

interface MarkedMessageProps {
  mark: Mark;
  session: SessionRecord;
  onRemove(): void;
}

export const MarkedMessage = observer(function MarkedMessage(props: MarkedMessageProps) {
  const { mark, session, onRemove } = props;
  const { messageId, operator, time, msg } = mark;
  const name = nameOf(operator, operator);
  const open = () => bus()?.emit(main.personalInfo, { uid: operator, name });
  // Turns off the drawer's switch, then asks for the conversation at this message, with the mark's
  // `messageId` as `serverId`.
  const goThere = () => {
    store.action.session.setPinMsgsSwitch(false);
    const { id: sessionId, type } = session;
    bus()?.emit(im.createSession, { type, sessionId, serverId: messageId });
  };
  // Falsy for a damaged message, which leaves nothing to forward. `String` makes the comparison
  // work for a type given as a number or as text.
  const canForward = msg && String(msg.r?.type) !== APP_MESSAGE;
  // A tool that doesn't apply is a falsy entry, which the drawing below skips. The icon is also
  // the React key, so no two tools may share one.
  const tools = [
    mayRemove(mark, session) && {
      title: getText('pinMsgs.remove', '取消标记'),
      icon: 'mark-off',
      onClick: () => void askToRemove(onRemove),
    },
    {
      title: getText('pinMsgs.locate', '定位到消息所在位置'),
      icon: 'locate',
      onClick: goThere,
    },
    canForward && {
      title: getText('pinMsgs.forward', '转发消息'),
      icon: 'forward',
      onClick: () => forwardMessage({ messages: [msg] }),
    },
  ];
  return (
    <li>
      {msg && (
        <MessageItem
          data={{
            time: Number(msg.r?.ts) || 0,
            fromId: msg.u?.uid ?? '',
            msg,
            isCollectionMsg: true,
            showTime: false,
          }}
          sessionData={session}
          isSelf={false}
          isCollection
          isPin
        />
      )}
      <div className="pin-foot">
        <small>
          {getText('pinMsgs.by', '由')}
          <button type="button" className="panel-link-default one-line" onClick={open}>
            {name}
          </button>
          {getText('pinMsgs.at', '标记于 ')}
          {dateFormat(Number(time) * 1000, 1)}
        </small>
        {tools.map(
          (tool) =>
            tool && (
              <ToolButton
                icon={tool.icon}
                key={tool.icon}
                title={tool.title}
                onClick={tool.onClick}
              />
            ),
        )}
      </div>
    </li>
  );
});
