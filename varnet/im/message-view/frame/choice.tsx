import { getText } from '../../../shared/lang';
import { kindOf, kinds } from '../../../shared/messages';
import { text } from '../../../shared/values/read';
import { AppCheckbox } from '../../../shared/widgets/app-checkbox';
import { store } from '../../store';
import type { MessageItemFrameProps } from '.';

interface Choice {
  canChoose: boolean;
  isChosen: boolean;
}

/**
 * Whether the message can be ticked, and is ticked; undefined while the user doesn't choose
 * messages. For observers.
 */
export function choiceOf(props: MessageItemFrameProps): Choice | undefined {
  const { data, sessionData, isCollection } = props;
  const { serverId, sendLoading, uploadLoading, sendError, uploadError, msg } = data;
  const type = text(msg.r?.type) ?? '';
  const chosen = store.state.message.multiMsgIds.get(sessionData?.id ?? '');
  if (!serverId || isCollection || !chosen || type === kinds.tip.type) return undefined;
  const isHere = sendLoading || uploadLoading || sendError || uploadError;
  const canChoose = !isHere && kindOf(type).offers.includes('multi');
  return { canChoose, isChosen: canChoose && serverId in chosen };
}

function titleOf({ canChoose, isChosen }: Choice): string {
  if (isChosen) return getText('messagePage.multi.on', '点击取消选择本条消息');
  if (canChoose) return getText('messagePage.multi.off', '点击选择本条消息');
  return getText('messagePage.multi.unable', '本条消息不支持多选操作');
}

interface ChoiceBoxProps {
  choice: Choice;
  sessionId: string;
  id: string;
}

/**
 * The box with which a message is ticked. As its label covers the whole message, a click anywhere
 * on it ticks it.
 */
export function ChoiceBox({ choice, sessionId, id }: ChoiceBoxProps) {
  const { addMultiSelect, delMultiSelect } = store.action.message;
  return (
    <AppCheckbox
      className="msg-multi-checkbox"
      title={titleOf(choice)}
      checked={choice.isChosen}
      disabled={!choice.canChoose}
      onChange={(isChosen) => (isChosen ? addMultiSelect : delMultiSelect)(sessionId, id)}
    />
  );
}
