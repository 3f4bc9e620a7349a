import { action } from 'mobx';
import ondrel from 'ondrel';
import type { GroupRecords } from '../groups/records';
import type { MessageActions } from '../messages';
import type { States } from '../states';
import type { Drafts } from './drafts';
import { removedIds } from './removed-ids';

interface Holders {
  written: Pick<Drafts, 'updateDrafts'>;
  groups: Pick<GroupRecords, 'setGroupInfo'>;
  messages: Pick<MessageActions, 'clearMessageList'>;
}

/** Takes a conversation away here, with all that belongs to it. */
export const removal = (
  { session: state }: Pick<States, 'session'>,
  { written, groups, messages }: Holders,
) => ({
  removeSesInfo: action('删除本地的会话数据', (id: string): void => {
    const isGroup = state.sessionInfo.get(id)?.type === ondrel.CONVERSATION_TYPE_GROUP;
    if (isGroup) groups.setGroupInfo(id);
    removedIds.add(id);
    state.sessionInfo.delete(id);
    if (state.sessionList.some((entry) => entry.id === id)) {
      state.sessionList = state.sessionList.filter((entry) => entry.id !== id);
    }
    written.updateDrafts(id);
    messages.clearMessageList(id);
  }),
});

export type Removal = ReturnType<typeof removal>;
