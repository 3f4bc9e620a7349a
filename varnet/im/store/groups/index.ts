/*
 * Joins the group store's records, snapshots, requests and settings into one object of actions.
 * Details travel from `getGroupInfo` into the records and from there, through `inStep`, to the
 * list of conversations. The same `news` is shared by `getGroupInfo`, the member lists and
 * `noteGroup`, so that a change heard of while a request runs can outrank its answer.
 */
import { pickBy } from 'lodash-es';
import { action } from 'mobx';
import { isLost, isResSuccess } from '../../../shared/answers/answer';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import { Latest } from '../../../shared/answers/latest';
import { missing } from '../../../shared/answers/missing';
import { sharedRequests } from '../../../shared/answers/shared-requests';
import { loginText } from '../../../shared/page';
import { groupInfoFormat } from '../../../shared/records';
import { getCurrTs } from '../../../shared/shared-utils';
import { type Rec, record } from '../../../shared/values/read';
import { io } from '../io';
import type { MessageActions } from '../messages';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import { sessionInStep } from './in-step';
import { leaving } from './leaving';
import { groupMaking } from './making';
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
  /** Brings the list of conversations up to date. */
  refreshList(): Promise<Rec>;
}

export type GroupAnswer = Rec & { formatData?: GroupInfo };

/** Everything that changes groups, by the names that the screens call. */
export function groupActions(parts: GroupParts) {
  const { states, records, sessions, messages, refreshList } = parts;
  const { group: state } = states;
  const snapshots = groupSnapshots(states, records);
  const inStep = sessionInStep(states, sessions);
  const answers = new Latest(() => loginText('uid'));
  const news = freshAnswers();

  /**
   * For news of a group from anywhere but `getGroupInfo`: details that are on their way are older
   * than these.
   */
  const mergeGroupInfo = action(
    '增量更新群信息',
    (id: string, fields: Partial<GroupInfo>): void => {
      // The news is noted under the names of the changed fields before they are stored, so
      // `getGroupInfo` can keep just these and take the rest from its answer.
      news.onNews(Object.keys(fields), id);
      records.mergeGroupInfo(id, fields);
    },
  );

  const init = action('数据初始化', (): void => {
    state.groupInfo.clear();
    state.groupMembers.clear();
    leaving.clear();
    // Has to follow the clearing: restored member lists fill only ids that the map lacks, so
    // entries left from before would win. Nothing waits for it here; callers wait with
    // `idxDbReady`.
    void snapshots.restart();
  });

  const getGroupInfo = sharedRequests(async (group_id: string): Promise<GroupAnswer> => {
    // Taken before the first await, so that `counts` can tell afterwards whether this request
    // still matters.
    const counts = answers.join();
    const ask = (): Promise<Rec> => io().group.GoGetInfo({ group_id });
    const { answer, isOld } = await news.ask(ask, group_id);
    // `unanswered` is declared further down. That works because this line runs after an await,
    // when `groupActions` has already assigned it.
    if (isLost(answer)) unanswered.add(group_id);
    else unanswered.drop(group_id);
    if (!isResSuccess(answer)) return answer;
    // The order of the spreads decides. If the name was merged as "B" during the request and the
    // answer still says "A", `isOld('name')` lets the known "B" overwrite it. With no known record
    // `pickBy` gives {}, and the answer stands alone.
    const group = {
      ...groupInfoFormat(record(answer.datas)),
      ...pickBy(records.getGroupData(group_id), (_, field) => isOld(field)),
      reqTs: getCurrTs(),
    };
    // An answer that no longer counts, or has no id, changes neither the records nor the list, yet
    // the caller still gets it as `formatData`.
    if (counts() && group.id) {
      records.setGroupInfo(group_id, group);
      inStep(group);
    }
    return { ...answer, formatData: group };
  }, news);

  // Asks again for groups whose answer got lost. `getGroupInfo` adds or drops each id itself, so
  // the filter afterwards returns those that failed once more.
  const unanswered = missing('groups', async (ids) => {
    await Promise.all(ids.map((id) => getGroupInfo(id)));
    return ids.filter((id) => unanswered.has(id));
  });

  const { setGroupInfo, getGroupData } = records;
  return {
    init,
    destroy: init,
    idxDbReady: snapshots.idxDbReady,
    setGroupInfo,
    mergeGroupInfo,
    getGroupData,
    getGroupInfo: action('获取群信息', getGroupInfo),
    /** A notice has told of a group: answers to requests made before are older than it. */
    noteGroup: (id: string): void => news.onNews([], id),
    ...groupMembers(records, snapshots, news),
    ...groupSettings({ getGroupData, mergeGroupInfo, inStep, messages }),
    ...groupOperations(records),
    ...groupMaking(states, { records, refreshList }),
  };
}

export type GroupActions = ReturnType<typeof groupActions>;
