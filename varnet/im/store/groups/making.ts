import { action } from 'mobx';
import ondrel from 'ondrel';
import { codeOf, isLost, isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { loginText } from '../../../shared/page';
import { groupInfoFormat } from '../../../shared/records';
import { isRecord, type Rec, record, text } from '../../../shared/values/read';
import { requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../io';
import type { States } from '../states';
import type { Fields } from './operations';
import type { GroupRecords } from './records';

interface MakingParts {
  records: Pick<GroupRecords, 'setGroupInfo'>;
  /** Brings the list of conversations up to date. */
  refreshList(): Promise<Rec>;
}

/** Makes groups. One whose answer got lost is found in the list: else a second try would make a second one. */
export function groupMaking(
  { session: state }: Pick<States, 'session'>,
  { records, refreshList }: MakingParts,
) {
  const change = changes();

  const groupIds = (): string[] =>
    [...state.sessionInfo.values()]
      .filter(({ type }) => type === ondrel.CONVERSATION_TYPE_GROUP)
      .map(({ id }) => id);

  /** The record of the one group that is listed since `before` and belongs to the user. */
  async function find(before: readonly string[]): Promise<Rec> {
    const listed = await refreshList();
    if (isLost(listed)) return listed;
    for (const group_id of groupIds().filter((id) => !before.includes(id))) {
      const answer: Rec = await io().group.GoGetInfo({ group_id });
      const isOwn = text(record(answer.datas).host_uid) === loginText('uid');
      if (isOwn || isLost(answer)) return answer;
    }
    return { err_code: ondrel.SUCCESS };
  }

  return {
    createGroup: action('创建群', async (fields: Fields<'GoCreateGroup'>): Promise<Rec> => {
      const before = groupIds();
      const answer: Rec = await change('', () => io().group.GoCreateGroup(fields), {
        ask: () => find(before),
        isDone: ({ datas }) => isRecord(datas) && { datas },
      });
      const isMade = isResSuccess(answer);
      const group = groupInfoFormat(record(answer.datas));
      if (isMade && group.id) records.setGroupInfo(group.id, group);
      requestTip.show({
        errMsg: isMade ? '' : reasonOf(answer),
        errCode: codeOf(answer),
        errType: 'createGroup',
      });
      return answer;
    }),
  };
}
