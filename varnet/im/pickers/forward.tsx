import { Modal, type SelectionEntry } from 'component-kit';
import { useRef, useState } from 'react';
import { isResSuccess } from '../../shared/answer';
import { getText } from '../../shared/lang';
import { forwardedMessage, type Outgoing } from '../../shared/messages';
import { openOrCreateSession } from '../opener';
import { sendMessages } from '../send';
import { conversationTypeOf } from './chosen';
import { type DialogProps, no, openPicker, PickerFrame, yes } from './frame';
import type { ForwardRequest } from './index';
import { NO_ROOTS, recentNode } from './roots';
import { useTargetSearch } from './search';

const MOST = '9';
const MASK = '-2';

const titleOf = ({ title }: ForwardRequest): string =>
  title || getText('messageForward.title', '转发');

interface ForwardProps extends DialogProps {
  request: ForwardRequest;
  messages: readonly Outgoing[];
}

/** Sends all messages to one conversation, in their order, if it can be opened. */
async function sendTo(
  target: SelectionEntry,
  messages: readonly Outgoing[],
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
  await Promise.allSettled(sending);
}

function ForwardMessage({ layer, request, messages }: ForwardProps) {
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
    request.onCallback?.(isSent.current);
  };

  const forward = async (targets: SelectionEntry[]) => {
    setLoading(true);
    const onSent = () => {
      isSent.current = true;
    };
    await Promise.all(targets.map((target) => sendTo(target, messages, onSent)));
    close();
  };

  return (
    <PickerFrame
      {...{ layer, treeBefore }}
      name="ForwardMessage"
      title={titleOf(request)}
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

/** Says that there is nothing to choose conversations for. */
function tellNone(request: ForwardRequest): void {
  Modal.show({
    title: titleOf(request),
    content: getText('messageForward.none', '没有可转发的消息！'),
    btn: [{ txt: getText('button.know', '我知道了'), type: 'primary' }],
    onClickKey: (key) => {
      if (key !== MASK) request.onCallback?.(false);
    },
  });
}

export function forwardMessage(request: ForwardRequest): void {
  const messages = request.messages.flatMap((message) => forwardedMessage(message) ?? []);
  if (messages.length === 0) tellNone(request);
  else openPicker((layer) => <ForwardMessage {...{ layer, request, messages }} />);
}
