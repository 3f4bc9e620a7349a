import type { GroupRecord } from '../types';
import { type Rec, shortText, text } from '../values/read';

/** A group as the screens know it. */
export function groupInfoFormat(group: Rec): GroupRecord {
  return {
    id: text(group.group_id) ?? '',
    cid: text(group.host_cid) || text(group.cid),
    did: text(group.did),
    isShowDept: text(group.display_dept_setting),
    isLookHistryMsg: text(group.history_setting),
    isAtAll: text(group.at_all_setting),
    isTop: text(group.user_session_top),
    isCall: text(group.user_msg_setting),
    isValidate: text(group.validate_setting),
    updateGroupOnly: text(group.update_group_only),
    avatar: text(group.icon),
    avatarUrl: text(group.avatar_url),
    avatarType: text(group.icon_type),
    maxNumber: text(group.mem_num_limit),
    name: shortText(group.name),
    sessionId: text(group.session_id),
    type: text(group.type),
    createTime: text(group.create_time),
    updateTime: text(group.update_time),
    notice: group.announce,
    number: text(group.member_count),
    mainCid: text(group.host_cid),
    status: '1',
    isOut: false,
    isInGroup: Number(group.in_group) === 1,
    mainUid: text(group.host_uid),
    mainName: shortText(group.host_name),
    permissions: text(group.user_role_type),
    public_group: text(group.public_group),
  };
}
