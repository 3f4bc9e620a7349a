/** Names of the events that travel between modules on the shell's bus, by the module that hears most of them. */

export const main = {
  deleteExternalUser: 'deleteExternalUserMain',
  setMark: 'setMarkMain',
  personalInfo: 'personalInfoMain',
  searchView: 'searchViewMain',
  judgetContact: 'judgetContactMain',
  logout: 'logout',
  vantryVisibleChange: 'vantryVisibleChange',
} as const;

/**
 * The bus knows only the values, so `deleteExternalUser` here, in `main` and in `im` are three
 * separate events, and emitting one doesn't reach listeners of the others. `as const` keeps each
 * value a literal type, which `PageEvents` needs to use it as a key.
 */
export const contacts = {
  deleteExternalUser: 'deleteExternalUserContacts',
  addExternalUser: 'addExternalUserContacts',
  colonyQuery: 'colonyQueryContacts',
  setMark: 'setMarkContacts',
  deleteGroup: 'contactDeleteGroupContacts',
  addGroup: 'contactAddGroupGroupContacts',
  updateGroup: 'contactUpdateGroupContacts',
  cloudEntryVisible: 'cloudEntryVisibleContacts',
  setGroupType: 'contactsetGroupTypeContacts',
  getCloudUserList: 'getCloudUserListContacts',
  getGroupList: 'getGroupListContacts',
  setCloudPageNav: 'setCloudPageNavContacts',
  setMarkColl: 'setMarkcollapseContacts',
  updateMark: 'updateMarkContacts',
} as const;

/**
 * A value can't be worked out from its key: `createGroup` gains a suffix, `createConference` and
 * `addContact` don't. Payloads differ between groups too: `deleteExternalUser` carries an `id`
 * here, but a `uid` in `main` and `contacts`.
 */
export const im = {
  deleteExternalUser: 'deleteExternalUserIm',
  addExternalUser: 'addExternalUserIm',
  sendCardMessage: 'sendCardMessageIm',
  createSession: 'createSessionIm',
  createGroup: 'createGroupIm',
  setGroupMain: 'setGroupMainIm',
  setGroupAdmin: 'setGroupAdminIm',
  addGroupMember: 'addGroupMemberIm',
  conferenceClose: 'conferenceCloseIm',
  createConference: 'createConference',
  conferenceInviterClose: 'conferenceInviterCloseIm',
  goFristSeesion: 'goFristSeesionIm',
  goSensitiveUpdate: 'goSensitiveUpdate',
  userDisable: 'userDisableIm',
  mycollection: 'mycollectionIm',
  setSideIframe: 'setSideIframeIm',
  addContact: 'addContact',
} as const;
