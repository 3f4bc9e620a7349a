import type { MessageBody } from '../../shared/types';
import type { Rec } from '../../shared/values/read';

export interface ForwardRequest {
  title?: string;
  messages: Pick<MessageBody, 'r' | 'dt' | 'client_dt'>[];
  /** True when the messages went to at least one conversation. */
  onCallback?(isSent: boolean): void;
}

/** With the settings of the general picker, which also other programs give. */
export interface PickerRequest extends Rec {
  onCallback(result: Rec & { buttonType: string }): void;
}

/** Somebody who can be chosen. */
export interface Candidate {
  key: string;
  name: string;
  /** The address, and the id of the file. */
  avatar: string;
  avatarId: string;
  checked: boolean;
  isSelected: boolean;
  isChangeChecked: boolean;
  small?: { text: string; className: string };
}

/** A group, and who of it can be chosen. */
export interface MembersRequest {
  /** The group. */
  id: string;
  mainUid: string;
  members: readonly Candidate[];
}

export interface OwnerRequest extends MembersRequest {
  /** Is told what the server said. */
  callback?(answer: unknown): void;
}

export interface NewGroupRequest {
  /** Who is in it from the start, beside the user. */
  userId?: string;
}

export interface InvitationRequest {
  /** The group. */
  id: string;
  /** The group's members, who can't be chosen again. */
  disableKeys: readonly string[];
  max: number;
}

/** Cards of people for the open conversation, or the card of one person for others. */
export interface CardRequest {
  sessionId: string;
  sessionName?: string;
  sessionType?: string;
  uid?: string;
  name?: string;
  /** The person's picture. */
  mid?: string;
  companyName?: string;
}
