/*
 * Sends the changes that members and managers make to a group, each with a way to find out from
 * the server whether it took effect. They all go through one `change`, which gets a key, the
 * request and a lookup that compares the group's record or member list with the wanted result.
 * Leaving and dissolving also clear the group from the records on success. Joining, roles,
 * transfer and picture return their answer without a tip, and plain reads go straight to `io`.
 */
import { action } from 'mobx';
import ondrel from 'ondrel';
import { codeOf, isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { changes } from '../../../shared/answers/changes';
import { list, type Rec, text } from '../../../shared/values/read';
import { type ErrType, requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../io';
import { byAbsence, byMembers, byRecord } from './lookups';
import type { GroupRecords } from './records';

type Group = ReturnType<typeof io>['group'];
/**
 * The argument type of a group call by its name, such as `Fields<'GoCreateGroup'>`. A member that
 * can't be called with one argument gives `never`.
 */
export type Fields<Name extends keyof Group> = Group[Name] extends (data: infer Data) => unknown
  ? Data
  : never;

/**
 * The server's code when the group's owner doesn't allow the invitation. It says so in its own
 * words.
 */
const REFUSED = '10005020';

const { GROUP_MEMBER_TYPE_MANAGER: MANAGER, GROUP_MEMBER_TYPE_NORMAL: MEMBER } = ondrel;

const tell = (answer: unknown, errType: ErrType): void =>
  requestTip.show({ errCode: codeOf(answer), errType });

const uidsIn = (value: unknown): string[] => list(value).map(String);

/** What members and managers do with a group. Every answer goes to the caller as it is. */
export function groupOperations(records: GroupRecords) {
  const change = changes();

  // Shared by quitting and dissolving: both end with the group gone for this user, so `byAbsence`
  // can settle either.
  async function leave(errType: ErrType, id: string, ask: () => Promise<Rec>): Promise<Rec> {
    const answer = await change(id, ask, byAbsence(id));
    tell(answer, errType);
    // Without a second argument `setGroupInfo` deletes the group, its members and their counter.
    // After a failure the user is still in the group, so the records stay.
    if (isResSuccess(answer)) records.setGroupInfo(id);
    return answer;
  }

  /** Makes managers of members, or the other way round. */
  const setRoles = (id: unknown, uids: unknown, role: string, ask: () => Promise<Rec>) => {
    // Done when all the uids have the wanted role. Somebody who isn't in the list has the role
    // undefined and so counts as not done.
    const isDone = byMembers(String(id), (roles) =>
      uidsIn(uids).every((uid) => roles.get(uid) === role),
    );
    return change(String(id), ask, isDone);
  };

  return {
    outGroup: action('退出群聊', (group_id: string) =>
      leave('outGroup', group_id, () => io().group.GoQuitGroup({ group_id })),
    ),
    disband: action('解散群', (group_id: string) =>
      leave('deleteGroup', group_id, () => io().group.GoDismissGroup({ group_id })),
    ),

    removeMember: action('删除群成员', async (group_id: string, members: string[]) => {
      // The removal is done when none of the uids is listed any more: for ["7", "9"] a list that
      // still has "9" means not yet.
      const answer = await change(
        group_id,
        () => io().group.GoRemoveGroupMember({ group_id, members }),
        byMembers(group_id, (roles) => !members.some((uid) => roles.has(uid))),
      );
      tell(answer, 'deleteGroupMember');
      return answer;
    }),

    addMember: action('添加群成员', async (fields: Fields<'GoAddGroupMember'>) => {
      const id = String(fields?.group_id);
      // Counted before the request goes out, as the measure for departments: with 12 known
      // members, a list of 13 tells that the invitation worked.
      const known = records.membersOf(id).members.length;
      const added = uidsIn(fields?.members);
      const answer = await change(
        id,
        () => io().group.GoAddGroupMember(fields),
        // Only the server knows who is in a department, so an invited department is done when the
        // group has grown.
        byMembers(id, (roles) =>
          added.length > 0 ? added.every((uid) => roles.has(uid)) : roles.size > known,
        ),
      );
      // A refusal is shown in the server's own words; other codes, success included, go through
      // `tell`, which picks the tip by code and type.
      if (String(codeOf(answer)) !== REFUSED) tell(answer, 'addGroupMember');
      else requestTip.show({ errMsg: reasonOf(answer), errStatus: 'error' });
      return answer;
    }),

    uploadGroupAvatar: action('修改群头像', (fields: Fields<'GoUploadGroupAvatar'>) => {
      const id = String(fields?.group_id);
      let before: string | undefined;
      // The old picture is read when `change` runs the request, not when the action is called, so
      // that `isOther` compares with the state just before sending.
      const ask = () => {
        before = records.getGroupData(id)?.avatar;
        return io().group.GoUploadGroupAvatar(fields);
      };
      // Done when the record names a picture other than `before`. It then returns the new `fid`
      // instead of a bare true; a record without an icon counts as not done.
      const isOther = ({ icon }: Rec) => {
        const fid = text(icon);
        return fid !== undefined && fid !== before && { fid };
      };
      // The key differs from the bare group id that the other changes here use, which keeps a
      // picture apart from changes of members.
      return change(`picture of ${id}`, ask, byRecord(id, isOther));
    }),
    applyJoinGroup: action('申请入群', (fields: Fields<'GoApplyJoinGroup'>) => {
      const id = String(fields?.group_id);
      const isDone = byRecord(id, ({ in_group }) => text(in_group) === '1');
      return change(id, () => io().group.GoApplyJoinGroup(fields), isDone);
    }),
    setAdmins: action('设置管理员', (fields: NonNullable<Fields<'GoSetGroupManager'>>) =>
      setRoles(fields.group_id, fields.manager_uids, MANAGER, () =>
        io().group.GoSetGroupManager(fields),
      ),
    ),
    removeAdmins: action('取消管理员', (fields: NonNullable<Fields<'GoUnsetGroupManager'>>) =>
      setRoles(fields.group_id, fields.unset_manager_uids, MEMBER, () =>
        io().group.GoUnsetGroupManager(fields),
      ),
    ),
    setCroupMain: action('转让群主', (fields: NonNullable<Fields<'GoTransferGroup'>>) => {
      const id = String(fields.group_id);
      // The transfer is done once the group's record names the new owner as its host.
      const isDone = byRecord(id, ({ host_uid }) => text(host_uid) === fields.owner_uid);
      return change(id, () => io().group.GoTransferGroup(fields), isDone);
    }),
    getQrcode: (fields: Fields<'GoGetQrcode'>) => io().group.GoGetQrcode(fields),
    searchGroupUser: ({ gid, key = '' }: { gid: string; key?: string }) =>
      io().search.GoSearchGroupUser({ gid, keyword: key }),
  };
}
