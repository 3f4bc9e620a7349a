import { geData } from '../data-handle/main';
import { changing, reading } from './config';

const group_id = '';

export const createGroup = changing<
  | 'dids'
  | 'members'
  | 'name'
  | 'announce'
  | 'did'
  | 'mem_num_limit'
  | 'history_setting'
  | 'validate_setting'
>({
  path: 'im/group/createGroup',
  // An empty list sends nothing.
  before: {
    dids: [],
    members: [],
    name: [],
    announce: [],
    did: [],
    mem_num_limit: '',
    history_setting: '',
    validate_setting: '',
  },
});

export const dismissGroup = changing<'group_id'>({
  path: 'im/group/dismissGroup',
  before: { group_id },
});

export const transferGroup = changing<'group_id' | 'owner_uid' | 'quit'>({
  path: 'im/group/transferGroup',
  before: { group_id, owner_uid: '', quit: '0' },
});

export const setGroupManager = changing<'group_id' | 'manager_uids'>({
  path: 'im/group/setGroupManager',
  before: { group_id, manager_uids: [] },
});

export const unsetGroupManager = changing<'group_id' | 'unset_manager_uids'>({
  path: 'im/group/unsetGroupManager',
  before: { group_id, unset_manager_uids: [] },
});

export const uploadGroupAvatar = changing<'group_id' | 'file'>({
  path: 'im/group/uploadGroupAvatar',
  before: { group_id, file: '' },
});

export const addGroupMember = changing<'group_id' | 'dids' | 'members'>({
  path: 'im/group/addGroupMember',
  before: { group_id },
});

export const removeGroupMember = changing<'group_id' | 'members'>({
  path: 'im/group/removeGroupMember',
  before: { group_id, members: [] },
});

export const quitGroup = changing<'group_id'>({
  path: 'im/group/quitGroup',
  before: { group_id },
});

export const applyJoinGroup = changing<'group_id' | 'inviter_uid' | 'join_type'>({
  path: 'im/group/applyJoinGroup',
  before: { group_id, inviter_uid: '0', join_type: '0' },
});

export const getMemberGroupInfo = reading<'group_id'>({
  path: 'im/group/getMemberGroupInfo',
  before: { group_id },
});

/** A notice of the group, with who wrote it and when. */
const signed = (groupNotice: unknown) =>
  JSON.stringify({
    editTime: geData.server_time,
    groupNotice,
    editName: geData.user_info.name,
    editUid: geData.uid,
  });

export const upGroupInfo = changing<
  | 'group_id'
  | 'name'
  | 'announce'
  | 'history_setting'
  | 'validate_setting'
  | 'at_all_setting'
  | 'public_group'
  | 'display_dept_setting'
  | 'update_group_only'
>({
  path: 'im/group/updateMemberGroupInfo',
  before: { group_id },
  after: (data) => ('announce' in data ? { announce: signed(data.announce) } : {}),
});

export const getQrcode = reading<'group_id' | 'expire_type'>({
  path: 'im/group/getQrcode',
  // "1" never expires, "2" after seven days.
  before: { expire_type: '1', group_id },
});
