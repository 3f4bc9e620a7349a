/*
 * Decides whether a message gets a tick box, and draws it. choiceOf reads the ticked ids of the
 * conversation from the store, and ChoiceBox changes them through the store's actions, so a click
 * comes back as a new choice when the observer draws again.
 */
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

/** While the user ticks messages of the conversation: whether this one can be, and is. For observers. */
export function choiceOf(props: MessageItemFrameProps): Choice | undefined {
  const { data, sessionData, isCollection } = props;
  const { serverId, sendLoading, uploadLoading, sendError, uploadError, msg } = data;
  const type = text(msg.r?.type) ?? '';
  // An entry for the conversation, even one without ids, means that ticking is going on; without
  // an entry no box is drawn.
  const chosen = store.state.message.multiMsgIds.get(sessionData?.id ?? '');
  if (!serverId || isCollection || !chosen || type === kinds.tip.type) return undefined;
  // A message that is still being sent, or has failed, keeps its box, but disabled.
  const isHere = sendLoading || uploadLoading || sendError || uploadError;
  const canChoose = !isHere && kindOf(type).offers.includes('multi');
  // The ids are the keys of the entry. A message that can't be chosen never counts as chosen, even
  // if its id is among them.
  return { canChoose, isChosen: canChoose && serverId in chosen };
}

function titleOf({ canChoose, isChosen }: Choice): string {
  // Tested first, because a chosen message can be chosen as well and would get the wrong title
  // below.
  if (isChosen) return getText('messagePage.multi.on', '点击取消选择本条消息');
  if (canChoose) return getText('messagePage.multi.off', '点击选择本条消息');
  return getText('messagePage.multi.unable', '本条消息不支持多选操作');
}

interface ChoiceBoxProps {
  choice: Choice;
  sessionId: string;
  id: string;
}

/** All of the message is the box's label. */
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
