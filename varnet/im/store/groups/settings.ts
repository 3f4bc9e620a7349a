import { entries, get, isEqual, isUndefined, mapValues, omitBy, pickBy } from 'lodash-es';
import { action } from 'mobx';
import ondrel from 'ondrel';
import { codeOf, isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { tip } from '../../../shared/messages/kinds/tip';
import { type Rec, record, text } from '../../../shared/values/read';
import { type ErrType, requestTip } from '../../../shared/widgets/request-tip';
import { latest } from '../ids';
import { io } from '../io';
import type { MessageActions } from '../messages';
import { NEWEST } from '../messages/pull-ranges';
import { messagesOf } from '../messages/received';
import { byRecord } from './lookups';
import type { Fields } from './operations';
import type { GroupRecords } from './records';
import type { GroupInfo } from './state';

export type GroupSettings = NonNullable<Fields<'GoUpGroupInfo'>> & {
  group_id: string;
  /** The new notice stays on top of the conversation. */
  noticeStick?: boolean;
};

/** What the user is told after a change; the first key that is in the request counts. */
const TIPS = {
  name: 'editGroupTitle',
  announce: 'editGroupNotice',
  history_setting: 'setGroupHistory',
  validate_setting: 'setGroupJoinValidate',
  at_all_setting: 'setAtAll',
  public_group: 'setPublic',
} as const satisfies { [field: string]: ErrType };

const fieldsOf = Object.keys(TIPS) as (keyof typeof TIPS)[];

/** Settings by their names in the server's record of the group. */
const RECORDED = {
  name: 'name',
  isLookHistryMsg: 'history_setting',
  isValidate: 'validate_setting',
  isAtAll: 'at_all_setting',
  isShowDept: 'display_dept_setting',
  updateGroupOnly: 'update_group_only',
  public_group: 'public_group',
} as const satisfies { [Field in keyof GroupInfo]?: keyof GroupSettings };

/** The server keeps no blanks around a name. */
const trimmed = (value: unknown): string | undefined => text(value)?.trim();

/** The fields of a group that the settings change. */
function changesOf(settings: GroupSettings, { notice }: Partial<GroupInfo>): Partial<GroupInfo> {
  const { announce } = settings;
  const changes = mapValues(RECORDED, (name) => text(settings[name]));
  return {
    ...omitBy(changes, isUndefined),
    ...(announce !== undefined && { notice: { ...record(notice), groupNotice: announce } }),
  };
}

interface SettingsParts extends Pick<GroupRecords, 'getGroupData' | 'mergeGroupInfo'> {
  inStep(group: GroupInfo): void;
  messages: Pick<MessageActions, 'stickMessage' | 'fetchMessages'>;
}

export const groupSettings = (parts: SettingsParts) => {
  const { getGroupData, mergeGroupInfo, inStep, messages } = parts;
  const change = changes();

  /** Finds the message that tells of the group's notice. */
  async function findNotice(group_id: string): Promise<Rec> {
    const page = { type: ondrel.CONVERSATION_TYPE_GROUP, fromId: group_id, ...NEWEST };
    const tips_srv_msg_id = messagesOf((await messages.fetchMessages(page)) ?? {})
      .filter(({ type, msg }) => type === tip.type && tip.read(msg).event === 'updateAnnounce')
      .reduce((id, { serverId }) => latest(id, serverId), '');
    return { tips_srv_msg_id, group_id };
  }

  /** Keeps the message that tells of the notice on top. An answer that got lost hasn't named it. */
  async function stick(id: string, { datas }: Rec): Promise<void> {
    const { tips_srv_msg_id, group_id } = record(datas ?? (await findNotice(id)));
    const [message_ids, conversation_id] = [text(tips_srv_msg_id), text(group_id)];
    if (!message_ids || !conversation_id) return;
    void messages.stickMessage({ conversation_id, message_ids, conversation_type: '2' });
  }

  return {
    updateGroup: action('更新群信息', async (settings: GroupSettings): Promise<Rec> => {
      const { noticeStick, ...fields } = settings;
      const { group_id, ...values } = fields;
      let before: Partial<GroupInfo> = {};
      const answer: Rec = await change(
        `${group_id} ${Object.keys(values)}`,
        () => {
          before = getGroupData(group_id) ?? {};
          return io().group.GoUpGroupInfo(fields);
        },
        byRecord(group_id, ({ announce, ...group }) => {
          const stored: Rec = { ...group, announce: record(announce).groupNotice };
          return entries(values).every(([name, value]) => trimmed(stored[name]) === trimmed(value));
        }),
      );
      const isDone = isResSuccess(answer);
      if (isDone) {
        // A field that isn't as it was has been changed by somebody else since, and a notice has
        // told it.
        const now = getGroupData(group_id) ?? {};
        const isSame = (_: unknown, field: string) => isEqual(get(now, field), get(before, field));
        mergeGroupInfo(group_id, pickBy(changesOf(fields, now), isSame));
      }
      const changed = fieldsOf.find((field) => fields[field] !== undefined);
      if (changed === 'announce' && noticeStick && isDone) void stick(group_id, answer);
      if (changed === 'public_group' && isDone) {
        const group = getGroupData(group_id);
        if (group) inStep(group);
      }
      if (changed) {
        requestTip.show({
          errCode: codeOf(answer),
          errType: TIPS[changed],
          subMsg: isDone ? undefined : reasonOf(answer),
        });
      }
      return answer;
    }),
  };
};
