/*
 * Shows the messages that are stuck to the top of a conversation, each with a button that leads to
 * it and one that removes it. The entries are read from the store through stuckIn at each drawing,
 * while useStuck is merely given the conversation. A removal may first need the user's consent,
 * then goes to the server, and keepStuck is called only after the server has agreed.
 */
import './stuck.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { isResSuccess } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { decodeHTML } from '../../../shared/messages';
import { loginText, mainState } from '../../../shared/page';
import { nameOf } from '../../../shared/records';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { toast } from '../../../shared/widgets/toast';
import { ToolButton } from '../../../shared/widgets/tool-button';
import { leads } from '../../members/roles';
import { store } from '../../store';
import type { MessageConversation } from '../item';
import { keepStuck, type StickMsgEntry, stuckIn } from './entries';
import { useStuck } from './use-stuck';

const SECONDS = 3;

/** Whether the user's removal counts for everybody in the group, so that he is asked first. */
function isAsked({ id, type }: MessageConversation, { uid }: StickMsgEntry): boolean {
  const isGroup = type === ondrel.CONVERSATION_TYPE_GROUP;
  const role = store.state.group.groupInfo.get(id)?.permissions;
  // True for whoever has stuck the message, in any type of conversation, and in a group also for
  // those whose role leads accepts. For others remove goes on without a question.
  return uid === loginText('uid') || (isGroup && leads(role));
}

async function remove(conversation: MessageConversation, entry: StickMsgEntry): Promise<void> {
  if (isAsked(conversation, entry)) {
    const answer = await confirmDialog({
      title: getText('messagePage.stick.title', '移除置顶'),
      content: getText('messagePage.stick.sure', '确定为当前群成员移除置顶吗？'),
      btnType: 'danger',
    });
    // Any other answer than 'enter' leaves everything as it is, before the server is told.
    if (answer !== 'enter') return;
  }
  const { id, type } = conversation;
  const answer = await store.action.message.cancelStickMessage({
    conversation_id: id,
    conversation_type: type,
    message_ids: entry.msgId,
  });
  // After a failure the store isn't touched, so the entry stays in sight and can be tried again.
  if (!isResSuccess(answer)) {
    const content = getText('messagePage.stick.failed', '移除失败，请检查网络设置');
    return void toast.error({ content, duration: SECONDS });
  }
  toast.success({ content: getText('messagePage.stick.ok', '移除成功'), duration: SECONDS });
  // The list is read anew, since it may have changed while the dialog and the server were waited
  // for.
  keepStuck(
    id,
    stuckIn(id).filter(({ msgId }) => msgId !== entry.msgId),
  );
}

/** Lies over the top of the messages: what is to be seen by everybody in the group. */
export const StickMsgs = observer(function StickMsgs(conversation: MessageConversation) {
  // Has to run before the early return, as hooks must not depend on whether there are entries.
  useStuck(conversation);
  // stuckIn leaves out entries without an id, so msgId can serve as key and as the target of a
  // click.
  const entries = stuckIn(conversation.id);
  if (entries.length === 0) return null;
  return (
    <div className={classNames('stick-msgs', mainState()?.mainInfo.stickMsgBg && 'bg-opacity')}>
      {entries.map((entry) => (
        <div key={entry.msgId} className="stick-msg">
          <button type="button" onClick={() => store.action.message.goToMessage(entry.msgId)}>
            <small className="one-line">
              {getText('messagePage.stick.by', '$0 置顶了', [nameOf(entry.uid, entry.uname)])}
            </small>
            <span className="one-line">{decodeHTML(entry.txt) || '-'}</span>
          </button>
          <ToolButton
            icon="iconguanbibiaoqian"
            title={getText('messagePage.stick.remove', '移除该置顶消息')}
            onClick={() => void remove(conversation, entry)}
          />
        </div>
      ))}
    </div>
  );
});
