/*
 * Draws the line above a message with the sender's name, tags and time. The name comes from the
 * sender hook, while department and work state are read from the shared state after a delayed
 * request. That request is made only for other people's messages in a group, outside collections.
 * The same condition decides whether the name is a button that mentions the sender or plain text.
 */
import { useStable } from 'component-kit/use-stable';
import { observer } from 'mobx-react';
import { useEffect } from 'react';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { getText } from '../../../shared/lang';
import { bus, mainAction, mainState } from '../../../shared/page';
import { nameOf, ownNameOf } from '../../../shared/records';
import { dateFormat } from '../../../shared/shared-utils';
import { store } from '../../store';
import type { MessageData } from '../item';
import { switches } from '../switches';
import { useSender } from './sender';

interface SenderLineProps {
  data: MessageData;
  isOwn: boolean;
  isCollection: boolean;
}

const ROBOT = 'bot';

/** A message must stay in view this long before its sender's department is asked for. */
const REST_MS = 1000;

/**
 * Both an empty group id and the string '0' mean that the message belongs to no group.
 */
const isInGroup = ({ groupId }: MessageData): boolean => Boolean(groupId) && groupId !== '0';

/** Where the sender works, and what at. The store gathers what many messages ask. */
function useWork(uid: string | undefined) {
  const ask = useStable(() => {
    if (uid) void mainAction()?.userInfo.batchQueryUserFields([uid]);
  });
  // The cleanup cancels the timer when the row goes away or the uid changes, so a message scrolled
  // past in 300 ms asks for nothing. Without a uid no timer is set, and clearTimeout ignores the
  // undefined.
  useEffect(() => {
    const timer = uid && setTimeout(ask, REST_MS);
    return () => clearTimeout(timer);
  }, [uid, ask]);
  useReconnect(ask, uid !== undefined);
  // The request's own answer isn't used; what is shown is looked up here at each drawing.
  return uid ? mainState()?.userInfo.workInfo.get(uid) : undefined;
}

/**
 * Not a hook, so copying can call it outside of rendering. It starts from the name written in the
 * message, not from the record that useSender follows.
 */
export const nameOfSender = ({ msg }: Pick<MessageData, 'msg'>): string =>
  nameOf(msg.u?.uid, msg.u?.n);

/** Above a message: who has written it, and when. */
export const SenderLine = observer(function SenderLine(props: SenderLineProps) {
  const { data, isOwn, isCollection } = props;
  const { uid = '', t } = data.msg.u ?? {};
  const sender = useSender(data);
  const isMember = isInGroup(data) && !isCollection && !isOwn;
  // The hook has to run at every drawing, so who isn't a member is passed as undefined instead of
  // skipping the call.
  const { dn, ws } = useWork(isMember ? uid : undefined) ?? {};
  const group = store.state.group.groupInfo.get(data.groupId ?? '');
  // A group that isn't found gives Number(undefined), which is NaN and not 1, so then only the
  // switch can show the department. The work state doesn't depend on this.
  const hasDepartment = Number(group?.isShowDept) === 1 || switches._wvq_show_dept;
  const name = nameOf(uid, sender.name);
  const mention = () => bus()?.emit('msgAtSelected', { uid, name: ownNameOf(uid, sender.name) });
  return (
    <div className="msg-sender">
      {isMember && (
        // Not in the tab order: with the keyboard, people are mentioned in the editor.
        <button type="button" className="one-line" tabIndex={-1} title={name} onClick={mention}>
          {name}
        </button>
      )}
      {!isMember && !isOwn && (
        <span className="one-line" title={name}>
          {name}
        </span>
      )}
      {t === ROBOT && <span className="im-tag">{getText('tag.robot', '数字人')}</span>}
      {dn && Boolean(hasDepartment) && (
        <small
          className="one-line msg-dept"
          title={getText('messagePage.sender.dept', '所在组织部门：') + dn}
        >
          {dn}
        </small>
      )}
      {ws && (
        <small
          className="one-line msg-work-state"
          title={getText('messagePage.sender.work', '工作状态：') + ws}
        >
          {ws}
        </small>
      )}
      <time>{dateFormat(Number(data.time) * 1000, 1)}</time>
    </div>
  );
});
