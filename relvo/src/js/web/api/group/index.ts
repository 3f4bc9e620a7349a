import { ask, type Scene } from '../../../helpers/ask';
import { decoratorTool } from '../../../helpers/decorator-tool';
import { isSuccess } from '../../../helpers/is-success';
import type { Rec } from '../../../types';
import { isRecord } from '../../../util/is-record';
import { SELF, Socket, type SocketProps, socketSymbol } from '../../data-handle/main';
import { msgParse } from '../../data-handle/msg-analysis';
import { Notice, type NoticeOn } from '../../data-handle/notice';
import { pulled, sent } from '../../data-handle/single';
import * as fetch from '../../fetch/group';
import type {
  GetListUcData,
  GetUserListData,
  GroupSyncMsgData,
  MsgData,
  SyncGroupMemberListData,
} from '../../interface/group';
import * as commands from '../../protocol/group';
import type { Single } from '../single';
import { addAvatarUrls, type GroupsQuery, getInfos, readAnnounce, typeOf } from './infos';
import { getAllGroups } from './list';
import { syncMembers } from './members';
import { readNotice } from './notice';

const go = decoratorTool('group');

/** Read states are those of one-to-one messages, asked for this type of conversation. */
const conversation_type = '2';

/** Groups: their messages, members and settings. */
export class Group extends Socket {
  declare readonly ToOtherNotice: NoticeOn;
  declare readonly ToMsgNotice: NoticeOn;
  declare readonly ToMsgReadStatusNotice: NoticeOn;
  readonly monitor = [
    {
      name: 'ToOtherNotice',
      protocol: { ...commands.otherNotice, fnData: (push: Rec) => readNotice(this, push) },
      explain: '群管理通知',
    },
    {
      name: 'ToMsgNotice',
      protocol: { ...commands.msgNotice, fnData: (push: Rec) => msgParse(push, 'push_msg') },
      explain: '群聊新消息',
    },
    {
      name: 'ToMsgReadStatusNotice',
      protocol: commands.msgReadStatusNotice,
      explain: '群聊已读状态',
    },
  ];

  constructor(props: SocketProps) {
    super(props);
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  readonly GoMsg = go('GoMsg', (data: MsgData) => ask(this, commands.msg, data, { fnData: sent }));

  readonly GoSyncMsg = go('GoSyncMsg', (data: GroupSyncMsgData) =>
    ask(this, commands.groupSyncMsg, data, { fnData: pulled }),
  );

  /** All settings of one group, and the user's part in it. */
  readonly GoGetInfo = go(
    'GoGetInfo',
    async (data: Parameters<typeof fetch.getMemberGroupInfo>[0]) => {
      const answer = await fetch.getMemberGroupInfo(data);
      if (!isSuccess(answer) || !isRecord(answer.datas)) return answer;
      const [group = {}] = await addAvatarUrls(this, [answer.datas], 'icon');
      const type = typeOf(group.group_id, group.type);
      return { ...answer, datas: { ...group, type, announce: readAnnounce(group.announce) } };
    },
  );

  readonly GoGetInfos = go('GoGetInfos', (query: GroupsQuery) => getInfos(this, query));

  readonly GoGetList = go('GoGetList', (cursor?: GetListUcData) => getAllGroups(this, cursor));

  readonly GoGetCloudListData = go(
    'GoGetCloudListData',
    (data: { group_ids?: readonly string[] }) => ask(this, commands.getCloudListData, data),
  );

  readonly GoUpGroupInfo = go('GoUpGroupInfo', fetch.upGroupInfo);

  readonly GoGetUserList = go('GoGetUserList', (data: GetUserListData) =>
    ask(this, commands.getUserList, data),
  );

  readonly GoSyncGroupMemberList = go(
    'GoSyncGroupMemberList',
    (data: SyncGroupMemberListData & Scene) => syncMembers(this, data),
  );

  readonly GoGetValidate = go(
    'GoGetValidate',
    (data: Parameters<typeof commands.getValidate.interface>[0]) =>
      ask(this, commands.getValidate, data),
  );

  readonly GoCreateGroup = go('GoCreateGroup', fetch.createGroup);
  readonly GoDismissGroup = go('GoDismissGroup', fetch.dismissGroup);
  readonly GoTransferGroup = go('GoTransferGroup', fetch.transferGroup);
  readonly GoSetGroupManager = go('GoSetGroupManager', fetch.setGroupManager);
  readonly GoUnsetGroupManager = go('GoUnsetGroupManager', fetch.unsetGroupManager);
  readonly GoUploadGroupAvatar = go('GoUploadGroupAvatar', fetch.uploadGroupAvatar);
  readonly GoAddGroupMember = go('GoAddGroupMember', fetch.addGroupMember);
  readonly GoRemoveGroupMember = go('GoRemoveGroupMember', fetch.removeGroupMember);
  readonly GoQuitGroup = go('GoQuitGroup', fetch.quitGroup);
  readonly GoApplyJoinGroup = go('GoApplyJoinGroup', fetch.applyJoinGroup);
  readonly GoGetQrcode = go('GoGetQrcode', fetch.getQrcode);

  readonly GoSetMsgReadStatus = go(
    'GoSetMsgReadStatus',
    (data: Parameters<Single['GoSetMsgReadStatus']>[0]) =>
      this.#single.GoSetMsgReadStatus({ ...data, conversation_type }),
  );
  readonly GoGetMsgReadStatus = go(
    'GoGetMsgReadStatus',
    (data: Parameters<Single['GoGetMsgReadStatus']>[0]) =>
      this.#single.GoGetMsgReadStatus({ ...data, conversation_type }),
  );
  readonly GoGetMsgReadUids = go(
    'GoGetMsgReadUids',
    (data: Parameters<Single['GoGetMsgReadUids']>[0]) =>
      this.#single.GoGetMsgReadUids({ ...data, conversation_type }),
  );

  get #single(): Single {
    return this[socketSymbol][SELF].single;
  }
}
