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

export interface OwnerRequest {
  /** The group. */
  id: string;
  mainUid: string;
  members: readonly Candidate[];
  /** Is told what the server said. */
  callback?(answer: unknown): void;
}

interface GroupParts {
  /** Chooses a new owner, and hands the group over. */
  setGroupMain?(request: OwnerRequest): void;
}

/**
 * The dialogs in which people and conversations are chosen. What would open one that isn't there stays
 * hidden, so ask for it each time: `pickers.forwardMessage?.({ messages })`.
 */
export const pickers: Pick<MessagingParts, 'forwardMessage' | 'chooseAny'> & GroupParts = {};
