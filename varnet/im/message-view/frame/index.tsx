/*
 * Draws what surrounds the bubble of a message: the time, avatar, sender, marks, tick box and fold
 * bar. MessageItemFrame derives the choice, the fold and the class names with each draw, then puts
 * the content into Body or, for a notice, draws it bare. As it is an observer, what choiceOf and
 * deletedClass read from the store while it draws makes it draw again when that changes.
 */
import './frame.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { type ReactNode, use } from 'react';
import { getText } from '../../../shared/lang';
import { kinds } from '../../../shared/messages';
import { bus } from '../../../shared/page';
import { main } from '../../../shared/page/event-names';
import { dateFormat } from '../../../shared/shared-utils';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import { type BubbleProps, MessageItemContext } from '../item';
import { switches } from '../switches';
import { MessageAvatar } from './avatar';
import { ChoiceBox, choiceOf } from './choice';
import { renderMarks } from './marks';
import { menuEvents } from './menu-events';
import { SenderLine } from './sender-line';
import { FoldBar, foldMarks, foldOf } from './similar';

export { MessageAvatar } from './avatar';
export { renderMarks } from './marks';

export interface MessageItemFrameProps extends BubbleProps {
  /** Draw the avatar and the sender's line. */
  showLogo?: boolean;
  /**
   * Whether the frame draws the marks below the message; otherwise the bubble draws them by
   * `renderMarks`.
   */
  needMsgMarks?: boolean;
  /** The content is a notice in the middle, without a sender. */
  centerTips?: boolean;
  /**
   * For a notice this is drawn directly; otherwise it stands between the sender's line and the
   * marks.
   */
  children: ReactNode;
}

/** Why a message to somebody was refused, and what helps. */
function NoContact({ uid }: { uid?: string }) {
  const add = () => bus()?.emit(main.personalInfo, { uid });
  // Without a uid there is nobody to add, so only the sentence is shown.
  return (
    <div className="msg-no-friend">
      {getText('messagePage.body.noFrinds', '对方已不是你的联系人')}
      {uid && (
        <button type="button" className="panel-link-default" onClick={add}>
          {getText('messagePage.body.addFriends', '添加TA为联系人')}
        </button>
      )}
    </div>
  );
}

/** What the user has deleted keeps its place, and isn't seen. */
function deletedClass({ serverId = '' }: { serverId?: string }): string | false {
  if (!store.state.message.delMsgIds.has(serverId)) return false;
  // The element stays in the list either way; the switch only decides which class it gets.
  return switches._wvq_show_del_msg ? 'is-deleted-msg-show' : 'is-deleted-msg';
}

function Body(props: MessageItemFrameProps) {
  // Without showLogo both the avatar and the sender's line go, and the box gets a class of its
  // own. The marks also need a message outside a collection, whatever needMsgMarks says.
  const { data, isSelf, isCollection = false, showLogo = true, needMsgMarks = true } = props;
  return (
    <div className="msg-row">
      {showLogo && <MessageAvatar data={data} />}
      <div className={classNames('msg-bubble-box', !showLogo && 'is-wide')}>
        {showLogo && (
          <SenderLine data={data} isOwn={isSelf && !isCollection} isCollection={isCollection} />
        )}
        {props.children}
        {needMsgMarks && !isCollection && renderMarks(data)}
        {data.noFriends && <NoContact uid={data.toUid} />}
      </div>
    </div>
  );
}

/** All that stands around the bubble of a message. */
export const MessageItemFrame = observer(function MessageItemFrame(props: MessageItemFrameProps) {
  const { data, sessionData, isSelf, isCollection = false, children } = props;
  const item = use(MessageItemContext);
  // Either the caller or the type of the message can make it a notice. It then skips Body, and
  // with it the avatar, the sender, the marks and the line about a lost contact.
  const isNotice = props.centerTips || text(data.msg.r?.type) === kinds.tip.type;
  // Undefined while nothing is being ticked, so the three classes for it and the box appear and
  // vanish together.
  const choice = choiceOf(props);
  const fold = foldOf(props);
  // In a collection one's own messages look like those of others. The value is the class name or
  // false, and the fold bar uses it too, to match its message.
  const isOwn = isSelf && !isCollection && 'is-self';
  const className = classNames(
    'im-content-list-item',
    isOwn,
    choice && 'open-multiselect',
    choice?.canChoose && 'can-multiselect',
    choice?.isChosen && 'is-checked',
    fold.folded && 'folded',
    data.showTime && 'is-showtime',
    sessionData?.type === ondrel.CONVERSATION_TYPE_SINGLE && 'is-single-item',
    !isCollection && deletedClass(data),
  );
  // The switch is read at the click and not at the draw, so turning it on works for messages that
  // are already shown.
  const log = () => switches._wvq_msg_debug && console.log('点击消息数据：', props);
  // The fold bar is a sibling of the message's element, so clicks on it don't reach the log or the
  // menu events of the message.
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: for whoever looks for a fault */}
      <div
        className={className}
        data-id={data.serverId}
        {...foldMarks(fold)}
        ref={item?.setElement}
        onClick={log}
        {...menuEvents(props)}
      >
        {data.showTime && (
          <time className="msg-time">{dateFormat(Number(data.time) * 1000, 2)}</time>
        )}
        {isNotice ? children : <Body {...props} />}
        {choice && (
          <ChoiceBox choice={choice} sessionId={sessionData?.id ?? ''} id={data.serverId ?? ''} />
        )}
      </div>
      <FoldBar fold={fold} className={isNotice ? 'center-tips' : isOwn} />
    </>
  );
});
