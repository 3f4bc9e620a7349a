import type { NavEntry, PageNav } from '../../contacts/store/states';
import type { Mention, RichInput } from '../../im/composer/editor/api';
import type { NewMeeting } from '../../im/meeting/control/create';
import type { PictureRequest } from '../../im/message-view/forward/picture';
import type { MessageConversation, MessageData } from '../../im/message-view/item';
import type { PreviewRequest } from '../../im/message-view/preview/pictures';
import type { SessionRequest } from '../../im/opener/request';
import type {
  CardRequest,
  InvitationRequest,
  MembersRequest,
  NewGroupRequest,
  OwnerRequest,
} from '../../im/pickers';
import type { SideIframe } from '../../im/store/links/state';
import type { SessionQuery } from '../../im/store/sessions/sync';
import type { HandleEmitter, Position } from '../../main/event/handle-emitter';
import type { PersonRequest } from '../../main/personal';
import type { DownloadNews } from '../host/zx-funs/downloads';
import type { GroupNews, GroupRole, NewGroup } from '../records/group-news';
import type { UserRecord } from '../types';
import type { contacts, im, main } from './event-names';

/** A sign beside an entry: a number, or a mere dot. */
type Mark = number | boolean;

/** Every event of the page, and what its listeners are given. */
export interface PageEvents {
  /** The user has logged out: whatever is open closes. */
  [main.logout]: [];
  [main.personalInfo]: [person: PersonRequest];
  [main.deleteExternalUser]: [person: { uid: string }];
  /** Opens the conversation with somebody, or his card. */
  [main.judgetContact]: [person: { uid: string }];
  /** Changes a badge in the navigation: by default that of the contacts, to 1. */
  [main.setMark]: [change: { id?: string; mark?: number }];
  /** Shows or hides the search, and looks for the text. */
  [main.searchView]: [isShown: boolean, text?: string];
  [main.vantryVisibleChange]: [];

  [contacts.deleteExternalUser]: [person: { uid: string }];
  [contacts.addExternalUser]: [person: Partial<UserRecord> | undefined];
  [contacts.colonyQuery]: [];
  [contacts.setMark]: [change: { id: string; mark?: Mark }];
  [contacts.setMarkColl]: [change: { cid: string; mark?: Mark }];
  /** The list of connected organisations may have changed. */
  [contacts.updateMark]: [];
  [contacts.cloudEntryVisible]: [change: { id: string; data: Partial<NavEntry> }];
  [contacts.setCloudPageNav]: [change: { id: string; data: Partial<PageNav> }];
  [contacts.getCloudUserList]: [];
  [contacts.getGroupList]: [];
  [contacts.deleteGroup]: [group: { id: string }];
  [contacts.addGroup]: [group: NewGroup];
  [contacts.updateGroup]: [group: GroupNews];
  [contacts.setGroupType]: [group: GroupRole];

  [im.createSession]: [request: SessionRequest];
  [im.addExternalUser]: [person: { id: string }];
  [im.deleteExternalUser]: [person: { id: string }];
  /** What has become of an account. */
  [im.userDisable]: [account: { uid: string; status: string }];
  [im.goFristSeesion]: [];
  [im.goSensitiveUpdate]: [];
  [im.mycollection]: [];
  [im.setSideIframe]: [change: Partial<SideIframe>];
  [im.addContact]: [];
  [im.createGroup]: [request?: NewGroupRequest];
  [im.addGroupMember]: [request: InvitationRequest];
  [im.setGroupAdmin]: [request: MembersRequest];
  [im.setGroupMain]: [request: OwnerRequest];
  [im.sendCardMessage]: [request: CardRequest];
  [im.createConference]: [meeting: NewMeeting];
  [im.conferenceClose]: [];
  [im.conferenceInviterClose]: [];
  /** Closes the chooser of a meeting's participants. */
  'select-users-evt': [];

  /** The connection to the server. */
  socketStateChange: [state: 'online' | 'offline'];
  /** The lost connection is back. */
  pellinWebSocketRebirth: [];
  /** Whether nobody looks at the window. */
  inactiveChange: [isInactive: boolean];

  /** An app needs the connector. The listener makes sure that it runs, and tells whether it does. */
  needConnector: [tell: (isReady: boolean) => void];
  /** The client was updated under the page, which can't load its newer files. */
  pageOutdated: [];
  /** Opens the preferences, or closes them, with the value or without. */
  setting: [value?: true];
  showClsManageModal: [];
  setZoomModalVisible: [isShown: boolean];
  hideRightMenus: [];
  hideEmoBox: [];
  asideWidth: [];

  /** The id of a row of the conversations, or "gotoFirst". */
  scrollToSession: [id: string, isToStart?: boolean, isSmooth?: boolean];
  /** It was read or changed elsewhere. */
  updateOnlySessionData: [session: SessionQuery];
  msgListGoBottom: [];
  msgQuote: [quoted: { messageData: MessageData; sessionData: MessageConversation }];
  msgReedit: [input: RichInput];
  msgAtSelected: [member: Mention];
  closeChatRecord: [];
  openPicPreview: [request: PreviewRequest];
  /** Sends a picture on. */
  sendImgFileToConv: [request: PictureRequest];

  checkUpdate: [];
  downloadUpdate: [];
  installUpdate: [];
  downloadProgress: [download: DownloadNews];
  /** Named by the file's id, before which the batch's id stands if it has one. */
  [ended: `download_done_${string}`]: [download: DownloadNews];
  /** Somebody has asked for the file with the id. */
  [asked: `fileMsgDownload${string}`]: [];
}

export type EventName = keyof PageEvents;
export type EventListener<Name extends EventName> = (...payload: PageEvents[Name]) => void;

/** The page's bus, on which every event has its payload. */
export interface PageBus extends Omit<HandleEmitter, 'on' | 'once' | 'off' | 'emit' | 'listen'> {
  on<Name extends EventName>(name: Name, listener: EventListener<Name>, position?: Position): void;
  once<Name extends EventName>(
    name: Name,
    listener: EventListener<Name>,
    position?: Position,
  ): void;
  off<Name extends EventName>(name: Name, listener?: EventListener<Name>): void;
  emit<Name extends EventName>(name: Name, ...payload: PageEvents[Name]): void;
  listen(listeners: { [Name in EventName]?: EventListener<Name> }): () => void;
}
