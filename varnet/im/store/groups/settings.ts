import { action } from 'mobx';
import { codeOf, isResSuccess, reasonOf } from '../../../shared/answer';
import { type Rec, record, text } from '../../../shared/read';
import { type ErrType, requestTip } from '../../../shared/request-tip';
import { io } from '../io';
import type { MessageActions } from '../messages';
import type { Fields } from './operations';
import type { GroupRecords } from './records';
import type { GroupInfo } from './state';

export type GroupSettings = NonNullable<Fields<'GoUpGroupInfo'>> & {
  group_id: string;
  /** The new notice stays on top of the conversation. */
  noticeStick?: boolean;
};

/** What the user reads of a change; the first that is in the request counts. */
const TIPS = {
  name: 'editGroupTitle',
  announce: 'editGroupNotice',
  history_setting: 'setGroupHistory',
  validate_setting: 'setGroupJoinValidate',
  at_all_setting: 'setAtAll',
  public_group: 'setPublic',
} as const satisfies { [field: string]: ErrType };

const fieldsOf = Object.keys(TIPS) as (keyof typeof TIPS)[];

interface SettingsParts {
  records: GroupRecords;
  inStep(group: GroupInfo): void;
  messages: Pick<MessageActions, 'stickMessage'>;
}

export const groupSettings = ({ records, inStep, messages }: SettingsParts) => {
  /** The message that tells of the notice. */
  function stick(answer: Rec): void {
    const { tips_srv_msg_id, group_id } = record(answer.datas);
    const [message_ids, conversation_id] = [text(tips_srv_msg_id), text(group_id)];
    if (!message_ids || !conversation_id) return;
    void messages.stickMessage({ conversation_id, message_ids, conversation_type: '2' });
  }

  return {
    updateGroup: action('更新群信息', async (settings: GroupSettings): Promise<Rec> => {
      const { noticeStick, ...fields } = settings;
      const { group_id, public_group, display_dept_setting } = fields;
      const answer: Rec = await io().group.GoUpGroupInfo(fields);
      const isDone = isResSuccess(answer);
      const changed = fieldsOf.find((field) => fields[field] !== undefined);
      if (changed === 'announce' && noticeStick) stick(answer);
      if (changed === 'public_group' && isDone) {
        records.mergeGroupInfo(group_id, { public_group: text(public_group) });
        const group = records.getGroupData(group_id);
        if (group) inStep(group);
      }
      if (changed) {
        requestTip.show({
          errCode: codeOf(answer),
          errType: TIPS[changed],
          subMsg: isDone ? undefined : reasonOf(answer),
        });
      }
      if (isDone && display_dept_setting !== undefined) {
        records.mergeGroupInfo(group_id, { isShowDept: text(display_dept_setting) });
      }
      return answer;
    }),
  };
};
