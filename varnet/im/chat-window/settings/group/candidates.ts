/*
 * Sorts group members by raw record fields and turns them into name tags and picker rows. The
 * small predicates do the reading, and both `tagOf` and `candidates` build on them and on
 * `outsideTag`. The two differ over a member with no companies: the list shows a tag for him if
 * his label marks a robot, while the picker takes him for a robot unless `is_one_company` is
 * absent.
 */
import { getText } from '../../../../shared/lang';
import { list, text } from '../../../../shared/values/read';
import { membersOf } from '../../../members/members-of';
import { isManager, isOwner } from '../../../members/roles';
import type { Candidate } from '../../../pickers';
import type { GroupMemberRecord } from '../../../store/groups/state';

const ROBOT = 1;

/**
 * An absent field isn't '0', so a member about whom nothing is known doesn't count as outside.
 */
export const isOutside = (member: GroupMemberRecord): boolean =>
  text(member.is_one_company) === '0';
const isContact = (member: GroupMemberRecord): boolean => text(member.is_external_user) === '1';
const isRobot = (member: GroupMemberRecord): boolean => Number(member.label) === ROBOT;
const isUnknown = (member: GroupMemberRecord): boolean => member.is_one_company === undefined;
const hasCompany = (member: GroupMemberRecord): boolean => list(member.corp_list).length > 0;

interface MemberTag {
  text: string;
  className: string;
}

const robotTag = (): MemberTag => ({
  text: getText('tag.robot', '数字人'),
  className: 'im-tag',
});

/** Who isn't of the user's own organisation. */
function outsideTag(member: GroupMemberRecord): MemberTag | undefined {
  const className = 'im-tag im-tag1';
  // A contact is tested first: with `is_external_user` '1' and `is_one_company` '0' he gets 联系人,
  // not 外部.
  if (isContact(member)) return { text: getText('tag.friends', '联系人'), className };
  return isOutside(member) ? { text: getText('tag.outside', '外部'), className } : undefined;
}

export function tagOf(member: GroupMemberRecord): MemberTag | undefined {
  // The label decides before the companies do, so a robot with a filled `corp_list` still gets the
  // robot tag.
  if (isRobot(member)) return robotTag();
  return hasCompany(member) ? outsideTag(member) : undefined;
}

/** Who may become owner, or manager. */
export const candidates = (id: string, kind: 'setGroupMain' | 'setGroupAdmin'): Candidate[] =>
  membersOf(id)
    .filter(({ memtype }) => !isOwner(memtype))
    .map((member) => {
      // Outsiders and robots stay in the list for a new owner, but with both flags false. For
      // managers the flags are true whoever the member is.
      const isFit = kind === 'setGroupAdmin' || !(isOutside(member) || isRobot(member));
      return {
        key: member.uid,
        name: text(member.name) ?? '',
        avatar: text(member.avatar_url) ?? '',
        avatarId: member.avatar ?? '',
        checked: isManager(member.memtype),
        isSelected: isFit,
        isChangeChecked: isFit,
        small: hasCompany(member) || isUnknown(member) ? outsideTag(member) : robotTag(),
      };
    });
