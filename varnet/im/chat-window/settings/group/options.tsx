/*
 * Draws the options of a group: how people join, a set of on/off rules, the user's own settings,
 * and the links to name a new owner or managers. What is shown depends on the user's permissions
 * in the stored group. `Joining` and `Rules` both write through `save`, one field at a time. The
 * links go through `choose`, which fetches the members anew before it opens a picker over the bus.
 */
import { observer } from 'mobx-react';
import { isResSuccess } from '../../../../shared/answers/answer';
import { handsFree } from '../../../../shared/answers/free-hands';
import { getText } from '../../../../shared/lang';
import { bus } from '../../../../shared/page';
import { im } from '../../../../shared/page/event-names';
import type { SessionRecord } from '../../../../shared/types';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { toast } from '../../../../shared/widgets/toast';
import { isOwner, leads } from '../../../members/roles';
import { store } from '../../../store';
import type { GroupSettings } from '../../../store/groups/settings';
import type { GroupInfo } from '../../../store/groups/state';
import { OwnSettings } from '../own-settings';
import { LinkRow, SwitchRow, useChoice } from '../rows';
import { candidates } from './candidates';

const TIP_SECONDS = 3;

/**
 * Sends the changed field with the group's id and leaves the others out. Resolves to false if the
 * server refuses, which the rows get as their result.
 */
const save = async (id: string, change: Partial<GroupSettings>): Promise<boolean> =>
  isResSuccess(await store.action.group.updateGroup({ group_id: id, ...change }));

/**
 * In each row: the value sent to the server, the end of the text key, and the words used when
 * there is no translation.
 */
const JOINING = [
  ['0', 'all', '无需验证'],
  ['1', 'admin', '需要群主或管理员验证'],
  ['2', 'admin1', '仅群主和管理员可邀请'],
] as const;

/**
 * With no `isValidate` the choice starts as an empty string, which equals none of the values, so
 * no row is checked.
 */
function Joining({ group: { id, isValidate = '' } }: { group: GroupInfo }) {
  const [chosen, choose] = useChoice(isValidate, (validate_setting) =>
    save(id, { validate_setting }),
  );
  const title = getText('groupSetting.join', '入群验证');
  return (
    <div className="setting-part" role="radiogroup" aria-label={title}>
      <h4>{title}</h4>
      {JOINING.map(([value, key, otherwise]) => (
        // biome-ignore lint/a11y/useSemanticElements: a row of its own look
        <button
          key={value}
          type="button"
          className="setting-row option"
          role="radio"
          aria-checked={chosen === value}
          onClick={() => void choose(value)}
        >
          <span>{getText(`groupSetting.validate.${key}`, otherwise)}</span>
          {chosen === value && <SvgIcon type="check" />}
        </button>
      ))}
    </div>
  );
}

/**
 * Ties one switch to the field it reads and the setting it writes. The two names often differ:
 * `isAtAll` is read, `at_all_setting` is sent.
 */
interface Rule {
  field: keyof GroupInfo;
  /** What the server calls it. */
  name: keyof GroupSettings;
  /**
   * The key is without its prefix, which `words` adds: 'atAll' is looked up as
   * 'groupSetting.atAll'.
   */
  title: [key: string, otherwise: string];
  note?: [key: string, otherwise: string];
}

/**
 * A new switch needs just an entry here, provided that 1 means on and 0 means off, since `Rules`
 * reads and writes them all that way.
 */
const RULES: readonly Rule[] = [
  { field: 'isAtAll', name: 'at_all_setting', title: ['atAll', '仅群主和管理员可@所有人'] },
  {
    field: 'updateGroupOnly',
    name: 'update_group_only',
    title: ['setNameAndAvatar', '仅群主和管理员可修改群名及头像'],
  },
  {
    field: 'isLookHistryMsg',
    name: 'history_setting',
    title: ['history', '新成员查看聊天记录'],
    note: ['historyHint', '开启时“新加入的成员可查看历史聊天记录”'],
  },
  {
    field: 'isShowDept',
    name: 'display_dept_setting',
    title: ['displayDept', '群聊会话界面，显示群成员部门信息'],
  },
  {
    field: 'public_group',
    name: 'public_group',
    title: ['public', '设为公开群'],
    note: ['publicHint', '开启后，群组展示“公开”标签，同组织成员可通过搜索加入该群'],
  },
];

const words = ([key, otherwise]: [string, string]): string =>
  getText(`groupSetting.${key}`, otherwise);

/**
 * Compares as numbers, so 1 and '1' are both on, and an absent field is off. Turning on the
 * history rule sends `history_setting: '1'`, turning it off sends '0'.
 */
const Rules = ({ group }: { group: GroupInfo }) => (
  <div className="setting-part">
    {RULES.map(({ field, name, title, note }) => (
      <SwitchRow
        key={name}
        title={words(title)}
        note={note && words(note)}
        checked={Number(group[field]) === 1}
        onChange={(isOn) => save(group.id, { [name]: isOn ? '1' : '0' })}
      />
    ))}
  </div>
);

/**
 * Opens the picker for a new owner or for managers. `kind` is both the name of the bus event and
 * what tells `candidates` whom to mark as fit.
 */
async function choose(group: GroupInfo, kind: 'setGroupMain' | 'setGroupAdmin'): Promise<void> {
  const { id, mainUid = '' } = group;
  // Taken before the wait and asked after it. If it says no by then, the picker is dropped without
  // a word.
  const mayAsk = handsFree();
  const members = await store.action.group.syncGroupMemberList(id, true);
  if (!mayAsk()) return;
  // The owner is in this list himself, so it takes two members to have somebody to choose. With
  // one, or with an empty list, a toast says that there is nobody else.
  if (members.length > 1) {
    bus()?.emit(im[kind], { id, mainUid, members: candidates(id, kind) });
    return;
  }
  const content = getText('groupSetAdmin.info.memberEmpty', '群内暂无其他成员');
  toast.info({ content, duration: TIP_SECONDS });
}

interface GroupOptionsProps {
  groupId: string;
  session: SessionRecord;
}

/** How a group is run, for those who lead it, and what each member sets for himself. */
export const GroupOptions = observer(function GroupOptions(props: GroupOptionsProps) {
  const { groupId, session } = props;
  const group = store.state.group.groupInfo.get(groupId);
  // Nothing is drawn until the group is in the store, since the permissions come from it. After
  // that, `OwnSettings` is there for every member, the joining and rule parts for those who lead,
  // and the two links for the owner.
  if (!group) return null;
  return (
    <>
      {leads(group.permissions) && (
        <>
          <Joining group={group} />
          <Rules group={group} />
        </>
      )}
      <OwnSettings session={session} pinTitle={getText('groupSetting.setTop', '群置顶')} />
      {isOwner(group.permissions) && (
        <div className="setting-part">
          <LinkRow
            title={getText('groupOut.button.setMain', '转让群主')}
            onClick={() => void choose(group, 'setGroupMain')}
          />
          <LinkRow
            title={getText('groupSetting.setAdmin', '设置群管理员')}
            onClick={() => void choose(group, 'setGroupAdmin')}
          />
        </div>
      )}
    </>
  );
});
