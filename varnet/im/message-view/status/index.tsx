/*
 * Shows beside a message what has become of it: who has read it, that it is on its way, or that it
 * failed. MessageStatus derives this from the flags in data and chooses among Change, Receipts,
 * Failed and Underway. Receipts takes its words from readStateOf, and useReaders fetches the
 * people once the count is clicked. The buttons act through the store and sendMsg; the box itself
 * keeps no message state and simply follows the next data it is given.
 */
import './status.css';
import { useState } from 'react';
import { useLatest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { kinds } from '../../../shared/messages';
import { text } from '../../../shared/values/read';
import { Spinner } from '../../../shared/widgets/spinner';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { sendMsg } from '../../send';
import { runAbortHandlers } from '../../send/abort-handlers';
import { store } from '../../store';
import type { BubbleProps, MessageConversation, MessageData } from '../item';
import { ReadListPanel } from './read-list';
import { readStateOf, receiptOf, receiptText } from './read-state';
import { findReaders, type Readers } from './readers';
import { RefusedEdit } from './refused-edit';

export { ReadListPanel } from './read-list';

export interface MessageStatusProps extends Pick<BubbleProps, 'data' | 'sessionData'> {
  /** Who has received the message, where its bubble shows them itself. */
  openCallUserModal?(): void;
}

/**
 * What the parts get once MessageStatus has checked sessionData: here the conversation is there
 * for certain.
 */
interface Controlled {
  data: MessageData;
  conversation: MessageConversation;
}

interface ToolProps {
  title: string;
  icon: string;
  className?: string;
  onClick(): void;
}

const Tool = ({ title, icon, className = '', onClick }: ToolProps) => (
  <button type="button" className={`status-tool ${className}`} title={title} onClick={onClick}>
    <SvgIcon type={icon} />
  </button>
);

const CLOSE_ICON = 'iconguanbibiaoqian';

/** The buttons beside a message that couldn't be sent: send again, or delete. */
function Failed({ data, conversation: { id: sessionId } }: Controlled) {
  const { serverId, clientId = '', file, msg, sendLoading, uploadLoading } = data;
  const retry = () => {
    // Without an id there is nothing to send again, and a click during a running attempt must not
    // start a second one.
    if (!serverId || sendLoading || uploadLoading) return;
    const isMixed = text(msg.r?.type) === kinds.mixed.type;
    void sendMsg({ sessionId, serverId, clientId, file, isMixed });
  };
  const drop = () => store.action.message.deleteMessage(sessionId, serverId ?? '');
  return (
    <>
      <Tool
        className="failed"
        title={getText('button.retry', '重试')}
        icon="icon_warning"
        onClick={retry}
      />
      <Tool title={getText('messagePage.status.drop', '丢弃')} icon={CLOSE_ICON} onClick={drop} />
    </>
  );
}

/** Something that is on its way. It appears after a moment, since most messages are sent faster. */
export const Underway = ({ onCancel }: { onCancel?(): void }) => (
  <span className="status-progress">
    {onCancel && <Tool title={getText('button.no', '取消')} icon={CLOSE_ICON} onClick={onCancel} />}
    <Spinner />
  </span>
);

/** What becomes of the user's last change. */
function Change({ data: { serverId = '', change } }: Pick<Controlled, 'data'>) {
  if (change === 'refused') return <RefusedEdit id={serverId} />;
  const cancel = () => store.action.message.dropEdit(serverId);
  // Only a change that is still 'editing' can be called off, by dropping the edit. Other changes
  // that get here show the spinner without a button.
  return <Underway onCancel={change === 'editing' ? cancel : undefined} />;
}

/**
 * Fills the panel while the answer is still awaited.
 */
const NOBODY: Readers = { readList: [], unreadList: [] };

/** The people behind the count: `open` asks for them. */
function useReaders({ data, conversation }: Controlled) {
  const [isOpen, setOpen] = useState(false);
  const [readers, setReaders] = useState<Readers>();
  const latest = useLatest();
  const open = () => {
    if (isOpen) return;
    setOpen(true);
    // Missing readers mean "loading" to the panel, so clearing the last answer brings the loading
    // sign back. Each opening asks anew, as more people may have read the message since.
    setReaders(undefined);
    latest.use(findReaders(data, conversation), setReaders);
  };
  const receipt = receiptOf(data);
  const panel = isOpen && (
    <ReadListPanel
      {...(readers ?? NOBODY)}
      loading={!readers}
      onClose={() => setOpen(false)}
      readTitle={receiptText(receipt)}
      unreadTitle={receiptText(receipt, 'un')}
    />
  );
  return { open, panel };
}

function Receipts({
  data,
  conversation,
  openCallUserModal,
}: Controlled & Pick<MessageStatusProps, 'openCallUserModal'>) {
  const { open, panel } = useReaders({ data, conversation });
  const state = readStateOf(data, conversation.type);
  // Happens for a conversation that is neither single nor group, once receivers are counted.
  if (!state) return null;
  // In a group of 10 with 7 readers, 3 are left and the count becomes a button. With 10 readers
  // nobody is left to list, so plain text is enough.
  if (!state.hasList) return <span className={state.isUnread ? 'unread' : ''}>{state.text}</span>;
  // A handler from outside takes the click instead of open; the panel here then stays closed.
  return (
    <>
      <button type="button" className="unread" onClick={openCallUserModal ?? open}>
        {state.text}
      </button>
      {panel}
    </>
  );
}

/** Beside the user's own messages: who has read them, or what became of them. */
export function MessageStatus({ data, sessionData, openCallUserModal }: MessageStatusProps) {
  const { serverId = '', change } = data;
  const isUnderway = Boolean(data.sendLoading || data.uploadLoading);
  const hasFailed = Boolean(data.sendError || data.uploadError);
  // A refused edit leaves the message as it was, so its receipts still count. Any other change
  // hides them until it is settled.
  const isSent = !isUnderway && !hasFailed && (!change || change === 'refused');
  // A missing groupId counts as '0', which means no group. Sender and receiver being the same then
  // marks a message to oneself, which gets no receipts.
  const isToSelf = (data.groupId ?? '0') === '0' && data.fromId === data.toUid;
  // isSent also holds after a refused edit, hence the extra look at change: a message to oneself
  // must still show that refusal.
  if (!sessionData || (isToSelf && isSent && !change)) return null;
  const parts = { data, conversation: sessionData };
  // Both steps are needed: the handlers stop the work that runs for this id, and the deletion
  // takes the message away.
  const cancel = () => {
    runAbortHandlers(serverId);
    store.action.message.deleteMessage(sessionData.id, serverId);
  };
  // A failure outranks a loading flag that is still set, so Failed and Underway don't appear for
  // the same send. Change is independent of both and can stand beside the receipts when an edit
  // was refused.
  return (
    <div className="msg-status-box">
      {change && <Change data={data} />}
      {isSent && !isToSelf && <Receipts {...parts} openCallUserModal={openCallUserModal} />}
      {hasFailed && <Failed {...parts} />}
      {!hasFailed && isUnderway && <Underway onCancel={cancel} />}
    </div>
  );
}
