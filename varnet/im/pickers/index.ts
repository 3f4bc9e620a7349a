import type { MessagingParts } from '../host/parts';

export type { ForwardRequest, PickerRequest } from '../host/parts';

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
  /** Who is in it. */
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

interface GroupParts {
  createGroup?(request?: NewGroupRequest): void;
  addGroupMember?(request: InvitationRequest): void;
  setGroupAdmin?(request: MembersRequest): void;
  /** Chooses a new owner, and hands the group over. */
  setGroupMain?(request: OwnerRequest): void;
  sendCard?(request: CardRequest): void;
}

/**
 * The dialogs in which people and conversations are chosen. What would open one that isn't there stays
 * hidden, so ask for it each time: `pickers.forwardMessage?.({ messages })`.
 */
export const pickers: Pick<MessagingParts, 'forwardMessage' | 'chooseAny'> & GroupParts = {};
