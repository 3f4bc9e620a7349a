import type { StillCounts } from '../../shared/answers/latest';
import type { GroupInfo } from '../store/groups/state';

/** What whoever opens a conversation knows of it. */
export interface SessionRequest {
  /** "1" one person, "2" group, "3" app. */
  type?: string;
  sessionId?: string;
  /** Of a person, when there is no `sessionId`. */
  account?: string;
  data?: Peer;
  /** The organisation of the peer. */
  host_cid?: string;
  /** A message to go to. */
  serverId?: string;
  /** False only makes sure that the conversation exists. */
  openSession?: boolean;
  /** The address of an app's message, which opens too. */
  openAppMsgUrl?: string;
  urltarget?: string;
  /** Asks the server also for a conversation that is known here. */
  needRequestServer?: boolean;
  _by?: 'search';
  /** Who invited the user into the group. */
  invite_uid?: string;
  /** What a stranger's refusal says; "{uname}" stands for the name. */
  needAddFriendErrMsg?: string;
}

/** The person, group or app at the other end. */
export interface Peer {
  id?: string;
  uid?: string;
  name?: string;
  title?: string;
  /** File id and address of the picture. */
  avatar?: string;
  avatarUrl?: string;
  isOneCompany?: string;
  isExternalUser?: string;
}

/** The code for a person who is no contact of the user. The opener itself has told him. */
export const NO_CONTACT = -502;

/** "-303": there is no such conversation. */
export interface OpenResult {
  res: { err_code: string; err_msg?: string };
}

/** Who has asked for a conversation, and what still concerns him by the time of the answer. */
export interface Asker {
  /** One is made where nobody has written yet. */
  needsIt: StillCounts;
  /** He hears why there is none. */
  mayBeTold: StillCounts;
  /** He is shown what takes the keys. */
  mayBeAsked: StillCounts;
  /** Offers him to join a group. */
  askToJoin(group: GroupInfo): void;
}

export const always = (): boolean => true;
const never = (): boolean => false;

/** The server has told of a conversation, and nobody here waits for it. */
export const NOBODY: Asker = {
  needsIt: always,
  mayBeTold: never,
  mayBeAsked: never,
  askToJoin: () => {},
};
