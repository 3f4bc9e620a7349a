/*
 * A picker that sends ready-made messages to the conversations chosen in it. Confirming hands the
 * targets and messages to deliver together with a shared delivery object; closing marks that
 * object as over and reports its isSent to the caller. The confirm button stays disabled while
 * nothing is chosen.
 */
import type { SelectionEntry } from 'component-kit';
import { useState } from 'react';
import { getText } from '../../shared/lang';
import type { Outgoing } from '../../shared/messages';
import { type Delivery, deliver, targetOf } from './deliver';
import { type DialogProps, no, PickerFrame, yes } from './frame';
import { NO_ROOTS, recentNode } from './roots';
import { useTargetSearch } from './search';

const MOST = '9';

interface SendToProps extends DialogProps {
  /** The dialog's name in the list of what Esc closes. */
  name: string;
  title: string;
  messages: readonly Outgoing[];
  /** Told whether anything was sent. */
  onClose(isSent: boolean): void;
}

/** Sends messages to conversations that the user chooses. */
export function SendTo(props: SendToProps) {
  const { layer, name, title, messages, onClose } = props;
  const [loading, setLoading] = useState(false);
  const [disabled, setDisabled] = useState(true);
  const [treeBefore] = useState(() => recentNode('singleAndGroup'));
  const search = useTargetSearch(true);
  const [delivery] = useState<Delivery>(() => ({ isSent: false, isOver: false }));
  const close = () => {
    // Both the end of forward and the frame's own closing lead here. The flag lets only the first
    // through, so the caller is told once.
    if (delivery.isOver) return;
    delivery.isOver = true;
    layer.remove();
    // Read at the moment of closing. If the user closes during a delivery, the caller learns what
    // holds by then, and nothing later.
    onClose(delivery.isSent);
  };

  const forward = async (chosen: SelectionEntry[]) => {
    setLoading(true);
    await deliver(chosen.map(targetOf), messages, delivery);
    close();
  };

  return (
    <PickerFrame
      layer={layer}
      treeBefore={treeBefore}
      name={name}
      title={title}
      tree={NO_ROOTS}
      max={MOST}
      onExceedMax={getText('messageForward.max', '最多选择{text}个会话', { text: MOST })}
      zIndex="8000"
      bottomBtn={[yes({ loading, disabled }), no()]}
      onSearchChange={search}
      onSelectedChange={({ list }) => setDisabled(list.length === 0)}
      onClose={close}
      onYes={(chosen) => void forward(chosen)}
    />
  );
}
