/** A text for the user, or a boolean: the result keeps the text it came with. */
export type Message = string | boolean;

/**
 * Result codes, intervals of them such as "[100,200)", and `other` for the rest. A table without
 * an answer clears the text: the caller shows its own.
 */
type MessageTable = { readonly [codes: string]: Message };

/** The messages of one facade: its operations', and `other` for those that have none. */
export type ScopeTable = { readonly [operation: string]: Message | MessageTable };

const NO_DATA = '数据获取失败';
const NO_FILE = '文件下载失败';
const silent: MessageTable = {};

const tableOf = (operations: string[], table: MessageTable): ScopeTable =>
  Object.fromEntries(operations.map((operation) => [operation, table]));

/** What the user reads when a call fails, by facade and operation. */
export const errMsg: { readonly [scope: string]: ScopeTable } = {
  application: {},
  cloudContacts: { other: true },
  contacts: { other: NO_DATA },
  corp: { other: NO_DATA },
  file: {
    GoUpFile: { other: '文件上传失败' },
    GoGetFile: { other: NO_FILE },
    GoGetImg: { other: NO_FILE },
    GoGetFilePreview: { other: NO_FILE },
  },
  group: {
    other: NO_DATA,
    GoCreateGroup: { other: '群聊创建失败' },
    ...tableOf(
      [
        'GoMsg',
        'GoSyncMsg',
        'GoGetUserList',
        'GoGetInfo',
        'GoGetList',
        'GoGetValidate',
        'GoDismissGroup',
        'GoTransferGroup',
        'GoSetGroupManager',
        'GoUnsetGroupManager',
        'GoUploadGroupAvatar',
        'GoAddGroupMember',
        'GoRemoveGroupMember',
        'GoQuitGroup',
        'GoApplyJoinGroup',
        'GoUpGroupInfo',
        'GoSetMsgReadStatus',
        'GoGetMsgReadStatus',
      ],
      silent,
    ),
  },
  login: { other: true },
  msg: { other: NO_DATA },
  search: {
    other: '搜索失败',
    ...tableOf(
      [
        'GoSearchUser',
        'GoSearchGroup',
        'GoSearchGroupUser',
        'GoSearchGroupAndSingleMsg',
        'GoAll',
        'GoSearchSingleMsg',
        'GoSearchGroupMsg',
      ],
      silent,
    ),
  },
  sessionList: { other: NO_DATA },
  single: { other: NO_DATA },
  user: {
    other: NO_DATA,
    GoUpUserinfo: { other: '个人资料修改失败' },
    ...tableOf(
      [
        'GoGetUserInfo',
        'GoGetUserAvatarUrl',
        'GoGetUserAvatarUrls',
        'GoUploadAvatar',
        'GoGetEmojiTabList',
        'GoGetEmojiDetailList',
        'GoCollectEmoji',
        'GoRemoveEmoji',
        'GoResetPwd',
        'GoGetUserConfig',
      ],
      silent,
    ),
  },
  workbench: { other: NO_DATA },
};
