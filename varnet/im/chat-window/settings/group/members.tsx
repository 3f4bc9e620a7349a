/*
 * Lists a group's members with search, roles and tags, and lets the user add or remove people.
 * `GroupMemberPanel` owns the keyword, and `MemberList` filters the stored members by it and hands
 * the result to `Windowed`, which draws a `Member` for the rows in view. Adding goes out as an
 * event on the bus, while removing calls the store. Rows read user details from the main state,
 * and `Department` asks for what is missing there.
 */
import { classNames } from 'component-kit/class-names';
import { Windowed } from 'component-kit/windowed';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { getText } from '../../../../shared/lang';
import { bus, mainAction, mainState } from '../../../../shared/page';
import { im, main } from '../../../../shared/page/event-names';
import { getAliasById } from '../../../../shared/records';
import { text } from '../../../../shared/values/read';
import { confirmDialog } from '../../../../shared/widgets/dialogs';
import { SearchField } from '../../../../shared/widgets/search-field';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import { loadingImage } from '../../../../shared/widgets/toast';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { UserAvatar } from '../../../../shared/widgets/user-avatar';
import { matchGroupMember } from '../../../members/match';
import { membersOf } from '../../../members/members-of';
import { isManager, isOwner, leads, mayInvite, mayRemove } from '../../../members/roles';
import { switches } from '../../../message-view/switches';
import { store } from '../../../store';
import type { GroupInfo, GroupMemberRecord } from '../../../store/groups/state';
import { isOutside, tagOf } from './candidates';
import { GroupHead } from './head';

const ROW = 'setting-group-detail-member-item';
/**
 * `Windowed` is told this height for every row, so row 10 begins at 520 pixels. A style that
 * changes the height of a row has to change this number too.
 */
const ROW_PX = 52;
const heightOf = () => ROW_PX;
const MOST = 2000;

/**
 * The user's own alias for a member goes before the member's name. With neither, the name is
 * empty.
 */
const nameOf = ({ uid, name }: GroupMemberRecord): string => getAliasById(uid) || text(name) || '';

function isFound(member: GroupMemberRecord, keyword: string): boolean {
  if (!keyword) return true;
  const word = keyword.toLowerCase();
  const outside = getText('tag.outside', '外部').toLowerCase();
  // Typing the word for outsiders lists them all. The keyword must contain the whole word: 外部
  // does, 外 alone doesn't. Members who aren't outside still go through the usual match, so one
  // with that word in his name can be found too.
  if (word.includes(outside) && isOutside(member)) return true;
  return matchGroupMember(member, keyword);
}

/**
 * Asks by the name shown in the list, alias included. Closing the dialog in any way but 'enter'
 * leaves the group as it is.
 */
async function remove(group: string, member: GroupMemberRecord): Promise<void> {
  const content = getText('groupDeleteMember.content', '确定把{text}移除该群吗？', {
    text: nameOf(member),
  });
  const answer = await confirmDialog({ content, btnType: 'danger' });
  if (answer === 'enter') await store.action.group.removeMember(group, [member.uid]);
}

/**
 * Those who may invite get the picker, with the present members passed as `disableKeys`. Others
 * get a dialog saying that managers invite, so the button needn't be hidden.
 */
function add(group: GroupInfo): void {
  if (mayInvite(group)) {
    const disableKeys = membersOf(group.id).map(({ uid }) => uid);
    bus()?.emit(im.addGroupMember, { disableKeys, max: MOST, id: group.id });
    return;
  }
  const content = getText('groupAddMember.hint', '仅管理员邀请新成员');
  void confirmDialog({ title: getText('groupPage.title', '提示'), content, btnType: 'enter' });
}

/** Where a member works, once somebody has looked at the row. */
const Department = observer(function Department({ uid }: { uid: string }) {
  const known = mainState()?.userInfo.workInfo.get(uid);
  const isMissing = known === undefined;
  // Runs when the row is mounted, and `Windowed` mounts the rows in view, so a large group isn't
  // asked about at once. A user who is known but has no `dn` draws nothing and isn't asked for
  // again.
  useEffect(() => {
    if (isMissing) void mainAction()?.userInfo.batchQueryUserFields([uid]);
  }, [isMissing, uid]);
  return known?.dn ? <small className="one-line">{known.dn}</small> : null;
});

