import type { SelectionEntry } from 'component-kit';
import { useRef, useState } from 'react';
import { isResSuccess } from '../../shared/answer';
import { getText } from '../../shared/lang';
import type { Outgoing } from '../../shared/messages';
import { openOrCreateSession } from '../opener';
import { sendMessages } from '../send';
import { conversationTypeOf } from './chosen';
import { type DialogProps, no, PickerFrame, yes } from './frame';
import { NO_ROOTS, recentNode } from './roots';
import { useTargetSearch } from './search';

const MOST = '9';

interface SendToProps extends DialogProps {
  /** In the list of what Esc closes. */
  name: string;
  title: string;
  messages: readonly Outgoing[];
  /** Large things show in their conversations how far they are: nobody has to wait for them here. */
  hasUploads?: boolean;
  /** Told whether anything was sent. */
  onClose(isSent: boolean): void;
}

/** Sends all messages to one conversation, in their order, if it can be opened. */
async function sendTo(
  target: SelectionEntry,
  { messages, hasUploads }: SendToProps,
  onSent: () => void,
): Promise<void> {
  const { key: sessionId, name: title } = target;
  const type = conversationTypeOf(target) ?? '1';
  const opened = await openOrCreateSession({
    type,
    sessionId,
    data: { title },
    openSession: false,
  });
  if (!isResSuccess(opened)) return;
  const sending = messages.map((message) => sendMessages({ sessionId, ...message }));
  onSent();
  if (!hasUploads) await Promise.allSettled(sending);
}

/** Sends messages to conversations that the user chooses. */
export function SendTo(props: SendToProps) {
  const { layer, name, title, onClose } = props;
  const [loading, setLoading] = useState(false);
  const [disabled, setDisabled] = useState(true);
  const [treeBefore] = useState(() => recentNode('singleAndGroup'));
  const search = useTargetSearch(true);
  /** Who leaves while the messages are on their way doesn't call them back. */
  const isSent = useRef(false);
  const isClosed = useRef(false);
  const close = () => {
    if (isClosed.current) return;
    isClosed.current = true;
    layer.remove();
    onClose(isSent.current);
  };

  const forward = async (targets: SelectionEntry[]) => {
    setLoading(true);
    const onSent = () => {
      isSent.current = true;
    };
    await Promise.all(targets.map((target) => sendTo(target, props, onSent)));
    close();
  };

  return (
    <PickerFrame
      {...{ layer, treeBefore, name, title }}
      tree={NO_ROOTS}
      max={MOST}
      onExceedMax={getText('messageForward.max', '最多选择{text}个会话').replace('{text}', MOST)}
      zIndex="8000"
      bottomBtn={[yes({ loading, disabled }), no()]}
      onSearchChange={search}
      onSelectedChange={({ list }) => setDisabled(list.length === 0)}
      onClose={close}
      onClickBtn={(button, targets) => {
        if (button.key !== 'yes') close();
        else if (!loading && !button.disabled) void forward(targets);
      }}
    />
  );
}
