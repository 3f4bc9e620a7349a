import { action } from 'mobx';
import { codeOf, isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { groupInfoFormat } from '../../../shared/records';
import { type Rec, record } from '../../../shared/values/read';
import { type ErrType, requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../io';
import type { GroupRecords } from './records';

type Group = ReturnType<typeof io>['group'];
export type Fields<Name extends keyof Group> = Group[Name] extends (data: infer Data) => unknown
  ? Data
  : never;

/** The owner's choice, which the server refuses in its own words. */
const REFUSED = '10005020';

const tell = (answer: unknown, errType: ErrType): void =>
  requestTip.show({ errCode: codeOf(answer), errType });

/** What members and managers do with a group. Every answer goes to the caller as it is. */
export function groupOperations(records: GroupRecords) {
  async function leave(errType: ErrType, group_id: string, ask: Promise<Rec>): Promise<Rec> {
    const answer = await ask;
    tell(answer, errType);
    if (isResSuccess(answer)) records.setGroupInfo(group_id);
    return answer;
  }

  return {
    outGroup: action('退出群聊', (group_id: string) =>
      leave('outGroup', group_id, io().group.GoQuitGroup({ group_id })),
    ),
    disband: action('解散群', (group_id: string) =>
      leave('deleteGroup', group_id, io().group.GoDismissGroup({ group_id })),
    ),

    createGroup: action('创建群', async (fields: Fields<'GoCreateGroup'>): Promise<Rec> => {
      const answer: Rec = await io().group.GoCreateGroup(fields);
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

    removeMember: action('删除群成员', async (group_id: string, members: string[]) => {
      const answer = await io().group.GoRemoveGroupMember({ group_id, members });
      tell(answer, 'deleteGroupMember');
      return answer;
    }),

    addMember: action('添加群成员', async (fields: Fields<'GoAddGroupMember'>) => {
      const answer = await io().group.GoAddGroupMember(fields);
      if (String(codeOf(answer)) !== REFUSED) tell(answer, 'addGroupMember');
      else requestTip.show({ errMsg: reasonOf(answer), errStatus: 'error' });
      return answer;
    }),

    uploadGroupAvatar: action('修改群头像', (fields: Fields<'GoUploadGroupAvatar'>) =>
      io().group.GoUploadGroupAvatar(fields),
    ),
    applyJoinGroup: action('申请入群', (fields: Fields<'GoApplyJoinGroup'>) =>
      io().group.GoApplyJoinGroup(fields),
    ),
    setAdmins: action('设置管理员', (fields: Fields<'GoSetGroupManager'>) =>
      io().group.GoSetGroupManager(fields),
    ),
    removeAdmins: action('取消管理员', (fields: Fields<'GoUnsetGroupManager'>) =>
      io().group.GoUnsetGroupManager(fields),
    ),
    setCroupMain: action('转让群主', (fields: Fields<'GoTransferGroup'>) =>
      io().group.GoTransferGroup(fields),
    ),
    getQrcode: (fields: Fields<'GoGetQrcode'>) => io().group.GoGetQrcode(fields),
    searchGroupUser: ({ gid, key = '' }: { gid: string; key?: string }) =>
      io().search.GoSearchGroupUser({ gid, keyword: key }),
  };
}