/**
 * An ordinary member gets no mark.
 */
function RoleMark({ role }: { role?: string }) {
  if (isOwner(role)) {
    return <span className="admin_tag lord">{getText('groupRole.owner', '群主')}</span>;
  }
  if (!isManager(role)) return null;
  return <span className="admin_tag manager">{getText('groupRole.manager', '管理员')}</span>;
}

interface MemberProps {
  group: GroupInfo;
  member: GroupMemberRecord;
  /** The row's place in the list, for screen readers. */
  place: number;
  /**
   * Length of the filtered list, not of the group. With few rows in the document, a screen reader
   * can't count them itself: the third of 40 matches is announced from place 3 and count 40.
   */
  count: number;
}

/**
 * An observer of its own, so that a change in one user's details redraws his row and not the whole
 * list.
 */
const Member = observer(function Member(props: MemberProps) {
  const { group, member, place, count } = props;
  const { uid, memtype, avatar } = member;
  const name = nameOf(member);
  const tag = tagOf(member);
  // The avatar in the main state wins over the one in the member record, which serves until the
  // user is known or if he has none there.
  const known = mainState()?.userInfo.userInfo.get(uid);
  // Either the group's setting or the switch is enough. `Number` lets the setting be 1 or '1', and
  // an absent one gives NaN, which is off.
  const hasDepartment = Number(group.isShowDept) === 1 || Boolean(switches._wvq_show_dept);
  const open = () => bus()?.emit(main.personalInfo, { uid });
  return (
    <li
      aria-posinset={place}
      aria-setsize={count}
      className={classNames(ROW, leads(memtype) && `${ROW}-admin`)}
    >
      <UserAvatar uid={uid} name={name} avatar={known?.avatar || avatar} onClick={open} />
      <span className="name-and-note">
        <span className="member-name">
          <button type="button" className="one-line" title={name} onClick={open}>
            {name}
          </button>
          {tag && <span className={tag.className}>{tag.text}</span>}
          <RoleMark role={memtype} />
        </span>
        {hasDepartment && <Department uid={uid} />}
      </span>
      {mayRemove(group, member) && (
        <ToolButton
          icon="iconshanchu"
          title={getText('groupDetails.button.remove', '移除')}
          onClick={() => void remove(group.id, member)}
        />
      )}
    </li>
  );
});

/** Everybody in a group, of whom those in view are drawn. */
const MemberList = observer(function MemberList(props: { group: GroupInfo; keyword: string }) {
  const { group, keyword } = props;
  const members = membersOf(group.id);
  const found = members.filter((member) => isFound(member, keyword));
  // Looks at all members, not at those found: no members at all shows the loading image, while a
  // search without a match shows an empty list.
  if (members.length === 0) return <img className="member-loading" src={loadingImage} alt="" />;
  return (
    <Windowed
      className={classNames('member-list', leads(group.permissions) && 'can-remove')}
      role="list"
      rows={found}
      heightOf={heightOf}
      draw={(member, index) => (
        <Member
          key={member.uid}
          group={group}
          member={member}
          place={index + 1}
          count={found.length}
        />
      )}
    />
  );
});

/** The panel with a group's head and its members. */
export const GroupMemberPanel = observer(function GroupMemberPanel(props: { groupId: string }) {
  const group = store.state.group.groupInfo.get(props.groupId);
  // Kept here because the search field and the list both need it. The hook has to stay above the
  // early return, or the number of hooks would change once the group arrives.
  const [keyword, search] = useState('');
  if (!group) return null;
  return (
    <div className="group-details">
      <GroupHead group={group} />
      <div className="member-tools">
        <SearchField
          value={keyword}
          placeholder={getText('groupDetails.searchPlaceholder', '搜索联系人')}
          onChange={search}
        />
        <button type="button" className="kv-button" onClick={() => add(group)}>
          <SvgIcon type="iconfaqiqunliao" />
          {getText('groupDetails.button.add', '添加新成员')}
        </button>
      </div>
      <MemberList group={group} keyword={keyword} />
    </div>
  );
});
