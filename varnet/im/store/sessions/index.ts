import { action } from 'mobx';
import type { GroupRecords } from '../groups/records';
import type { MessageActions } from '../messages';
import type { States } from '../states';
import { drafts } from './drafts';
import type { SessionRecords } from './records';
import { removal } from './removal';
import { sessionSnapshot } from './snapshot';
import { listSync } from './sync';
import type { TrainLights } from './train-lights';
import { unreadMarks } from './unread';

export interface SessionParts {
  states: States;
  records: SessionRecords;
  lights: TrainLights;
  groups: GroupRecords;
  messages: MessageActions;
}

/** Everything that changes conversations, by the names that the screens call. */
export function sessionActions({ states, records, lights, groups, messages }: SessionParts) {
  const { session: state } = states;
  const written = drafts(states);
  const removing = removal(states, { drafts: written, groups, messages });
  const snapshot = sessionSnapshot(states, () => {});
  const sync = listSync(states, { records, removing, snapshot });

  const init = action('数据初始化', (): void => {
    state.sessionList = [];
    state.sessionInfo.clear();
    state.sesListUc = {};
    state.current = '-1';
    state.settingSwitch = false;
    void snapshot.restart();
    written.load();
  });

  return {
    init,
    destroy: init,
    idxDbReady: () => snapshot.ready(),
    ...written,
    ...records,
    ...removing,
    ...unreadMarks(states, records, lights),
    ...sync,
  };
}

export type SessionActions = ReturnType<typeof sessionActions>;
