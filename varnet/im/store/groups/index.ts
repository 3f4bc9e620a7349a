import { action } from 'mobx';
import { isResSuccess } from '../../../shared/answer';
import { Latest } from '../../../shared/latest';
import { loginText } from '../../../shared/page';
import { type Rec, record } from '../../../shared/read';
import { groupInfoFormat } from '../../../shared/records';
import { sharedRequests } from '../../../shared/shared-requests';
import { getCurrTs } from '../../../shared/shared-utils';
import { io } from '../io';
import type { MessageActions } from '../messages';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import { sessionInStep } from './in-step';
import { groupMembers } from './members';
import { groupOperations } from './operations';
import type { GroupRecords } from './records';
import { groupSettings } from './settings';
import { groupSnapshots } from './snapshot';
import type { GroupInfo } from './state';

interface GroupParts {
  states: States;
  records: GroupRecords;
  sessions: SessionRecords;
  messages: MessageActions;
}

export type GroupAnswer = Rec & { formatData?: GroupInfo };

/** Everything that changes groups, by the names that the screens call. */
export function groupActions({ states, records, sessions, messages }: GroupParts) {
  const { group: state } = states;
  const snapshots = groupSnapshots(states, records);
  const inStep = sessionInStep(states, sessions);
  const answers = new Latest(() => loginText('uid'));

  const init = action('数据初始化', (): void => {
    state.groupInfo.clear();
    state.groupMembers.clear();
    void snapshots.restart();
  });

  const getGroupInfo = sharedRequests(async (group_id: string): Promise<GroupAnswer> => {
    const counts = answers.join();
    const answer: Rec = await io().group.GoGetInfo({ group_id });
    if (!isResSuccess(answer)) return answer;
    const group = { ...groupInfoFormat(record(answer.datas)), reqTs: getCurrTs() };
    if (counts() && group.id) {
      records.setGroupInfo(group_id, group);
      inStep(group);
    }
    return { ...answer, formatData: group };
  });

  const { setGroupInfo, mergeGroupInfo, getGroupData } = records;
  return {
    init,
    destroy: init,
    idxDbReady: snapshots.idxDbReady,
    setGroupInfo,
    mergeGroupInfo,
    getGroupData,
    getGroupInfo: action('获取群信息', getGroupInfo),
    ...groupMembers(records, snapshots),
    ...groupSettings({ records, inStep, messages }),
    ...groupOperations(records),
  };
}

export type GroupActions = ReturnType<typeof groupActions>;
