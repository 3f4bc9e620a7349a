import type { StillCounts } from '../../shared/answers/latest';
import type { GroupInfo } from '../store/groups/state';

/** What a caller knows of the conversation that it opens. */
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
  /** What the user is told if the peer is no contact; "{uname}" stands for the name. */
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

/** What the opener may still do for its caller when the server's answer arrives. */
export interface Asker {
  /** Whether to make a conversation in which nobody has written yet. */
  needsIt: StillCounts;
  /** Whether to tell the user why there is no conversation. */
  mayBeTold: StillCounts;
  /** Whether to show the user dialogs, which take the keys. */
  mayBeAsked: StillCounts;
  /** Offers the user to join a group. */
  askToJoin(group: GroupInfo): void;
}

export const always = (): boolean => true;
const never = (): boolean => false;

/**
 * For conversations that the server tells of: the user doesn't wait for them, and isn't told if
 * they fail.
 */
export const NOBODY: Asker = {
  needsIt: always,
  mayBeTold: never,
  mayBeAsked: never,
  askToJoin: () => {},
};
