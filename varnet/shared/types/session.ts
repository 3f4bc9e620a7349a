import type { MessageBody } from './message';

/** Each is 1 or "1" while the conversation has such a message. */
export interface SessionFlags {
  at: number | string;
  audio: number | string;
  follow: number | string;
  emoji: number | string;
}

/** A conversation as every screen knows it. Flags of the server stay the texts "0" and "1". */
export interface SessionRecord {
  id: string;
  title: string;
  /** "1" one person, "2" group, "3" app. */
  type: string;
  /** Body of the last message; empty when there is none. */
  msg: MessageBody | '' | null;
  flags: SessionFlags;
  isTop: string;
  /** "1": do not disturb. */
  isCall: string;
  /** Unread messages. */
  mark: number;
  topTime: string;
  /** Seconds. */
  updateTime: string;
  sortWeight: number;
  avatar: string;
  avatarUrl: string;
  account?: string;
  tag: unknown[];
  maxServerId: string;
  /** Server id of the newest message that `mark` and `flags` have taken into account. */
  countedId?: string;
  fromId: string;
  toUid: string;
  /** Empty while nobody has told it. */
  isExternalUser: string;
  /** Above 0: a robot. */
  label: number;
  isOneCompany: string;
  host_cid?: string;
  groupStatus: string;
  isIdleUser: boolean;
  groupType: string | false;
  isPublicGroup: boolean;
  /** Made here, and not known to the server yet. */
  isLocalSes?: boolean;
  /** The other person is no contact any more. */
  noFriends?: boolean;
  /** Messages that stay on top of the conversation. */
  stickMsgs?: readonly unknown[];
}

/** The entry of the conversation list that stands for all folded app conversations. */
export interface FoldConf {
  isSwitch: boolean;
  /** App ids that are never folded. */
  whiteMap: Record<string, 1>;
  id: string;
  title: string;
  avatar: string;
  avatarUrl: string;
  isCall: string;
  isTop: string;
  topTime: string;
}
