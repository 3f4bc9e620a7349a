import { computed } from 'mobx';
import { mainState } from '../../../shared/page';
import type { SessionFlags, SessionRecord } from '../../../shared/types';
import type { States } from '../../store/states';

/** A conversation as its row in the list shows it. */
export type SessionView = Partial<Omit<SessionRecord, 'flags'>> & {
  id: string;
  flags?: Partial<SessionFlags>;
  /** Summary of the last message. */
  msgTxt?: string;
};

/** Where the picture lies of a conversation, of which any of these may be known. */
function getAvatarUrl(avatar = '', url = '', id = ''): string {
  const users = mainState()?.userInfo;
  return (
    url ||
    (avatar && users?.avatarInfo.get(avatar)?.url) ||
    (id && users?.userInfo.get(id)?.avatarUrl) ||
    ''
  );
}

/** What the screens show of the conversations. Each is computed when somebody reads it. */
export function sessionViews({ session: state }: States) {
  const all = computed((): SessionView[] =>
    state.sessionList.map(({ id }) => state.sessionInfo.get(id) ?? { id }),
  );
  return {
    get recentAllSessions() {
      return all.get();
    },
    getAvatarUrl,
  };
}

export type SessionViews = ReturnType<typeof sessionViews>;
