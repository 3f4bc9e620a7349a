import { sortBy } from 'lodash-es';
import { kinds } from '../../../shared/messages';
import type { MessageRecord } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import { store } from '../../store';

type Chosen = Readonly<MessageRecord>;

export const typeOf = ({ msg }: Pick<Chosen, 'msg'>): string => text(msg.r?.type) ?? '';

/**
 * The ticked messages as they are now, in the order of their conversation. One that is no longer here counts as it was;
 * one that was recalled meanwhile is nobody's to hand on.
 */
export function chosenIn(sessionId: string): Chosen[] {
  const { multiMsgIds, messageInfo } = store.state.message;
  const now = Object.entries(multiMsgIds.get(sessionId) ?? {}).map(
    ([id, copy]) => messageInfo.get(id) ?? copy,
  );
  const messages = now.filter((message) => typeOf(message) !== kinds.tip.type);
  return sortBy(messages, [({ time }) => Number(time), ({ msgOrder }) => Number(msgOrder)]);
}
